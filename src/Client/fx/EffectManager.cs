using System.Numerics;

namespace Game;

/// <summary>The effects that hang on units.</summary>
[ForScripts]
public class EffectManager : IEffectManager
{
    readonly Dictionary<UnitBase, List<EffectWithJAnimRender>> mUnitEffectDic = [];

    public void Update() { }

    public void AttachEffect(UnitBase unit, string name, string symbol, Vector3 offset)
    {
        if (!mUnitEffectDic.TryGetValue(unit, out var effects))
            mUnitEffectDic[unit] = effects = [];
        var effect = new EffectWithJAnimRender(unit, name);
        effects.Add(effect);
        effect.CreateJAnimEffect(symbol, offset);
    }

    public void RemoveUnitEffect(UnitBase unit)
    {
        if (mUnitEffectDic.Remove(unit, out var effects))
            effects.ForEach(static effect => effect.Destroy());
    }

    public void Destroy()
    {
        foreach (var unit in mUnitEffectDic.Keys)
            RemoveUnitEffect(unit);
    }
}
