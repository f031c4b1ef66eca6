using System.Numerics;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

/// <summary>Shows where units can be touched, and which one the pointer touches. What somebody carries has no box of its own.</summary>
public sealed class DebugBounds : Component
{
    static readonly Color red = new(1, 0, 0);
    static readonly Color green = new(0, 1, 0);

    DebugLines lines = null!;

    protected override void OnWake() => lines = Object.GetOrAdd<DebugLines>();

    protected override void OnLateFrame()
    {
        var units = GameApp.Instance.UnitManager;
        var pointer = Stage.Instance.LastInput;
        var touched = units.getTouchedObjectByPosition(
            WorldMapManager.ScreenToWorldPos(new Vector2(pointer.X, Screen.Height - pointer.Y)));
        foreach (var unit in units.UnitLst)
        {
            if (unit is { Alive: true, Data.OwnerID: 0, Skin: { WexaAnimRender: { } picture, PrefabRootObj.Transform: { } place } })
                lines.Add(picture.mBoundBox, place.World, unit == touched ? red : green);
        }
    }
}
