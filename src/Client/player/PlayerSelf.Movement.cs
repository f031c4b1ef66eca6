using System.Numerics;
using Engine;
using Tovrin;

namespace Game;

public partial class PlayerSelf
{
    /// <summary>The player holds the move stick or a movement key.</summary>
    public bool KeepMoveBtnTouched { get; set; }

    /// <summary>The stick doesn't count until the player pushes it anew. See <see cref="LetGoOfStick"/>.</summary>
    bool ignoresStick;

    /// <summary>The stick has moved: right is x, up is z, as seen by the camera.</summary>
    public void OnRecvLeftStick(GEvent? e)
    {
        if (e?.Data is not Vector3 direction)
            return;

        // Players release two keys one after the other, which doesn't mean that they want to run on.
        if (!Continues(direction.X, JoysticksMoveDir.X) || !Continues(direction.Z, JoysticksMoveDir.Z))
            (postponed, ignoresStick) = (null, false);
        JoysticksMoveDir = direction;
        KeepMoveBtnTouched = direction != Vector3.Zero && !ignoresStick;
        if (KeepMoveBtnTouched)
        {
            foreach (var button in GameApp.Instance.InteractionManager.Btns.Values)
                button.OnMove();
            if (!IsLocked())
                SetMoveDir2JoystickDir();
        }
        else if (State.CurState is HeroStateRunWithNoTag)
            State.CurActorState?.OnBInMove(bInMove: false); // A walk to a target continues.

        static bool Continues(float now, float before) => now == 0 || now * before > 0;
    }

    /// <summary>Walks somewhere without an action.</summary>
    protected override void OnPathFinding(HeroPathfindingInfo path) => GameApp.Instance.InteractionManager.Walk(path);

    /// <summary>The unit looks where the stick points, not where it moves: otherwise it would turn at each corner of a shore.</summary>
    public override void faceToJoystick()
    {
        if (KeepMoveBtnTouched && Skin != null && JoystickDirection is { } direction)
            Skin.FaceDirection = SetRotation(GetAngleToPoint(Vector3.Zero, direction));
    }

    /// <summary>Sends the position to the server.</summary>
    /// <param name="position">The current position.</param>
    public bool SendSyncPosition(Vector3 position, bool beIdle) =>
        netPosSyncCompoment?.SendSyncPosition(position, beIdle) ?? false;

    /// <summary>Ignores normal movement by the server, unless the server controls the unit: see <see cref="InControl"/>.</summary>
    public override void netSyncPosition(Server_Pos_Sync message)
    {
        if (!InControl() && message.Type is MOVE_TYPE.NOARMAL or MOVE_TYPE.STOP)
        {
            Log.Error($"Ignored a movement by the server, because the player controls the unit: {message}");
            return;
        }
        base.netSyncPosition(message);
        if (message.Type != MOVE_TYPE.TELEPORTING)
            return;
        netPosSyncCompoment?.ApplyCurrentPostion();
        (State.CurState as HeroStatePathfinding)?.FindPath();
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
