using Engine.Scenes;
using Engine.Ui;

namespace Engine.Kit;

/// <summary>
/// The base of everything visible in an <see cref="Area"/>. Widgets fill the area, and are hidden with their object.
/// </summary>
public abstract class Widget<T> : Component where T : GObject, new()
{
    public float Alpha { get => View.Alpha; set => View.Alpha = value; }

    protected T View { get; } = new();

    protected override void OnWake() => Object.GetOrAdd<Area>().Show(View);

    protected override void OnEnabled() => View.Visible = true;

    protected override void OnDisabled() => View.Visible = false;

    protected override void OnDestroy() => View.Dispose();
}
