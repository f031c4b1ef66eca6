using Engine;
using Engine.Display;

namespace Bench;

/// <summary>The whole frame, as players feel it.</summary>
static class Frame
{
    public static readonly Budget[] Budgets =
    [
        new("frame: nothing happening, allocated", 0, "B", () =>
        {
            Screen.Open(SdlWindow.OpenOffscreen(640, 360));
            Screen.TargetFrameRate = 0;
            return Budget.Bytes(GameLoop.Step);
        }),
    ];
}
