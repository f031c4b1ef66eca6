using System.Numerics;
using Engine;
using Engine.Kit;
using Engine.Scenes;

namespace Game;

/// <summary>
/// The base of panels in tools. Controls are added in rows, from the upper left corner. Tests find them by name.
/// </summary>
public abstract class UIBase : Component
{
    const float RowHeight = 42;
    const float Gap = 8;

    /// <summary>Panels with a higher priority are above the others.</summary>
    public int priority;

    Vector2 next = new(Gap);

    public virtual void OnOpen() { }

    public virtual void OnClose() { }

    public void DoClose() => UIController.instance.ClosePanel(this);

    /// <summary>Searches all descendants, ignoring case.</summary>
    public SceneObject? TryFindChild(string name) => GK.FindChild(Object, name, ignoreCase: true, recursive: true);

    /// <inheritdoc cref="TryFindChild"/>
    /// <returns>Null if there is no such object. A warning is logged.</returns>
    public SceneObject? FindChild(string name)
    {
        var found = TryFindChild(name);
        if (found == null)
            Log.Warning($"Panel cannot find child: Panel={Object.Name} child={name}");
        return found;
    }

    protected T AddControl<T>(string name, float width, float height = RowHeight) where T : Component, new()
    {
        var child = new SceneObject(name, Transform);
        child.Add<Area>().Place(Vector2.Zero, new Vector2(width, height), next);
        next.X += width + Gap;
        return child.Add<T>();
    }

    protected Button AddButton(string caption, Action clicked, float width = 200)
    {
        var button = AddControl<Button>(caption, width);
        button.Caption = caption;
        button.Clicked += clicked;
        return button;
    }

    protected Field AddField(string name, string prompt, float width = 260)
    {
        var field = AddControl<Field>(name, width);
        field.Prompt = prompt;
        return field;
    }

    protected Choice AddChoice(string name, IReadOnlyList<string> items, float width = 160)
    {
        var choice = AddControl<Choice>(name, width);
        choice.Items = items;
        return choice;
    }

    /// <param name="height">The height of the finished row.</param>
    protected void NextRow(float height = RowHeight) => next = new Vector2(Gap, next.Y + height + Gap);
}
