/*
 * Draws the cross-section of a camera's view at two distances, yellow at upperDistance and red at
 * lowerDistance, anew in each frame so that the outlines follow the camera.
 */
using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>Outlines the visible area of a camera at two distances.</summary>
public sealed class GKCameraView : Component
{
    static readonly Color yellow = new(1, 235 / 255f, 4 / 255f);
    static readonly Color red = new(1, 0, 0);

    public float upperDistance = 8.5f;
    public float lowerDistance = 12;

    DebugLines lines = null!;

    /// <summary>Null for the main camera.</summary>
    public Camera? Camera { get; set; }

    protected override void OnWake() => lines = Object.GetOrAdd<DebugLines>();

    protected override void OnLateFrame()
    {
        // Looked up in each frame, so a change of the main camera takes effect at once.
        if ((Camera ?? Camera.Main) is not { } camera)
            return;
        Outline(camera, upperDistance, yellow);
        Outline(camera, lowerDistance, red);
    }

    void Outline(Camera camera, float distance, Color color)
    {
        // The corners go around the viewport in order, so neighbours in the array form a side.
        Vector2[] corners = [new(0, 0), new(1, 0), new(1, 1), new(0, 1)];
        for (int i = 0; i < corners.Length; i++)
        {
            // The remainder closes the outline: for the last corner, i = 3, the next one is (3 +
            // 1) % 4 = 0.
            lines.Add(camera.ViewportToWorld(new Vector3(corners[i], distance)),
                camera.ViewportToWorld(new Vector3(corners[(i + 1) % corners.Length], distance)), color);
        }
    }
}
