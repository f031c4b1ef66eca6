using System.Reflection;

namespace Engine.Scenes;

/// <summary>Components that are called each frame, in the order in which they joined.</summary>
sealed class FrameList
{
    readonly List<Component> components = [];

    public void Add(Component component) => components.Add(component);

    /// <summary>Calls each; those for which the answer is false leave the list.</summary>
    public void Walk(Func<Component, bool> call)
    {
        // Those who join meanwhile have their turn in the next frame.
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

/// <summary>Which of the frame's calls a kind of component answers, so that all others cost nothing.</summary>
readonly record struct FrameCalls(bool Frame, bool LateFrame)
{
    static readonly Dictionary<Type, FrameCalls> known = [];

    public static FrameCalls Of(Type type)
    {
        if (!known.TryGetValue(type, out var calls))
            known[type] = calls = new FrameCalls(Answers(type, "OnFrame"), Answers(type, "OnLateFrame"));
        return calls;
    }

    static bool Answers(Type type, string name) =>
        type.GetMethod(name, BindingFlags.Instance | BindingFlags.NonPublic)!.DeclaringType != typeof(Component);
}
