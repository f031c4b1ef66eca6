using System.Numerics;

namespace Game;

/// <summary>How its picture is turned.</summary>
public partial class UnitSkinBase
{
    /// <summary>Angles of pictures that lie on the ground.</summary>
    Vector3 onGround;

    /// <summary>Somebody else places it, such as a seat.</summary>
    public bool DisableTransformChange { get; set; }

    /// <summary>It belongs to the ground, and stands in nobody's light.</summary>
    bool IsFlat => Parent?.Data?.ANIM_ORIENTATION
        is ORI_TYPE.OnGround or ORI_TYPE.OnGroundFixed or ORI_TYPE.OnGroundWithCamera or ORI_TYPE.ONLY_ANGLE;

    /// <summary>The side from which it is shown.</summary>
    public virtual ActorFaceEnum FaceDirection
    {
        get => WexaAnimRender?.PlayFace ?? ActorFaceEnum.FACING_DOWN;
        set
        {
            if (WexaAnimRender == null || WexaAnimRender.PlayFace == value)
                return;
            if (WexaAnimRender.UpdateFace((int)value))
                WexaAnimRender.Invalidate();
            DoData();
        }
    }

    /// <summary>Shows the side that fits the unit's direction and the camera.</summary>
    public virtual void AdaptFaceDirecton(bool ignorePlayerSelf)
    {
        if (Parent?.Data is { } data && !(ignorePlayerSelf && data.UserObjId == GameApp.Instance.UnitManager.UserObjId))
            FaceDirection = Parent.SetRotation(Parent.SkinWorldDir_deg);
    }

    /// <summary>Turns the picture as its kind is to be seen.</summary>
    public virtual void Face2Camera()
    {
        if (PrefabRootObj == null || DisableTransformChange || Parent?.Data is not { } data || CameraTransf is not { } camera)
            return;
        var place = PrefabRootObj.Transform;
        int rotation = data.Prop[ValueType.PropRotation];
        if (data.ANIM_ORIENTATION is ORI_TYPE.Fence or ORI_TYPE.Wall)
        {
            place.LookAlong(camera.Forward, camera.Up);
            FaceDirection = Parent.SetRotation(rotation);
            return;
        }
        AdaptFaceDirecton(ignorePlayerSelf: true);
        switch (data.ANIM_ORIENTATION)
        {
            case ORI_TYPE.BillBoard:
                place.LookAlong(camera.Forward, camera.Up);
                break;
            case ORI_TYPE.OnGroundFixed:
                place.LookAlong(-camera.Forward with { Y = 0 }, camera.Up);
                break;
            case ORI_TYPE.OnGround:
                onGround.Y = rotation;
                place.EulerAngles = onGround;
                break;
            case ORI_TYPE.OnGroundWithCamera:
                onGround.Y = camera.EulerAngles.Y + rotation;
                place.EulerAngles = onGround;
                break;
            case ORI_TYPE.ONLY_ANGLE:
                place.LookAlong(camera.Forward, camera.Up);
                place.EulerAngles = place.EulerAngles with { Y = rotation };
                break;
        }
    }

    /// <summary>Some look at the player instead.</summary>
    public void Face2Player()
    {
        if (PrefabRootObj == null || DisableTransformChange || CameraTransf is not { } camera
            || Parent?.Data?.ANIM_ORIENTATION != ORI_TYPE.FACE_PLAYER || GameApp.Instance.UnitManager.Self?.Skin is not { } player)
            return;
        PrefabRootObj.Transform.LookAlong(camera.Forward, camera.Up);
        Parent.Face2TargetPos(player.Position);
    }

    /// <summary>Once, when the unit is complete: pictures on the same spot must not flicker.</summary>
    public void FixTexRepeatError()
    {
        if (WexaAnimRender == null || Parent?.Data is not { } data)
            return;
        WexaAnimRender.isGround = IsFlat;
        if (data.ANIM_ORIENTATION == ORI_TYPE.OnGround || PrefabRootObj == null)
            return;
        var place = PrefabRootObj.Transform;
        if (!HasOwner)
            place.LocalPosition = place.LocalPosition.OffsetVector3();
        if (DBManager.Getinstance().GetRessymbolsList().GetRessymbolsByPrefab(data.Prefab) is { } shift)
            place.LocalPosition += shift.OffsetPos;
    }

    /// <summary>Once, when the unit is complete: some kinds show what is behind them.</summary>
    public void ChangeShaderEffect()
    {
        if (WexaAnimRender != null && Parent?.Data is { Prefab.Length: > 0 } data)
            WexaAnimRender.xrayOn = GameApp.Instance.GameData.StaticPrefabsData.prefabsXrayOn.Contains(data.Prefab);
    }

    /// <summary>How pictures stand in the world.</summary>
    public static class ORI_TYPE
    {
        public const uint BillBoard = 0;
        public const uint OnGround = 1;
        public const uint OnGroundFixed = 2;
        public const uint Fence = 3;
        public const uint Wall = 4;
        public const uint FACE_PLAYER = 5;
        public const uint ONLY_ANGLE = 6;
        public const uint OnGroundWithCamera = 7;
    }
}
