using System.Numerics;
using Engine;
using Engine.Scenes;

namespace Game;

/// <summary>The effects that hang on units.</summary>
[ForScripts]
public class EffectManager : IEffectManager
{
    readonly Dictionary<UnitBase, List<EffectWithJAnimRender>> mUnitEffectDic = [];
    readonly List<(SceneObject Object, int LastFrame)> fading = [];

    public void Update()
    {
        for (int i = fading.Count - 1; i >= 0; i--)
        {
            if (Clock.Frame < fading[i].LastFrame)
                continue;
            GameApp.Instance.PrefabManager.Push(fading[i].Object);
            fading.RemoveAt(i);
        }
    }

    public void DelayDestoryGameObj(SceneObject gameObject, int frames) => fading.Add((gameObject, Clock.Frame + frames));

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
        foreach (var (gameObject, _) in fading)
            GameApp.Instance.PrefabManager.Push(gameObject);
        fading.Clear();
    }
}
