using SDL;
using static SDL.SDL3;

namespace Engine.Audio;

/// <summary>The system's sound, for as long as somebody needs it. Microphones and voices have threads of their own.</summary>
static class SdlAudio
{
    static readonly Lock gate = new();

    /// <returns>False when there is none; then nobody has to leave.</returns>
    public static bool Enter()
    {
        lock (gate)
            return SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
    }

    public static void Leave()
    {
        lock (gate)
            SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
    }
}
