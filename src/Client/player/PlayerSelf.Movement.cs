using System.Numerics;
using Engine;
using Tovrin;

namespace Game;

public partial class PlayerSelf
{
    /// <summary>The move stick is held away from its middle.</summary>
    public bool KeepMoveBtnTouched { get; set; }

    /// <summary>The stick has moved: right is x, up is z. The way goes by the camera.</summary>
    public void OnRecvLeftStick(GEvent? e)
    {
        if (e?.Data is not Vector3 direction)
            return;
        JoysticksMoveDir = direction;
        KeepMoveBtnTouched = direction != Vector3.Zero;
        if (KeepMoveBtnTouched)
            GameApp.Instance.InteractionManager.BreakAutoClickState();

        if (KeepMoveBtnTouched && !IsLocked())
            SetMoveDir2JoystickDir();

        // Who was locked while running would run on for ever, and who was sent somewhere meanwhile goes there.
        else if (!KeepMoveBtnTouched && State.CurState is HeroStateRunWithNoTag)
            State.CurActorState?.OnBInMove(false);
    }

    /// <summary>Not where it goes: along a slanting shore it would turn at every corner.</summary>
    public override void faceToJoystick()
    {
        if (KeepMoveBtnTouched && Skin != null && StickWay is { } way)
            Skin.FaceDirection = SetRotation(GetAngleToPoint(Vector3.Zero, way));
    }

    /// <summary>Uploads where it is now.</summary>
    /// <param name="position">Where it stands.</param>
    public bool SendSyncPosition(Vector3 position, bool beIdle) =>
        netPosSyncCompoment?.SendSyncPosition(position, beIdle) ?? false;

    /// <summary>Where its player walks, the server only moves it by force.</summary>
    public override void netSyncPosition(Server_Pos_Sync message)
    {
        if (!InControl() && message.Type is MOVE_TYPE.NOARMAL or MOVE_TYPE.STOP)
        {
            Log.Error($"The server moves the local player, who moves by himself: {message}");
            return;
        }
        base.netSyncPosition(message);
        if (message.Type == MOVE_TYPE.TELEPORTING)
            netPosSyncCompoment?.ApplyCurrentPostion();
    }

    public override void OnNetRotationChange(GEvent? e)
    {
        if (!InControl() || !Alive)
            return;
        SkinWorldDir_deg = Data.Prop[ValueType.PropRotation];
        SkinWorldDir_rad = float.DegreesToRadians(SkinWorldDir_deg);
        Skin.FaceDirection = ConvertDirectionServer2Client(SkinWorldDir_deg);
    }
}
