/*
 * Applies the server's messages about buffs, skills and actions to units found by object id, or to
 * the local player's unit. Adding or removing a buff first informs SquaredUnitManager, then
 * changes mBuffDic, whose entries by Statusguid let later messages find the buff again. UI
 * messages and effects start, change and stop along with those entries.
 */
using SquaredUnits;
using Tovrin;

namespace Game;

/// <summary>Reactions to messages about buffs, skills and actions.</summary>
public sealed partial class GTovrinProtocolImpl
{
    protected override void ON_Server_Add_Buff(Server_Add_Buff message)
    {
        SquaredUnitManager.Instance.OnBuff(message.ObjId, message.Buff.Statusguid, message.Buff);
        if (GameApp.Instance.UnitManager.GetUnitByObjId(message.ObjId)?.Data is not { } data)
            return;
        var buff = message.Buff.Clone();
        // The guid must be new: adding an existing key to a dictionary throws, and then neither
        // the UI message nor the effect would start.
        data.Prop.mBuffDic.Add(buff.Statusguid, buff);
        data.StartUIMsg(buff.Statusid, buff.Statusguid, buff.Lefetime, StackOf(buff));
        data.StartEffect(buff.Statusid);
        data.ShowStack(buff);
    }

    protected override void ON_Server_Remove_Buff(Server_Remove_Buff message)
    {
        SquaredUnitManager.Instance.OnBuff(message.ObjId, message.Statusguid, buff: null);
        // The removed entry supplies the Statusid that stops the effect and the UI message. An
        // unknown guid stops nothing.
        if (GameApp.Instance.UnitManager.GetUnitByObjId(message.ObjId)?.Data is not { } data
            || !data.Prop.mBuffDic.Remove(message.Statusguid, out var buff))
            return;
        data.StopEffect(buff.Statusid);
        data.StopUIMsg(buff.Statusid, buff.Statusguid);
    }

    /// <summary>The server only sends this for the local player.</summary>
    protected override void ON_Server_Update_Buff(Server_Update_Buff message)
    {
        if (GameApp.Instance.UnitManager.Self?.Data is not { } data
            || !data.Prop.mBuffDic.TryGetValue(message.Buff.Statusguid, out var before))
            return;
        var buff = data.Prop.mBuffDic[message.Buff.Statusguid] = message.Buff.Clone();
        // The effect restarts only if the id differs: 5 to 6 stops 5 and starts 6, while 5 to 5
        // leaves it running.
        if (buff.Statusid != before.Statusid)
        {
            data.StopEffect(before.Statusid);
            data.StartEffect(buff.Statusid);
        }
        data.ShowStack(buff);
        // A Stack of 250 is passed on as 2, since the integer division drops the rest.
        data.UpdateUIMsg(buff.Statusid, buff.Statusguid, buff.Lefetime, StackOf(buff));
    }

    protected override void ON_Server_Building_Speedbuff(Server_Building_Speedbuff message) =>
        GameApp.Instance.GameData.BuffData.AddHomeBuff(message);

    protected override void ON_Server_UpdateSkill_Rsp(Server_UpdateSkill_Rsp message) =>
        GameApp.Instance.UnitManager.Self?.ON_Server_UpdateSkill_Rsp(message);

    protected override void ON_Server_LearnSkill_Rsp(Server_LearnSkill_Rsp message) =>
        GameApp.Instance.UnitManager.Self?.ON_Server_LearnSkill_Rsp(message);

    protected override void ON_Server_ForgetSkill_Rsp(Server_ForgetSkill_Rsp message) =>
        GameApp.Instance.UnitManager.Self?.ON_Server_ForgetSkill_Rsp(message);

    protected override void ON_Server_Action_Start(Server_Action_Start message)
    {
        // Looked up before the acting unit reacts, so that reaction can't change which target is
        // told. Either unit may be missing without affecting the other.
        var target = FindLoaded(message.ActionTargetId);
        FindLoaded(message.ActionObjId)?.ON_Server_Action_Start(message);
        target?.ON_Server_Action_Start_Target(message);
    }

    protected override void ON_Server_Action_Stop(Server_Action_Stop message) =>
        FindLoaded(message.ActionObjId)?.ON_Server_Action_Stop(message);

    /// <summary>Messages contain the stack in hundredths.</summary>
    static int StackOf(StatusBuffItem buff) => buff.Stack / 100;

    /// <summary>
    /// A unit whose skin is still loading counts as missing, so callers skip it.
    /// </summary>
    static UnitBase? FindLoaded(uint objId) =>
        GameApp.Instance.UnitManager.GetUnitByObjId(objId) is { BLoadSkinComplete: true } unit ? unit : null;
}
