/*
 * Draws a red circle around the position of each living unit, with its PhysicsRange as the radius,
 * anew in each frame.
 */
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>Shows the physical size of each unit.</summary>
public sealed class DebugArea : Component
{
    static readonly Color red = new(1, 0, 0);

    DebugLines lines = null!;

    protected override void OnWake() => lines = Object.GetOrAdd<DebugLines>();

    protected override void OnLateFrame()
    {
        foreach (var unit in GameApp.Instance.UnitManager.UnitLst)
        {
            if (unit.Alive)
                lines.Add(unit.Skin.Position, unit.Data.PhysicsRange, red);
        }
    }
}
