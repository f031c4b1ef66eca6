using Tovrin;

namespace Game;

/// <summary>A portal. It creates a shadow for itself.</summary>
[ForScripts]
public sealed class ProtalPerson : Player
{
    const string Shadow = "shadow_portal";

    public override void CreatureInitialComplete()
    {
        base.CreatureInitialComplete();
        var units = GameApp.Instance.UnitManager;

        // If this unit replaces an earlier one of the same portal, the shadow still exists and waits for it.
        if (units.UnitLst.Exists(unit => unit.Data is { Prefab: Shadow, OwnerID: var owner } && owner == Data!.UserObjId))
            return;
        var shadow = new Common_Creature
        {
            UserObjId = units.CreateLocalUnitID(),
            UserId = units.CreateLocalUnitID(),
            Prefab = Shadow,
            Build = Shadow,
            Bank = "shadow",
            Animname = "anim",
            Orientation = (int)UnitSkinBase.ORI_TYPE.OnGroundWithCamera,
            Owner = (int)Data!.UserObjId,
        };
        GameApp.Instance.LevelManager?.CreateUnit(shadow, LevelUnitManager.NoDrop, x: 0, y: 0, z: 0);
    }
}
