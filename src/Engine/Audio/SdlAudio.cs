using SDL;
using static SDL.SDL3;

namespace Engine.Audio;

/// <summary>
/// Initializes SDL's audio while it is needed. Thread-safe, because microphones and voices have their own threads.
/// </summary>
static class SdlAudio
{
    static readonly Lock gate = new();

    /// <returns>False on failure. <see cref="Release"/> must not be called then.</returns>
    public static bool TryInitialize()
    {
        lock (gate)
            return SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
    }

    public static void Release()
    {
        lock (gate)
            SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
    }
}
