using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Engine.Audio;

/// <summary>
/// Plays sound on the system's default device. If it is disconnected, SDL switches to another one. Without any device, SDL
/// simulates one, so that sounds still end in time.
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
        Log.Info($"There is no sound output ({SDL_GetError()}), so the game is silent");
        SDL_SetHint(SDL_HINT_AUDIO_DRIVER, "dummy");
        if (!TryOpen())
            Log.Error($"Sounds can't be played: {SDL_GetError()}");
        SDL_ResetHint(SDL_HINT_AUDIO_DRIVER);
    }

    /// <summary>Nothing to do, because the device requests samples on its own thread.</summary>
    public void Update() { }

    public void Dispose()
    {
        if (stream != null)
        {
            SDL_DestroyAudioStream(stream);
            SdlAudio.Release();
            stream = null;
        }
        if (handle.IsAllocated)
            handle.Free();
    }

    bool TryOpen()
    {
        if (!SdlAudio.TryInitialize())
            return false;
        var spec = new SDL_AudioSpec { format = SDL_AUDIO_F32, channels = 2, freq = Mixer.Rate };
        stream = SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, &spec, &Feed, GCHandle.ToIntPtr(handle));
        if (stream != null && SDL_ResumeAudioStreamDevice(stream))
            return true;
        SDL_DestroyAudioStream(stream);
        stream = null;
        SdlAudio.Release();
        return false;
    }

    /// <param name="needed">In bytes.</param>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void Feed(nint mixer, SDL_AudioStream* stream, int needed, int total)
    {
        var source = (Mixer)GCHandle.FromIntPtr(mixer).Target!;
        float* block = stackalloc float[BlockSamples];
        for (int remaining = needed / sizeof(float); remaining > 0; remaining -= BlockSamples)
        {
            source.Mix(new Span<float>(block, BlockSamples));
            SDL_PutAudioStreamData(stream, (nint)block, BlockSamples * sizeof(float));
        }
    }
}
