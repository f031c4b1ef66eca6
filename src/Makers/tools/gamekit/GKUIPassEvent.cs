using Engine.Kit;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

/// <summary>Lies above others without keeping the pointer from them: all that it points at hear of clicks here.</summary>
public sealed class GKUIPassEvent : Component
{
    static readonly string[] passed = [UIEvent.TouchBegin, UIEvent.TouchEnd, UIEvent.Click];

    protected override void OnWake()
    {
        var area = Object.GetOrAdd<Area>();
        foreach (string type in passed)
            area.On(type).Add(context => Pass(type, context.InputEvent));
    }

    /// <summary>What it lies in hears of it anyway.</summary>
    void Pass(string type, InputEvent input)
    {
        var known = new List<SceneObject>();
        for (var above = Transform; above != null; above = above.Parent)
            known.Add(above.Object);
        foreach (var other in World.Objects.Except(known).ToList())
        {
            if (other.ActiveInScene)
                other.Get<Area>()?.Pass(type, input);
        }
    }
}
