using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Engine.Audio;

/// <summary>
/// The system's own sound output. When headphones are pulled or the card goes, SDL moves to the next one by itself; on a
/// machine without any, time passes as if there were one.
/// </summary>
public sealed unsafe class SdlSoundDevice : ISoundDevice
{
    const int BlockSamples = 1024;

    SDL_AudioStream* stream;
    GCHandle handle;

    public void Start(Mixer mixer)
    {
        handle = GCHandle.Alloc(mixer);
        if (TryOpen())
            return;
        Log.Info($"There is no sound output ({SDL_GetError()}): the game stays silent");
        SDL_SetHint(SDL_HINT_AUDIO_DRIVER, "dummy");
        if (!TryOpen())
            Log.Error($"Sounds don't play: {SDL_GetError()}");
        SDL_ResetHint(SDL_HINT_AUDIO_DRIVER);
    }

    /// <summary>The device asks for sound on a thread of its own.</summary>
    public void Update() { }

    public void Dispose()
    {
        if (stream != null)
        {
            SDL_DestroyAudioStream(stream);
            SdlAudio.Leave();
            stream = null;
        }
        if (handle.IsAllocated)
            handle.Free();
    }

    bool TryOpen()
    {
        if (!SdlAudio.Enter())
            return false;
        var form = new SDL_AudioSpec { format = SDL_AUDIO_F32, channels = 2, freq = Mixer.Rate };
        stream = SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, &form, &Feed, GCHandle.ToIntPtr(handle));
        if (stream != null && SDL_ResumeAudioStreamDevice(stream))
            return true;
        SDL_DestroyAudioStream(stream);
        stream = null;
        SdlAudio.Leave();
        return false;
    }

    /// <param name="needed">In bytes.</param>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void Feed(nint mixer, SDL_AudioStream* stream, int needed, int total)
    {
        var source = (Mixer)GCHandle.FromIntPtr(mixer).Target!;
        float* block = stackalloc float[BlockSamples];
        for (int left = needed / sizeof(float); left > 0; left -= BlockSamples)
        {
            source.Mix(new Span<float>(block, BlockSamples));
            SDL_PutAudioStreamData(stream, (nint)block, BlockSamples * sizeof(float));
        }
    }
}
