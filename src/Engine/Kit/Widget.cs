using Engine.Scenes;
using Engine.Ui;

namespace Engine.Kit;

/// <summary>Base of what can be seen in an object's <see cref="Area"/>, and fills it. Hide it with its object.</summary>
public abstract class Widget<T> : Component where T : GObject, new()
{
    public float Alpha { get => View.Alpha; set => View.Alpha = value; }

    protected T View { get; } = new();

    protected override void OnWake() => Object.GetOrAdd<Area>().Show(View);

    protected override void OnEnabled() => View.Visible = true;

    protected override void OnDisabled() => View.Visible = false;

    protected override void OnDestroy() => View.Dispose();
}
