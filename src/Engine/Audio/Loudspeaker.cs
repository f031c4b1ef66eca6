using SDL;
using static SDL.SDL3;

namespace Engine.Audio;

/// <summary>Plays a stream of samples, for example a live voice. Other sounds aren't affected.</summary>
public sealed unsafe class Loudspeaker : IDisposable
{
    /// <summary>
    /// If more sound than this is waiting to be played, it is dropped, so that a voice isn't heard too late.
    /// </summary>
    const double MaxDelaySeconds = 0.4;

    SDL_AudioStream* stream;

    /// <returns>Null if the machine has no sound output.</returns>
    public static Loudspeaker? Open()
    {
        if (!SdlAudio.TryInitialize())
            return null;
        var spec = new SDL_AudioSpec { format = SDL_AUDIO_S16, channels = 1, freq = Microphone.Rate };
        var opened = new Loudspeaker
        {
            stream = SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, &spec, null, 0),
        };
        if (opened.stream != null && SDL_ResumeAudioStreamDevice(opened.stream))
            return opened;
        opened.Dispose();
        return null;
    }

    /// <param name="samples">Samples in the format of <see cref="Microphone"/>.</param>
    /// <param name="volume">1 leaves the volume unchanged.</param>
    public void Play(ReadOnlySpan<short> samples, float volume)
    {
        if (SDL_GetAudioStreamQueued(stream) > MaxDelaySeconds * Microphone.Rate * sizeof(short))
            SDL_ClearAudioStream(stream);
        SDL_SetAudioStreamGain(stream, volume);
        fixed (short* first = samples)
            SDL_PutAudioStreamData(stream, (nint)first, samples.Length * sizeof(short));
    }

    public void Dispose()
    {
        SDL_DestroyAudioStream(stream);
        stream = null;
        SdlAudio.Release();
    }
}
