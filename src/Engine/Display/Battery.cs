using static SDL.SDL3;

namespace Engine.Display;

public static unsafe class Battery
{
    /// <summary>From 0 to 1; -1 for a machine without one.</summary>
    public static float Level
    {
        get
        {
            int percent;
            SDL_GetPowerInfo(null, &percent);
            return percent < 0 ? -1 : percent / 100f;
        }
    }
}
