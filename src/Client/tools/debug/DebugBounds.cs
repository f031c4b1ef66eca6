/*
 * Outlines the touch boxes of living units in each late frame that has a main camera, using the
 * DebugLines of its own object.
 */
using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>Shows where units can be touched, and which one the pointer touches. What somebody carries has no box of its own.</summary>
[NotReplaceable]
public sealed class DebugBounds : Component
{
    static readonly Color red = new(1, 0, 0);
    static readonly Color green = new(0, 1, 0);

    DebugLines lines = null!;

    protected override void OnWake() => lines = Object.GetOrAdd<DebugLines>();

    protected override void OnLateFrame()
    {
        var units = GameApp.Instance.UnitManager;
        if (Camera.Main is not { } camera)
            return;
        var pointer = Engine.Ui.Stage.Instance.LastInput.Position;
        // The subtraction flips Y: with a height of 1080, a pointer Y of 100 becomes 980.
        var far = camera.ScreenToWorld(new Vector3(pointer.X, camera.PixelHeight - pointer.Y, camera.Far));
        var touched = units.getTouchedObjectByPosition(far);
        foreach (var unit in units.UnitLst)
        {
            // The pattern also skips units whose skin, picture or root object is null. If no unit
            // is touched, every box is green.
            if (unit is { Alive: true, Data.OwnerID: 0, Skin: { WexaAnimRender: { } picture, PrefabRootObj.Transform: { } place } })
                lines.Add(picture.mBoundBox, place.World, unit == touched ? red : green);
        }
    }
}
