/*
 * Draws a green box around each living unit that has no owner, anew in each frame.
 */
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>Shows the bounding boxes of all units, except carried ones.</summary>
public sealed class DebugBounds : Component
{
    static readonly Color green = new(0, 1, 0);

    DebugLines lines = null!;

    protected override void OnWake() => lines = Object.GetOrAdd<DebugLines>();

    protected override void OnLateFrame()
    {
        foreach (var unit in GameApp.Instance.UnitManager.UnitLst)
        {
            // Units without data are skipped too, as the pattern doesn't match null.
            if (unit is { Alive: true, Data.OwnerID: 0 })
                lines.Add(unit, green);
        }
    }
}
