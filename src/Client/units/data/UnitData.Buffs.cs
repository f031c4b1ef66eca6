/*
 * Turns buffs into effects on the unit and into events for the buff lists of the UI. Both ways
 * look the buff up in the config table by its template id, and a buff without a row there has no
 * result. Effects are stopped by EffectID, which several buffs can share, so StopEffect checks
 * Prop.mBuffDic before it ends one. ShowStack needs an existing effect and therefore comes after
 * StartEffect.
 */
using System.Globalization;
using System.Numerics;
using Engine;
using Tovrin;

namespace Game;

public sealed partial class UnitData
{
    const int AboveHead = 1;
    const int OnBody = 2;

    /// <summary>Shows the effect of a buff.</summary>
    public EffectBase? StartEffect(int buffTemplateId)
    {
        if (EffectOf(buffTemplateId) is not { } buff || GameApp.Instance.UnitManager.GetUnitByObjId(UserObjId) is not { } unit)
            return null;
        // With a Height of 3, the effect is created at 3 for AboveHead, at 1.5 for OnBody and at 0
        // for other positions.
        float height = buff.EffectPos switch
        {
            AboveHead => Height,
            OnBody => Height / 2,
            _ => 0,
        };
        return GameApp.Instance.EffectManager.CreateEffectById(unit, buff.EffectID, new Vector3(0, height, 0));
    }

    /// <summary>Removes the effect of a buff, unless another buff has the same one.</summary>
    public void StopEffect(int buffTemplateId)
    {
        if (EffectOf(buffTemplateId) is not { EffectID: var effect })
            return;
        // The ended buff must already be out of mBuffDic, or it would match itself here and its
        // effect would go on. If another buff keeps the effect, that buff's stack is shown from
        // now on.
        foreach (var other in Prop.mBuffDic.Values)
        {
            if (EffectOf(other.Statusid)?.EffectID != effect)
                continue;
            ShowStack(other);
            return;
        }
        GameApp.Instance.EffectManager.StopEffectById(UserObjId, effect);
    }

    /// <summary>Some effects show how often a buff is stacked. The server sends this number in hundredths.</summary>
    public void ShowStack(StatusBuffItem buff)
    {
        if (EffectOf(buff.Statusid) is { EffectID: var effectId }
            && GameApp.Instance.EffectManager.GetEffectById(UserObjId, effectId) is { } effect)
            effect.EffectBaseChangeEffectWithParam((buff.Stack / 100).ToString(CultureInfo.InvariantCulture));
    }

    /// <param name="lastTime">The remaining milliseconds.</param>
    public void StartUIMsg(int buffTemplateId, int buffGuid, float lastTime, float stack) =>
        RaiseEvents(GameEvents.UIBuffPlayerAdd, GameEvents.UIBuffAdd, buffTemplateId, buffGuid, lastTime, stack);

    /// <param name="lastTime">The remaining milliseconds.</param>
    public void UpdateUIMsg(int buffTemplateId, int buffGuid, float lastTime, float stack) =>
        RaiseEvents(GameEvents.UIBuffPlayerUpdate, GameEvents.UIBuffUpdate, buffTemplateId, buffGuid, lastTime, stack);

    public void StopUIMsg(int buffTemplateId, int buffGuid) =>
        RaiseEvents(GameEvents.UIBuffPlayerRemove, GameEvents.UIBuffRemove, buffTemplateId, buffGuid, lastTime: 0, stack: 0);

    /// <summary>
    /// An EffectID of 0 counts as no effect, just like a missing row.
    /// </summary>
    static PallixResource.Resbuff_status? EffectOf(int buffTemplateId) =>
        DBManager.Getinstance().GetResbuff_status(buffTemplateId) is { EffectID: not 0 } buff ? buff : null;

    /// <summary>The player's own list shows all buffs. The lists of units only show buffs with a position in the table.</summary>
    void RaiseEvents(
        GameEvent<BuffUIData> playerEvent, GameEvent<BuffUIData> unitEvent, int buffTemplateId, int buffGuid, float lastTime,
        float stack)
    {
        if (DBManager.Getinstance().GetResbuff_status(buffTemplateId) is not { } config)
            return;
        // EndTime is a fixed point on the clock, so the remaining time can be read without further
        // events: 5000 ms at clock 20 gives 25.
        var buff = new BuffUIData
        {
            buffguid = buffGuid,
            UserObjId = UserObjId,
            buffTemplateID = buffTemplateId,
            Config = config,
            EndTime = lastTime / 1000 + (float)Clock.RealTime,
            buffStack = stack,
        };
        // A buff of the local player that also has a position raises both events.
        if (UserId == GameApp.Instance.GameData.Self.SelfUserId)
            playerEvent.Raise(buff);
        if (config.ContainsUIPosition())
            unitEvent.Raise(buff);
    }
}
