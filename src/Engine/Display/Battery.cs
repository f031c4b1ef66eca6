using static SDL.SDL3;

namespace Engine.Display;

public static unsafe class Battery
{
    /// <summary>The charge from 0 to 1, or -1 if there is no battery.</summary>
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
