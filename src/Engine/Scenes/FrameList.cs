using System.Reflection;

namespace Engine.Scenes;

/// <summary>Components that are called in each frame, in the order in which they were added.</summary>
sealed class FrameList
{
    readonly List<Component> components = [];

    public void Add(Component component) => components.Add(component);

    /// <summary>Calls each component, and removes those for which the result is false.</summary>
    public void ForEach(Func<Component, bool> call)
    {
        // Components that are added during the loop are called from the next frame on.
        int count = components.Count;
        int kept = 0;
        for (int i = 0; i < count; i++)
        {
            var component = components[i];
            if (call(component))
                components[kept++] = component;
        }
        components.RemoveRange(kept, count - kept);
    }
}

/// <summary>Whether a component overrides OnFrame and OnLateFrame. In each frame, only overridden methods are called.</summary>
readonly record struct FrameCalls(bool Frame, bool LateFrame)
{
    static readonly Dictionary<Type, FrameCalls> cache = [];

    public static FrameCalls Of(Type type)
    {
        if (!cache.TryGetValue(type, out var calls))
            cache[type] = calls = new FrameCalls(Overrides(type, "OnFrame"), Overrides(type, "OnLateFrame"));
        return calls;
    }

    static bool Overrides(Type type, string name) =>
        type.GetMethod(name, BindingFlags.Instance | BindingFlags.NonPublic)!.DeclaringType != typeof(Component);
}
