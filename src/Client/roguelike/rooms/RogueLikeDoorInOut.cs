using System.Numerics;
using Engine.Scenes;
using RogueLike;

namespace Game;

/// <summary>The entrance of a floor, which closes behind the player, or its exit. Its eyes follow the player.</summary>
[ForScripts]
public sealed class RogueLikeDoorInOut : RogueLikeDoorDefault
{
    /// <summary>The point that the eyes look at, relative to the player's feet.</summary>
    static readonly Vector3 playerFixPosition = new(0, 5, 0);

    /// <summary>On the far wall, the second eye looks down a little more.</summary>
    static readonly Quaternion eye2FixRotation = Quaternion.CreateFromAxisAngle(Vector3.UnitX, float.DegreesToRadians(20));

    Transform? eye1;
    Transform? eye2;

    public override DoorTypeE DoorType => DoorTypeE.InOut;

    public override void DataInit(RogueLikeWorldMap map, DirTypeE side)
    {
        base.DataInit(map, side);
        var part = FindMovingPart();
        (eye1, eye2) = (part?.FindTree("eye1"), part?.FindTree("eye2"));
        if (Parent is { RoomType: RoomTypeE.Entry, CurData.arrived: false })
            DoorAnimContr?.Play("Closing");
    }

    public override void Update()
    {
        base.Update();
        if (eye1 == null || GameApp.Instance.UnitManager.PlayerPosition is not { } player)
            return;
        eye1.LookAt(player + playerFixPosition);
        if (eye2 != null)
            eye2.Rotation = DirType == DirTypeE.up ? eye1.Rotation * eye2FixRotation : eye1.Rotation;
    }

    protected override Transform? FindMovingPart() => Parent.RoomPrefab?.Transform.FindTree($"door_inout_{DirType}");

    /// <summary>Only the exit opens, and it stays open.</summary>
    protected override void SetDoorOpen(bool open)
    {
        if (open && Parent.RoomType == RoomTypeE.Exit)
            DoorAnimContr?.SetTrigger("Open");
    }

    protected override void OnEnterDoor()
    {
        if (Parent.RoomType != RoomTypeE.Entry)
            base.OnEnterDoor();
    }
}
