using System.Numerics;

namespace Game;

/// <summary>The behaviours of one unit, at most one of each class. They run in the order in which they were added.</summary>
[ForScripts]
public sealed class UnitComponent : ObjectPoolItem<UnitComponent>
{
    readonly Dictionary<Type, BaseComponent> byType = [];

    /// <summary>As of the latest change, so that components may add and remove others while they are called.</summary>
    BaseComponent[] components = [];

    public UnitBase? Parent { get; private set; }

    /// <summary>Where the behaviours move the unit's picture to, from the unit's own place.</summary>
    public Vector3 AdditionalPosition { get; private set; }

    public void Initial(UnitBase parent) => Parent = parent;

    public BaseComponent? GetComponent(Type type) => byType.GetValueOrDefault(type);

    public T? GetComponent<T>() where T : BaseComponent => (T?)byType.GetValueOrDefault(typeof(T));

    /// <summary>The one that is there already, or a new one.</summary>
    /// <param name="args">For an Initial of the class that takes them.</param>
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

    /// <summary>For a behaviour whose own place has changed.</summary>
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
