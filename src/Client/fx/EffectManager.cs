using System.Numerics;
using Engine;
using Engine.Scenes;
using PallixResource;

namespace Game;

/// <summary>Makes the effects that are to be seen in the world, and moves them until they end.</summary>
[ForScripts]
public sealed partial class EffectManager
{
    readonly List<EffectBase> runningEffects = [];

    /// <summary>Effects that move with a figure by themselves, and end with it.</summary>
    readonly Dictionary<UnitBase, List<EffectWithJAnimRender>> unitEffects = [];

    readonly List<(SceneObject Object, int LastFrame)> fading = [];
    SceneObject? rootObj;

    static EffectManager() => Layers.SetName(EffectAllScreen.Layer, "PostProcessing");

    public IReadOnlyList<EffectBase> EffectLst => runningEffects;

    /// <summary>Has all effects below it. Survives the loading of scenes.</summary>
    public SceneObject RootObj
    {
        get
        {
            if (rootObj is not { Alive: true })
            {
                rootObj = new SceneObject("__EffectManager") { Persistent = true };
                EffectAllScreen.AddCamera(rootObj);
            }
            return rootObj;
        }
    }

    public void Update()
    {
        // An effect that ends may make another one, which is moved too.
        for (int i = 0; i < runningEffects.Count; i++)
        {
            var effect = runningEffects[i];
            Move(effect);
            if (!effect.poolDestroyed)
                continue;
            runningEffects.RemoveAt(i--);
            Forget(effect);
        }
        EndFading();
    }

    /// <summary>Makes one that stays where it is put. <see cref="EffectBase.Start"/> shows it.</summary>
    public T CreateEffect<T>(Rescli_effect row) where T : EffectBase, new() => Create<T>(row.ResID, row, null);

    /// <summary>Makes one for a unit. <see cref="EffectBase.Start"/> shows it.</summary>
    public T CreateEffect<T>(UnitBase? owner, Rescli_effect row) where T : EffectBase, new() => Create<T>(row.ResID, row, owner);

    /// <summary>Makes one for a unit. <see cref="EffectBase.Start"/> shows it.</summary>
    /// <param name="template">Its name among the templates of effects.</param>
    public T CreateEffect<T>(UnitBase? owner, string template) where T : EffectBase, new() => Create<T>(template, null, owner);

    /// <summary>Shows one at a place for as long as its row says.</summary>
    public void ShowAt(Rescli_effect row, Vector3 place)
    {
        var effect = CreateEffect<EffectWithoutOwner>(row);
        effect.Position = place;
        effect.SetLifeTime(row.LifeTime).Start();
    }

    /// <summary>Hangs one on a symbol of a unit's figure, until the unit is gone.</summary>
    public void AttachEffect(UnitBase unit, string template, string symbol, Vector3 offset)
    {
        if (!unitEffects.TryGetValue(unit, out var effects))
            unitEffects[unit] = effects = [];
        var effect = new EffectWithJAnimRender();
        effect.Initial(template, null, unit);
        effects.Add(effect);
        effect.CreateJAnimEffect(symbol, offset);
    }

    /// <summary>Ends all effects that hang on a unit's figure.</summary>
    public void RemoveUnitEffect(UnitBase unit)
    {
        if (unitEffects.Remove(unit, out var effects))
            effects.ForEach(static effect => effect.Destroy());
    }

    /// <summary>Keeps an object in the scene for some frames before it goes back to its pool.</summary>
    public void DelayDestoryGameObj(SceneObject gameObject, int frames) => fading.Add((gameObject, Clock.Frame + frames));

    /// <summary>Ends all of them at once.</summary>
    public void Destroy()
    {
        foreach (var effect in runningEffects)
            effect.DelayRemoveEffectObj();
        runningEffects.Clear();
        skillEffects.Clear();
        ending.Clear();
        foreach (var unit in unitEffects.Keys)
            RemoveUnitEffect(unit);
        foreach (var (gameObject, _) in fading)
            GameApp.Instance.PrefabManager.Push(gameObject);
        fading.Clear();
        rootObj?.DestroyNow();
    }

    T Create<T>(string template, Rescli_effect? row, UnitBase? owner) where T : EffectBase, new()
    {
        var effect = new T();
        effect.Initial(template, row, owner);
        runningEffects.Add(effect);
        return effect;
    }

    /// <summary>One that fails ends, and the others go on.</summary>
    static void Move(EffectBase effect)
    {
        try
        {
            if (!effect.poolDestroyed)
                effect.Update();
        }
        catch (Exception e)
        {
            Log.Error($"The effect {effect.currentResPath}", e);
            effect.DelayRemoveEffectObj();
        }
    }

    void EndFading()
    {
        for (int i = ending.Count - 1; i >= 0; i--)
        {
            var (owner, id, lastFrame) = ending[i];
            if (Clock.Frame <= lastFrame)
                continue;
            ending.RemoveAt(i);
            StopEffectById(owner, id);
        }
        for (int i = fading.Count - 1; i >= 0; i--)
        {
            if (Clock.Frame < fading[i].LastFrame)
                continue;
            GameApp.Instance.PrefabManager.Push(fading[i].Object);
            fading.RemoveAt(i);
        }
    }
}
