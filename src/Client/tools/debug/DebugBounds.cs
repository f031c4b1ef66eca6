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

    /// <summary>0: none.</summary>
    public uint clickUnitObjID { get; private set; }

    protected override void OnLateFrame()
    {
        var units = GameApp.Instance.UnitManager;
        if (Camera.Main is not { } camera)
            return;
        var pointer = Engine.Ui.Stage.Instance.LastInput.Position;
        var far = camera.ScreenToWorld(new Vector3(pointer.X, camera.PixelHeight - pointer.Y, camera.Far));
        clickUnitObjID = units.getTouchedObjectByPosition(far)?.Data?.UserObjId ?? 0;
        foreach (var unit in units.UnitLst)
        {
            if (unit is { Alive: true, Data.OwnerID: 0, Skin: { WexaAnimRender: { } picture, PrefabRootObj.Transform: { } place } })
                DebugLines.Get().Add(picture.mBoundBox, place.World, unit.Data.UserObjId == clickUnitObjID ? red : green);
        }
    }
}
