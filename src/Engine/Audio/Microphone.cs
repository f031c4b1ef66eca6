using SDL;
using static SDL.SDL3;

namespace Engine.Audio;

/// <summary>Keeps what is said into the machine's own microphone while it is open.</summary>
public sealed unsafe class Microphone : IDisposable
{
    public const int Rate = 16000;

    SDL_AudioStream* stream;

    /// <returns>None when there is no microphone, or the player doesn't let the game hear him.</returns>
    public static Microphone? Open()
    {
        if (!SdlAudio.Enter())
            return null;

        // This driver stands in for missing devices. Its microphone records silence.
        if (SDL_GetCurrentAudioDriver() == "dummy")
        {
            SdlAudio.Leave();
            return null;
        }
        var form = new SDL_AudioSpec { format = SDL_AUDIO_S16, channels = 1, freq = Rate };
        var opened = new Microphone { stream = SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_RECORDING, &form, null, 0) };
        if (opened.stream != null && SDL_ResumeAudioStreamDevice(opened.stream))
            return opened;
        opened.Dispose();
        return null;
    }

    /// <summary>All that was said since the last time.</summary>
    public short[] Take()
    {
        var heard = new short[SDL_GetAudioStreamAvailable(stream) / sizeof(short)];
        fixed (short* samples = heard)
        {
            int read = SDL_GetAudioStreamData(stream, (nint)samples, heard.Length * sizeof(short));
            return heard[..(Math.Max(read, 0) / sizeof(short))];
        }
    }

    public void Dispose()
    {
        SDL_DestroyAudioStream(stream);
        stream = null;
        SdlAudio.Leave();
    }
}
