using System.Globalization;
using System.Numerics;
using Engine;
using Tovrin;

namespace Game;

public sealed partial class UnitData
{
    const int AboveHead = 1;
    const int OnBody = 2;
    const int Hundred = 100;

    /// <summary>Shows what can be seen of a buff.</summary>
    public EffectBase? StartEffect(int buffTemplateId)
    {
        if (EffectOf(buffTemplateId) is not { } buff || GameApp.Instance.UnitManager.GetUnitByObjId(UserObjId) is not { } unit)
            return null;
        float height = buff.EffectPos switch
        {
            AboveHead => Height,
            OnBody => Height / 2,
            _ => 0,
        };
        return GameApp.Instance.EffectManager.CreateEffectById(unit, buff.EffectID, new Vector3(0, height, 0));
    }

    /// <summary>A buff has ended. Another one that looks the same is still seen.</summary>
    public void StopEffect(int buffTemplateId)
    {
        if (EffectOf(buffTemplateId) is not { EffectID: var effect })
            return;
        foreach (var other in Prop.mBuffDic.Values)
        {
            if (EffectOf(other.Statusid)?.EffectID != effect)
                continue;
            ShowStack(other);
            return;
        }
        GameApp.Instance.EffectManager.StopEffectById(UserObjId, effect);
    }

    /// <summary>Some effects look otherwise when a buff counts several times.</summary>
    public void ShowStack(StatusBuffItem buff)
    {
        if (EffectOf(buff.Statusid) is { EffectID: var number }
            && GameApp.Instance.EffectManager.GetEffectById(UserObjId, number) is { } effect)
            effect.EffectBaseChangeEffectWithParam((buff.Stack / Hundred).ToString(CultureInfo.InvariantCulture));
    }

    /// <param name="lastTime">Milliseconds that it will last.</param>
    public void StartUIMsg(int buffTemplateId, int buffGuid, float lastTime, float stack) =>
        Tell(GameEvents.UIBuffPlayerAdd, GameEvents.UIBuffAdd, buffTemplateId, buffGuid, lastTime, stack);

    /// <param name="lastTime">Milliseconds that it will last.</param>
    public void UpdateUIMsg(int buffTemplateId, int buffGuid, float lastTime, float stack) =>
        Tell(GameEvents.UIBuffPlayerUpdate, GameEvents.UIBuffUpdate, buffTemplateId, buffGuid, lastTime, stack);

    public void StopUIMsg(int buffTemplateId, int buffGuid) =>
        Tell(GameEvents.UIBuffPlayerRemove, GameEvents.UIBuffRemove, buffTemplateId, buffGuid, 0, 0);

    static PallixResource.Resbuff_status? EffectOf(int buffTemplateId) =>
        DBManager.Getinstance().GetResbuff_status(buffTemplateId) is { EffectID: not 0 } buff ? buff : null;

    /// <summary>The player's own bar shows everything, those over units only what has a place there.</summary>
    void Tell(
        GameEvent<BuffUIData> playerEvent, GameEvent<BuffUIData> unitEvent, int buffTemplateId, int buffGuid, float lastTime,
        float stack)
    {
        if (DBManager.Getinstance().GetResbuff_status(buffTemplateId) is not { } config)
            return;
        var buff = new BuffUIData
        {
            buffguid = buffGuid,
            UserObjId = UserObjId,
            buffTemplateID = buffTemplateId,
            Config = config,
            EndTime = lastTime / 1000 + (float)Clock.RealTime,
            buffStack = stack,
        };
        if (UserId == GameApp.Instance.GameData.Self.SelfUserId)
            playerEvent.Raise(buff);
        if (config.ContainsUIPosition())
            unitEvent.Raise(buff);
    }
}
