using System.Numerics;

namespace Game;

/// <summary>Shadows on the ground that watch the player from a distance.</summary>
[ForScripts]
public sealed class ShadowWatcher : DarkCreature
{
    public const float SHADOW_WATCHER_DISTANCE = 40;

    const uint TemplateId = 17005;
    const long FirstId = 2_000_000_000;

    /// <param name="center">The point that the shadow watches.</param>
    public void AddShadowWatcher(Vector3 center)
    {
        if (Add(center, TemplateId, FirstId, "ShadowWatcher", SHADOW_WATCHER_DISTANCE) is not { } watcher)
            return;
        watcher.Data!.IsGround = true;
        watcher.Data.ANIM_ORIENTATION = UnitSkinBase.ORI_TYPE.OnGround;
        watcher.Data.Prop[ValueType.PropRotation] = (int)UnitBase.GetAngleToPoint(watcher.Skin!.Position, center);
        watcher.Skin.Face2Camera();
    }
}
