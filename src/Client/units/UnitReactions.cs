/*
 * Creates, changes and removes units as the server's messages demand. SquaredUnitManager hears of
 * most messages first. Where its method returns a bool, true ends the handling and false passes
 * the message on to the level or UnitManager; position and scale messages go to both sides. Units
 * can appear or disappear only while a level exists.
 */
using SquaredUnits;
using Tovrin;

namespace Game;

/// <summary>Reactions to messages about units that appear, change and disappear.</summary>
public sealed partial class GTovrinProtocolImpl
{
    /// <summary>The reason for a disappearance: the unit no longer exists. Otherwise, it is only out of sight.</summary>
    const uint Gone = 1;

    protected override void ON_Server_Creature_Appear(Server_Creature_Appear message)
    {
        if (GameApp.Instance.LevelManager is not { } level)
            return;
        var creature = message.Creature ?? throw new InvalidDataException("A message about a new unit contains no record");
        // The icon is added before SquaredUnitManager decides, so a unit that it takes over has
        // one too. The object id is the key by which the icon is forgotten later.
        if (creature.UserId == 0)
            level.WorldMap?.MiniMap?.AddIconWithPrefab(creature.Prefab, message.X, message.Z, creature.UserObjId);
        // True means that no unit is created here and the join event isn't raised.
        if (SquaredUnitManager.Instance.OnCreatureAppear(message))
            return;
        level.CreateUnit(creature, message.Summon, message.SummonX, message.SummonY, message.SummonZ);
        GameEvents.OnJoinRoomCompleteNotify.Raise(creature.UserObjId);
    }

    protected override void ON_Server_Creature_Disappear(Server_Creature_Disappear message)
    {
        if (GameApp.Instance.LevelManager is not { } level)
            return;
        // A unit that is only out of sight keeps its icon on the minimap.
        if (message.Reason == Gone)
            level.WorldMap?.MiniMap?.Forget(message.ObjId);
        // Raised before the removal below, so listeners can still look the unit up. Units that
        // UnitManager doesn't know raise no event.
        if (GameApp.Instance.UnitManager.GetUnitByObjId(message.ObjId) != null)
            GameEvents.OnUnitBaseDestroy.Raise(message.ObjId);
        if (!SquaredUnitManager.Instance.OnCreatureDisappear(message))
            GameApp.Instance.UnitManager.OnDisAppearUnit(message);
    }

    protected override void ON_Server_Pos_Sync(Server_Pos_Sync message)
    {
        SquaredUnitManager.Instance.OnServerPosSync(message);
        if (GameApp.Instance.UnitManager.GetUnitByObjId(message.ObjId) is not { } unit)
            return;
        // A speed of 0, a skill's movement or a unit without data leaves the stored speed alone,
        // but the position is still synchronised.
        if (message.Speed > 0 && message.Type != MOVE_TYPE.SKILL && unit.Data != null)
        {
            // Leaves the whole method, so a unit with an owner skips both the new speed and the
            // synchronisation below. It still gets there if the condition above fails, for example
            // during a skill.
            if (unit.HasOwner)
                return;
            // The message has hundredths: 450 becomes 4.5.
            unit.Data.Prop.Speed = message.Speed * 0.01f;
        }
        GameApp.Instance.LevelManager?.syncUnit(message);
    }

    protected override void ON_Server_AllHomebuildingId_Rsp(Server_AllHomebuildingId_Rsp message) =>
        SquaredUnitManager.Instance.OnServerAllHomebuildingIdRsp(message);

    protected override void ON_Server_Prop_Change(Server_Prop_Change message)
    {
        if (!SquaredUnitManager.Instance.OnPropChange(message))
            GameApp.Instance.UnitManager.OnPropChange(message);
    }

    /// <summary>
    /// Uses no object id: the flag always goes to the local player's unit, and is dropped while
    /// that has no data.
    /// </summary>
    protected override void ON_Server_Ghost_Flag_Change(Server_Ghost_Flag_Change message) =>
        GameApp.Instance.UnitManager.Self?.Data?.Prop.SetPropGhost(ValueType.PropGhostFlag, (int)message.GhostFlag);

    protected override void ON_Server_Scale_Change_Ntf(Server_Scale_Change_Ntf message)
    {
        SquaredUnitManager.Instance.OnScaleChange(message);
        // Without a skin there is nothing to animate, and the new scale isn't stored here for
        // later.
        GameApp.Instance.UnitManager.GetUnitByObjId(message.ObjId)?.Skin?.DoScaleAnim(message);
    }

    protected override void ON_Server_AnimState_Play(Server_AnimState_Play message)
    {
        if (!SquaredUnitManager.Instance.OnServerAnimStatePlay(message))
            GameApp.Instance.UnitManager.OnServerAnimStatePlay(message);
    }

    protected override void ON_Server_AnimState_Update(Server_AnimState_Update message)
    {
        if (!SquaredUnitManager.Instance.OnServerAnimStateUpdate(message))
            GameApp.Instance.UnitManager.OnServerAnimStateUpdate(message);
    }

    // Nothing happens here, but scripts can replace these reactions.
    protected override void ON_Server_Rely_Change(Server_Rely_Change message) { }

    protected override void ON_Server_Change_Monster(Server_Change_Monster message) { }

    protected override void ON_Server_Actions_Change(Server_Actions_Change message)
    {
        if (!SquaredUnitManager.Instance.OnServerActionsChange(message))
            GameApp.Instance.UnitManager.OnServerActionsChange(message);
    }
}
