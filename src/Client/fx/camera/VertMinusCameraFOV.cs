using Engine;
using Engine.Display;
using Engine.Scenes;

namespace Game;

/// <summary>Keeps the horizontal field of view of all cameras when the window's proportions change.</summary>
public sealed class VertMinusCameraFOV : Component
{
    float hFOVInRads;
    int prevWidth;
    int prevHeight;

    /// <summary>The vertical field of view in degrees if the window has the design size.</summary>
    public float designTimeVerticalFieldOfView { get; set; } = 60;

    public int designTimeWidth { get; set; } = 1280;

    public int designTimeHeight { get; set; } = 720;

    protected override void OnStart()
    {
        (prevWidth, prevHeight) = (designTimeWidth, designTimeHeight);
        float half = float.DegreesToRadians(designTimeVerticalFieldOfView) / 2;
        hFOVInRads = 2 * MathF.Atan((float)designTimeWidth / designTimeHeight * MathF.Tan(half));
    }

    protected override void OnFrame()
    {
        if (Screen.Width == prevWidth && Screen.Height == prevHeight || Screen.Height == 0)
            return;
        (prevWidth, prevHeight) = (Screen.Width, Screen.Height);
        float aspect = (float)prevWidth / prevHeight;
        float view = float.RadiansToDegrees(2 * MathF.Atan(MathF.Tan(hFOVInRads / 2) / aspect));
        Log.Info($"Screen resolution change. Recomputing aspect ratio ({aspect}) and field of view ({view})");
        foreach (var found in World.Objects)
        {
            if (found.Get<Camera>() is { } camera)
                camera.FieldOfView = view;
        }
    }
}
