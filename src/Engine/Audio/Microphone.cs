using SDL;
using static SDL.SDL3;

namespace Engine.Audio;

/// <summary>Records sound while it is open.</summary>
public sealed unsafe class Microphone : IDisposable
{
    public const int Rate = 16000;

    SDL_AudioStream* stream;

    /// <returns>Null if there is no microphone, or if the player hasn't given permission.</returns>
    public static Microphone? Open()
    {
        if (!SdlAudio.TryInitialize())
            return null;

        // SDL uses this driver if there are no devices. Its microphone only records silence.
        if (SDL_GetCurrentAudioDriver() == "dummy")
        {
            SdlAudio.Release();
            return null;
        }
        var spec = new SDL_AudioSpec { format = SDL_AUDIO_S16, channels = 1, freq = Rate };
        var opened = new Microphone
        {
            stream = SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_RECORDING, &spec, null, 0),
        };
        if (opened.stream != null && SDL_ResumeAudioStreamDevice(opened.stream))
            return opened;
        opened.Dispose();
        return null;
    }

    /// <summary>Returns the samples since the last call.</summary>
    public short[] Take()
    {
        var recorded = new short[SDL_GetAudioStreamAvailable(stream) / sizeof(short)];
        fixed (short* samples = recorded)
        {
            int read = SDL_GetAudioStreamData(stream, (nint)samples, recorded.Length * sizeof(short));
            return recorded[..(Math.Max(read, 0) / sizeof(short))];
        }
    }

    public void Dispose()
    {
        SDL_DestroyAudioStream(stream);
        stream = null;
        SdlAudio.Release();
    }
}
