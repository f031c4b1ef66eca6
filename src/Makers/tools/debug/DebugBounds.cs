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

    static readonly Color blue = new(0, 0, 1);

    /// <summary>The nearest unit made from this template is marked, too.</summary>
    public string PrefabName = "";

    DebugLines lines = null!;

    /// <summary>That unit, or 0.</summary>
    public uint UnitObj { get; private set; }

    protected override void OnWake() => lines = Object.GetOrAdd<DebugLines>();

    protected override void OnLateFrame()
    {
        var units = GameApp.Instance.UnitManager;
        var pointer = Stage.Instance.LastInput;
        var touched = units.getTouchedObjectByPosition(
            WorldMapManager.ScreenToWorldPos(new Vector2(pointer.X, Screen.Height - pointer.Y)));
        var player = units.PlayerPosition ?? Vector3.Zero;
        UnitObj = PrefabName.Length == 0 ? 0 : units.UnitLst.Where(unit => unit is { Alive: true, Skin: not null } && unit.Data?.Prefab == PrefabName)
            .MinBy(unit => Vector3.DistanceSquared(unit.Skin!.Position, player))?.Data?.UserObjId ?? 0;
        foreach (var unit in units.UnitLst)
        {
            if (unit is { Alive: true, Data.OwnerID: 0, Skin: { WexaAnimRender: { } picture, PrefabRootObj.Transform: { } place } })
                lines.Add(picture.mBoundBox, place.World, unit == touched ? red : UnitObj != 0 && unit.Data.UserObjId == UnitObj ? blue : green);
        }
    }
}
