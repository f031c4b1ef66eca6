/*
 * Applies server messages to units that are looked up by id. Actions can arrive before their unit
 * does: they then wait in objActionDic until RefreshAction copies them into the unit's data. The
 * two animation handlers first ask Performer, which returns null if the unit is missing, its skin
 * isn't loaded or RoleInStory claims the message; the handler then does nothing more.
 */
using Tovrin;

namespace Game;

/// <summary>Messages of the server about existing units.</summary>
public partial class UnitManager
{
    /// <summary>The actions of units that haven't appeared yet.</summary>
    readonly Dictionary<uint, List<Com_Actions>> objActionDic = [];

    public void OnDisAppearUnit(Server_Creature_Disappear message)
    {
        var unit = GetUnitByObjId(message.ObjId);
        if (message.DisappearFx.Length > 0 && unit != null)
            GameApp.Instance.EffectManager.CreateEffect<EffectDisappear>(unit, message.DisappearFx).SetLifeTime(1).Start();
        // Dissolving needs a unit that allows it. Otherwise the level manager gets the id, even if
        // no unit was found for it here.
        if (unit != null && unit.CanDissolveAndDestroy())
            unit.StartDissolvingAndDestroy();
        else
            GameApp.Instance.LevelManager?.RemoveUnitById(message.ObjId);
    }

    public void OnPropChange(Server_Prop_Change message)
    {
        if (message.Prop == null || GetUnitByObjId(message.Prop.ObjId) is not { Data: { } data } unit)
            return;
        // Stored before SetData, which is told to send change messages, so that the reason is
        // already in place when they go out.
        data.Prop.CurReason = message.Reason;
        data.Prop.SetData(message.Prop, bSendPropChangeMsg: true);
        unit.Skin?.SetAvatarProp(message.Prop.Avatar);
    }

    public void OnServerActionsChange(Server_Actions_Change message)
    {
        if (GetUnitByObjId(message.ObjId)?.Data is not { } data)
        {
            SetActions(message.ObjId, message.Actions);
            return;
        }
        data.SetActions(message.Actions);
        // The flag is inverted: 0 makes the unit clickable, any other value doesn't.
        data.CanClick = message.Noclick == 0;
    }

    /// <summary>Stores the actions of a unit that hasn't appeared yet.</summary>
    public void SetActions(uint objId, IList<Com_Actions> actions) => objActionDic[objId] = [.. actions];

    /// <summary>Gives a unit the actions that were stored for it.</summary>
    public void RefreshAction(uint objId)
    {
        if (GetUnitByObjId(objId)?.Data is not { } data || !objActionDic.TryGetValue(objId, out var actions))
            return;
        // Replaces the contents but keeps the list object. The stored entry stays, so a later call
        // applies the same actions again.
        data.actions.Clear();
        data.actions.AddRange(actions);
    }

    public void OnServerAnimStatePlay(Server_AnimState_Play message)
    {
        if (Performer(message.ObjId, message) is not { Data: { } data } unit)
            return;
        // An empty name selects the unit's raw build. It is written into the message, because the
        // unit gets nothing else to read it from.
        if (message.Build.Length == 0)
            message.Build = data.RawBuild;
        if (message.Bank.Length == 0)
            message.Bank = data.RawBank;
        unit.ON_Server_AnimState_Play(message);
    }

    public void OnServerAnimStateUpdate(Server_AnimState_Update message)
    {
        if (Performer(message.ObjId, message) is not { Data: { } data } unit)
            return;
        if (message.Build.Length == 0)
            message.Build = data.RawBuild;
        if (message.Bank.Length == 0)
            message.Bank = data.RawBank;
        unit.Skin?.SetBuild(message.Build);
        (data.Build, data.Bank) = (message.Build, message.Bank);

        // The message has no ScaleZ.
        (data.AnimScaleX, data.AnimScaleY, data.AnimScaleZ) = (message.ScaleX, message.ScaleY, message.ScaleY);
        // Takes no scales itself, so they have to be in the data before this call.
        unit.Skin?.UpdateAnimScalar();
        unit.ON_Server_AnimState_Update(message);
    }

    /// <summary>The unit, if it can play animations now. Units of a running story receive the message later.</summary>
    UnitBase? Performer(uint objId, Google.Protobuf.IMessage message) =>
        GetUnitByObjId(objId) is { BLoadSkinComplete: true } unit && !GameApp.Instance.StoryManager.RoleInStory(objId, message)
            ? unit
            : null;
}
