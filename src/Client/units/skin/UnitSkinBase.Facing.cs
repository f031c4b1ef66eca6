using System.Numerics;

namespace Game;

/// <summary>The figure's orientation.</summary>
public partial class UnitSkinBase
{
    /// <summary>The angles of figures that lie on the ground. X stays 90 degrees.</summary>
    Vector3 onGround;

    /// <summary>Whether something else controls the figure's position and rotation, such as a seat.</summary>
    public bool DisableTransformChange { get; set; }

    /// <summary>Whether the figure counts as lying on the ground, and casts no shadow.</summary>
    bool IsFlat => Parent?.Data?.ANIM_ORIENTATION
        is ORI_TYPE.OnGround or ORI_TYPE.OnGroundFixed or ORI_TYPE.OnGroundWithCamera or ORI_TYPE.ONLY_ANGLE;

    /// <summary>The side of the figure that is visible.</summary>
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

    /// <summary>Chooses the visible side from the directions of the unit and the camera.</summary>
    public virtual void AdaptFaceDirecton(bool ignorePlayerSelf)
    {
        if (Parent?.Data is { } data && !(ignorePlayerSelf && data.UserObjId == GameApp.Instance.UnitManager.UserObjId))
            FaceDirection = Parent.SetRotation(Parent.SkinWorldDir_deg);
    }

    /// <summary>Turns the figure according to its type of orientation.</summary>
    public virtual void Face2Camera()
    {
        if (PrefabRootObj == null || DisableTransformChange || Parent?.Data is not { } data || CameraTransf is not { } camera)
            return;
        var transform = PrefabRootObj.Transform;
        int rotation = data.Prop[ValueType.PropRotation];
        if (data.ANIM_ORIENTATION is ORI_TYPE.Fence or ORI_TYPE.Wall)
        {
            transform.LookAlong(camera.Forward, camera.Up);
            FaceDirection = Parent.SetRotation(rotation);
            return;
        }
        AdaptFaceDirecton(ignorePlayerSelf: true);
        switch (data.ANIM_ORIENTATION)
        {
            case ORI_TYPE.BillBoard:
                transform.LookAlong(camera.Forward, camera.Up);
                break;
            case ORI_TYPE.OnGroundFixed:
                transform.LookAlong(-camera.Forward with { Y = 0 }, camera.Up);
                break;
            case ORI_TYPE.OnGround:
                onGround.Y = rotation;
                transform.EulerAngles = onGround;
                break;
            case ORI_TYPE.OnGroundWithCamera:
                onGround.Y = camera.EulerAngles.Y + rotation;
                transform.EulerAngles = onGround;
                break;
            case ORI_TYPE.ONLY_ANGLE:
                transform.LookAlong(camera.Forward, camera.Up);
                transform.EulerAngles = transform.EulerAngles with { Y = rotation };
                break;
        }
    }

    /// <summary>Turns units of the type <see cref="ORI_TYPE.FACE_PLAYER"/> towards the player.</summary>
    public void Face2Player()
    {
        if (PrefabRootObj == null || DisableTransformChange || CameraTransf is not { } camera
            || Parent?.Data?.ANIM_ORIENTATION != ORI_TYPE.FACE_PLAYER || GameApp.Instance.UnitManager.Self?.Skin is not { } player)
            return;
        PrefabRootObj.Transform.LookAlong(camera.Forward, camera.Up);
        Parent.Face2TargetPos(player.Position);
    }

    /// <summary>Called once for a complete unit. Moves figures apart that would otherwise flicker at the same position.</summary>
    public void FixTexRepeatError()
    {
        if (WexaAnimRender == null || Parent?.Data is not { } data)
            return;
        WexaAnimRender.isGround = IsFlat;
        if (data.ANIM_ORIENTATION == ORI_TYPE.OnGround || PrefabRootObj == null)
            return;
        var transform = PrefabRootObj.Transform;
        if (!HasOwner)
            transform.LocalPosition = transform.LocalPosition.OffsetVector3();
        if (DBManager.Getinstance().GetRessymbolsList().GetRessymbolsByPrefab(data.Prefab) is { } shift)
            transform.LocalPosition += shift.OffsetPos;
    }

    /// <summary>Called once for a complete unit. Some prefabs are visible through whatever covers them.</summary>
    public void ChangeShaderEffect()
    {
        if (WexaAnimRender != null && Parent?.Data is { Prefab.Length: > 0 } data)
            WexaAnimRender.xrayOn = GameApp.Instance.GameData.StaticPrefabsData.prefabsXrayOn.Contains(data.Prefab);
    }

    /// <summary>How figures are oriented in the world.</summary>
    public static class ORI_TYPE
    {
        /// <summary>Faces the camera.</summary>
        public const uint BillBoard = 0;

        /// <summary>Lies on the ground, with a rotation of its own.</summary>
        public const uint OnGround = 1;

        /// <summary>Stands upright. Its forward axis points towards the camera.</summary>
        public const uint OnGroundFixed = 2;

        public const uint Fence = 3;
        public const uint Wall = 4;
        public const uint FACE_PLAYER = 5;

        /// <summary>Is tilted like the camera, but has a rotation of its own.</summary>
        public const uint ONLY_ANGLE = 6;

        /// <summary>Lies on the ground, and turns with the camera.</summary>
        public const uint OnGroundWithCamera = 7;
    }
}
