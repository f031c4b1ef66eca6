/*
 * Hands a creature record to the level manager, so the worm is an ordinary level unit that no
 * local animation controls.
 */
using Tovrin;

namespace Game;

/// <summary>For scripts: creates a worm at the unit's position.</summary>
[ForScripts]
public sealed class PlaySwitchAnimCompoment : BaseComponent
{
    /// <summary>
    /// Differs from LocalAnimatorModule.WormModel_ID, so the two worms aren't confused.
    /// </summary>
    const uint Worm = 1258000;

    public void Go()
    {
        if (UnitBase?.Skin is not { } skin)
            return;
        var record = new Common_Creature
        {
            UserObjId = Worm, UserId = Worm, Prefab = "worm_taxi", Animname = "idle_loop", AnimIsloop = true, Prop = new Server_Prop(),
        };
        // In hundredths, cut toward zero: 12.345 becomes 1234.
        UtilFunc.AddProperty(record.Prop, ValueType.PropPosX, (int)(skin.Position.X * 100));
        UtilFunc.AddProperty(record.Prop, ValueType.PropPosY, 0);
        UtilFunc.AddProperty(record.Prop, ValueType.PropPosZ, (int)(skin.Position.Z * 100));
        GameApp.Instance.LevelManager?.CreateUnit(record, LevelUnitManager.NoDrop, x: 0, y: 0, z: 0);
    }
}
