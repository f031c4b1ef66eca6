using System.Numerics;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

/// <summary>Outlines the units' clickable areas, and shows the ray from the pointer.</summary>
public sealed class ClickAreaDebugView : Component
{
    const float RayLength = 100;

    static readonly Color red = new(1, 0, 0);
    static readonly Color green = new(0, 1, 0);
    static readonly Color blue = new(0, 0, 1);

    public bool ShowClickArea;

    /// <summary>The template of the unit to look for.</summary>
    public string PrefabName = "";

    DebugLines lines = null!;

    /// <summary>The id of the nearest unit with that template. Stays the same when no such unit is left.</summary>
    public uint UnitObj { get; private set; }

    /// <summary>The id of the unit at the pointer, or 0.</summary>
    public uint clickUnitObjID { get; private set; }

    protected override void OnWake() => lines = Object.GetOrAdd<DebugLines>();

    protected override void OnLateFrame()
    {
        if (UnitFilter.Instance.FindNearestPrefab(PrefabName)?.Data is { } nearest)
            UnitObj = nearest.UserObjId;
        if (!ShowClickArea || Camera.Main is not { } camera)
            return;
        var units = GameApp.Instance.UnitManager;
        var pointer = new Vector2(Stage.Instance.LastInput.X, Screen.Height - Stage.Instance.LastInput.Y);
        clickUnitObjID = units.GetSeen(WorldMapManager.ScreenToWorldPos(pointer))?.Data?.UserObjId ?? 0;
        foreach (var unit in units.UnitLst)
        {
            if (unit is { Alive: true, Data: { } data })
                lines.Add(unit, data.UserObjId == clickUnitObjID ? red : green);
        }
        var ray = camera.RayThrough(pointer);
        lines.Add(ray.Origin, ray.At(RayLength), blue);
    }
}
