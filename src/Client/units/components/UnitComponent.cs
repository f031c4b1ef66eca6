using System.Numerics;

namespace Game;

/// <summary>The components of a unit: at most one of each class, updated in the order in which they were added.</summary>
[ForScripts]
public sealed class UnitComponent : ObjectPoolItem<UnitComponent>
{
    readonly Dictionary<Type, BaseComponent> byType = [];

    /// <summary>A copy of the dictionary's values, so that components can be added and removed during a loop.</summary>
    BaseComponent[] components = [];

    public UnitBase? Parent { get; private set; }

    /// <summary>How far the components move the unit's figure away from the unit's own position.</summary>
    public Vector3 AdditionalPosition { get; private set; }

    public void Initial(UnitBase parent) => Parent = parent;

    public BaseComponent? GetComponent(Type type) => byType.GetValueOrDefault(type);

    public T? GetComponent<T>() where T : BaseComponent => (T?)byType.GetValueOrDefault(typeof(T));

    /// <summary>Returns the existing component, if there is one.</summary>
    /// <param name="args">Passed to the overload of the class's Initial method that accepts them.</param>
    public T AddComponent<T>(params object?[] args) where T : BaseComponent, new()
    {
        if (GetComponent<T>() is { } present)
            return present;
        var added = ObjectPool<T>.New();
        added.Parent = this;
        if (args.Length == 0)
            added.Initial();
        else
            GUtility.CallFunc(added, nameof(BaseComponent.Initial), args);
        byType[typeof(T)] = added;
        Changed();
        return added;
    }

    public T GetOrAddComponent<T>() where T : BaseComponent, new() => GetComponent<T>() ?? AddComponent<T>();

    public void RemoveComponent<T>() where T : BaseComponent, new()
    {
        if (GetComponent<T>() is not { } removed)
            return;
        ObjectPool<T>.Delete(removed);
        byType.Remove(typeof(T));
        Changed();
        removed.Destroy();
    }

    public void Update()
    {
        foreach (var component in components)
        {
            if (component.Enable && component.Parent == this)
                component.Update();
        }
    }

    public void DoData()
    {
        foreach (var component in components)
        {
            if (component.Parent == this)
                component.DoData();
        }
    }

    public void CollectTag(TagKeyProp tag)
    {
        foreach (var component in components)
            component.CollectTag(tag);
    }

    /// <summary>Call this when <see cref="BaseComponent.LocalPosition"/> has changed.</summary>
    public void UpdateAdditionPosition()
    {
        var sum = Vector3.Zero;
        foreach (var component in components)
        {
            if (component.Enable)
                sum += component.LocalPosition;
        }
        AdditionalPosition = sum;
        Parent?.Skin?.UpdatePosition();
    }

    public void Destroy()
    {
        foreach (var component in components)
        {
            component.Destroy();
            ObjectPool.Push(component);
        }
        byType.Clear();
        components = [];
        AdditionalPosition = Vector3.Zero;
    }

    public override void poolRecycle()
    {
        base.poolRecycle();
        Parent = null;
        Destroy();
    }

    void Changed()
    {
        components = [.. byType.Values];
        UpdateAdditionPosition();
    }
}
