using System.Numerics;
using Engine;
using Engine.Scenes;
using PallixResource;

namespace Game;

/// <summary>Creates and updates all effects.</summary>
[ForScripts]
public sealed partial class EffectManager
{
    readonly List<EffectBase> runningEffects = [];

    /// <summary>Effects that are attached to units, and end with them.</summary>
    readonly Dictionary<UnitBase, List<EffectWithJAnimRender>> unitEffects = [];

    readonly List<(SceneObject Object, int LastFrame)> objectsToReturn = [];
    SceneObject? rootObj;

    static EffectManager() => Layers.SetName(EffectAllScreen.Layer, "PostProcessing");

    public IReadOnlyList<EffectBase> EffectLst => runningEffects;

    /// <summary>The parent of all effects. Survives scene loads.</summary>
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
        // An effect that ends may add another one.
        for (int i = 0; i < runningEffects.Count; i++)
        {
            var effect = runningEffects[i];
            UpdateEffect(effect);
            if (!effect.poolDestroyed)
                continue;
            runningEffects.RemoveAt(i--);
            Forget(effect);
        }
        EndScheduled();
    }

    /// <summary>Creates an effect without an owner. <see cref="EffectBase.Start"/> shows it.</summary>
    public T CreateEffect<T>(Rescli_effect row) where T : EffectBase, new() => Create<T>(row.ResID, row, null);

    /// <summary>Creates an effect for a unit. <see cref="EffectBase.Start"/> shows it.</summary>
    public T CreateEffect<T>(UnitBase? owner, Rescli_effect row) where T : EffectBase, new() => Create<T>(row.ResID, row, owner);

    /// <summary>Creates an effect for a unit. <see cref="EffectBase.Start"/> shows it.</summary>
    /// <param name="template">The name of the template.</param>
    public T CreateEffect<T>(UnitBase? owner, string template) where T : EffectBase, new()
    {
        var effect = Create<T>(template, null, owner);
        if (effect is EffectWithJAnimRender attached)
            AddUnitListDic(owner, attached);
        return effect;
    }

    /// <summary>Shows an effect at a position for the time that its table row defines.</summary>
    public void ShowAt(Rescli_effect row, Vector3 position)
    {
        var effect = CreateEffect<EffectWithoutOwner>(row);
        effect.Position = position;
        effect.SetLifeTime(row.LifeTime).Start();
    }

    /// <summary>Attaches an effect to a symbol of a unit, until the unit is gone.</summary>
    public void AttachEffect(UnitBase unit, string template, string symbol, Vector3 offset)
    {
        var effect = new EffectWithJAnimRender();
        effect.Initial(template, null, unit);
        AddUnitListDic(unit, effect);
        effect.CreateJAnimEffect(symbol, offset);
    }

    /// <summary>Lets the effect end when the unit is gone.</summary>
    public void AddUnitListDic(UnitBase? owner, EffectWithJAnimRender effect)
    {
        if (owner == null)
            return;
        if (!unitEffects.TryGetValue(owner, out var effects))
            unitEffects[owner] = effects = [];
        effects.RemoveAll(static ended => ended.poolDestroyed);
        effects.Add(effect);
    }

    /// <summary>Ends all effects that are attached to a unit.</summary>
    public void RemoveUnitEffect(UnitBase unit)
    {
        if (unitEffects.Remove(unit, out var effects))
            effects.ForEach(static effect => effect.Destroy());
    }

    /// <summary>Returns an object to its pool after some frames.</summary>
    public void DelayDestoryGameObj(SceneObject? gameObject, int frames)
    {
        if (gameObject == null)
            return;
        gameObject.Transform.SetParent(RootObj.Transform);
        objectsToReturn.Add((gameObject, Clock.Frame + frames));
    }

    public void Destroy()
    {
        foreach (var effect in runningEffects)
            effect.DelayRemoveEffectObj();
        runningEffects.Clear();
        lightnings.Clear();
        skillEffects.Clear();
        scheduledEnds.Clear();
        foreach (var unit in unitEffects.Keys)
            RemoveUnitEffect(unit);
        foreach (var (gameObject, _) in objectsToReturn)
            GameApp.Instance.PrefabManager.Push(gameObject);
        objectsToReturn.Clear();
        rootObj?.DestroyNow();
    }

    T Create<T>(string template, Rescli_effect? row, UnitBase? owner) where T : EffectBase, new()
    {
        var effect = new T();
        effect.Initial(template, row, owner);
        runningEffects.Add(effect);
        return effect;
    }

    /// <summary>Updates an effect. If an exception occurs, only this effect ends.</summary>
    static void UpdateEffect(EffectBase effect)
    {
        try
        {
            if (!effect.poolDestroyed)
                effect.Update();
        }
        catch (Exception e)
        {
            Log.Error($"The effect {effect.currentResPath} has failed", e);
            effect.DelayRemoveEffectObj();
        }
    }

    void EndScheduled()
    {
        for (int i = scheduledEnds.Count - 1; i >= 0; i--)
        {
            var (owner, id, lastFrame) = scheduledEnds[i];
            if (Clock.Frame <= lastFrame)
                continue;
            scheduledEnds.RemoveAt(i);
            StopEffectById(owner, id);
        }
        for (int i = objectsToReturn.Count - 1; i >= 0; i--)
        {
            if (Clock.Frame < objectsToReturn[i].LastFrame)
                continue;
            GameApp.Instance.PrefabManager.Push(objectsToReturn[i].Object);
            objectsToReturn.RemoveAt(i);
        }
    }
}
