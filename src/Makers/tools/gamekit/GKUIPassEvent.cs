/*
 * Forwards presses, releases and clicks from its own object to the Area of other active objects in
 * the world, leaving out itself and its ancestors.
 */
using Engine.Kit;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

/// <summary>Passes clicks on an object to everything behind it.</summary>
public sealed class GKUIPassEvent : Component
{
    static readonly string[] passed = [UIEvent.TouchBegin, UIEvent.TouchEnd, UIEvent.Click];

    protected override void OnWake()
    {
        var area = Object.GetOrAdd<Area>();
        foreach (string type in passed)
            area.On(type).Add(context => Pass(type, context.InputEvent));
    }

    /// <summary>Skips the object's parents, which receive the events anyway.</summary>
    void Pass(string type, InputEvent input)
    {
        var skipped = new List<SceneObject>();
        for (var ancestor = Transform; ancestor != null; ancestor = ancestor.Parent)
            skipped.Add(ancestor.Object);
        // The list is a snapshot, so handlers that create or destroy objects can't disturb the
        // loop. Activity is checked just before each forward, because an earlier handler may have
        // deactivated the object.
        foreach (var other in World.Objects.Except(skipped).ToList())
        {
            if (other.ActiveInScene)
                other.Get<Area>()?.Forward(type, input);
        }
    }
}
