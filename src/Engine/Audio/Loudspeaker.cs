using SDL;
using static SDL.SDL3;

namespace Engine.Audio;

/// <summary>Plays what comes bit by bit, as somebody's voice does who speaks just now. Other sounds go on beside it.</summary>
public sealed unsafe class Loudspeaker : IDisposable
{
    /// <summary>Whatever waits longer is dropped: nobody is to be heard late.</summary>
    const double MostSeconds = 0.4;

    SDL_AudioStream* stream;

    /// <returns>None when the machine has no sound output.</returns>
    public static Loudspeaker? Open()
    {
        if (!SdlAudio.Enter())
            return null;
        var form = new SDL_AudioSpec { format = SDL_AUDIO_S16, channels = 1, freq = Microphone.Rate };
        var opened = new Loudspeaker { stream = SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, &form, null, 0) };
        if (opened.stream != null && SDL_ResumeAudioStreamDevice(opened.stream))
            return opened;
        opened.Dispose();
        return null;
    }

    /// <param name="samples">As a <see cref="Microphone"/> takes them.</param>
    /// <param name="volume">1: as they are.</param>
    public void Play(ReadOnlySpan<short> samples, float volume)
    {
        if (SDL_GetAudioStreamQueued(stream) > MostSeconds * Microphone.Rate * sizeof(short))
            SDL_ClearAudioStream(stream);
        SDL_SetAudioStreamGain(stream, volume);
        fixed (short* first = samples)
            SDL_PutAudioStreamData(stream, (nint)first, samples.Length * sizeof(short));
    }

    public void Dispose()
    {
        SDL_DestroyAudioStream(stream);
        stream = null;
        SdlAudio.Leave();
    }
}
