/*
 * Keeps track of the effect shown for each pair of unit id and table row id, so that callers can
 * move, scale or stop it without holding a reference. Both creating methods go through Show, which
 * starts the effect, ends its predecessor and registers it. Stopping removes the entry before
 * destroying the effect. Effects that end by themselves are dropped by Forget, which Update calls
 * after removing them from the running list. Delayed stops wait in scheduledEnds until Update
 * finds their frame has passed.
 */
using System.Numerics;
using Engine;
using PallixResource;

namespace Game;

/// <summary>Effects that callers find by their unit and table row.</summary>
public sealed partial class EffectManager
{
    readonly Dictionary<(uint Owner, int Id), EffectBase> skillEffects = [];
    /// <summary>
    /// LastFrame is the last frame in which the effect is still left running.
    /// </summary>
    readonly List<(uint Owner, int Id, int LastFrame)> scheduledEnds = [];

    /// <summary>Shows an effect on a unit. It replaces the same effect that is already there.</summary>
    public EffectBase? CreateEffectById(UnitBase unit, int effectId, Vector3 offset)
    {
        if (DBManager.Getinstance().GetRescli_effect(effectId) is not { } row)
            return null;
        var effect = CreateEffect<EffectWithOwner>(unit, row).SetOffset(offset);
        return Show(effect, unit, row);
    }

    /// <summary>Attaches an effect to a unit, at the symbol that the tables define.</summary>
    public EffectWithJAnimRender? CreateJAnimEffect(UnitBase unit, int effectId)
    {
        var tables = DBManager.Getinstance();
        // Both lookups come before the creation, so a missing row or symbol returns null and
        // leaves an effect already shown untouched.
        if (tables.GetRescli_effect(effectId) is not { } row
            || tables.GetRessymbolsList().GetRessymbolsByPrefab(unit.Data!.Prefab, row.ResID) is not { } symbol)
            return null;
        var effect = CreateEffect<EffectWithJAnimRender>(unit, row);
        effect.Position = unit.Skin!.Position;
        Show(effect, unit, row);
        effect.CreateJAnimEffect(symbol.OwnerSymbols, symbol.OffsetPos);
        return effect;
    }

    public EffectBase? GetEffectById(uint owner, int effectId) => skillEffects.GetValueOrDefault((owner, effectId));

    public void SetPosAndScale(uint owner, int effectId, Vector3 position, Vector3 scale)
    {
        if (GetEffectById(owner, effectId) is not { } effect)
            return;
        effect.Position = position;
        effect.SetScale(scale);
    }

    public void SetScale(uint owner, int effectId, Vector3 scale) => GetEffectById(owner, effectId)?.SetScale(scale);

    public void StopEffectById(uint owner, int effectId)
    {
        if (skillEffects.Remove((owner, effectId), out var effect))
            effect.Destroy();
    }

    public void StopAllEffectById(uint owner)
    {
        foreach (var (key, effect) in skillEffects)
        {
            if (key.Owner != owner)
                continue;
            // Dictionary permits Remove during enumeration, but adding an entry inside this loop
            // would make it throw.
            skillEffects.Remove(key);
            effect.Destroy();
        }
    }

    /// <summary>
    /// Called in frame 100 with 3 frames, this stores 103, and the effect stops in the first update
    /// after that frame. If the effect is scheduled twice, the earlier end takes effect.
    /// </summary>
    public void StopEffectByIdDelayFrame(uint owner, int effectId, int frames) =>
        scheduledEnds.Add((owner, effectId, Clock.Frame + frames));

    // Scripts may also pass the unit itself.

    public EffectBase? GetEffectById(UnitBase unit, int effectId) => GetEffectById(unit.Data!.UserObjId, effectId);

    public void SetPosAndScale(UnitBase unit, int effectId, Vector3 position, Vector3 scale) =>
        SetPosAndScale(unit.Data!.UserObjId, effectId, position, scale);

    public void SetScale(UnitBase unit, int effectId, Vector3 scale) => SetScale(unit.Data!.UserObjId, effectId, scale);

    public void StopEffectById(UnitBase unit, int effectId) => StopEffectById(unit.Data!.UserObjId, effectId);

    public void StopAllEffectById(UnitBase unit) => StopAllEffectById(unit.Data!.UserObjId);

    public void StopEffectByIdDelayFrame(UnitBase unit, int effectId, int frames) =>
        StopEffectByIdDelayFrame(unit.Data!.UserObjId, effectId, frames);

    T Show<T>(T effect, UnitBase unit, Rescli_effect row) where T : EffectBase
    {
        var unitAndRow = (unit.Data!.UserObjId, row.ID);
        effect.SetLifeTime(row.LifeTime).Start();
        // This must precede the assignment to skillEffects, or it would find and destroy the new
        // effect instead of the previous one.
        StopEffectById(unit, row.ID);

        // A scheduled end was meant for the previous effect.
        scheduledEnds.RemoveAll(waiting => (waiting.Owner, waiting.Id) == unitAndRow);
        skillEffects[unitAndRow] = effect;
        effect.Key = unitAndRow;
        return effect;
    }

    void Forget(EffectBase ended)
    {
        // The effect has already ended, so it only needs to leave the list of lightning. For other
        // types the cast gives null, which is ignored.
        RemoveChainLighting(ended as EffectChainLighting, destroy: false);
        // A replaced effect keeps its key and is forgotten only in a later update. If row 7 is
        // shown twice on unit 5, the first effect's end must not remove the entry that now belongs
        // to the second.
        if (ended.Key is { } unitAndRow && skillEffects.GetValueOrDefault(unitAndRow) == ended)
            skillEffects.Remove(unitAndRow);
    }
}
