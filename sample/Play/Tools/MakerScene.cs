using System.Numerics;
using Engine;
using Engine.Kit;
using Engine.Scenes;
using Game;
using GKMap;
using Play.Scenes;

namespace Play.Tools;

/// <summary>
/// Something with which makers work: a row of buttons, and a line that tells what is going on. What they haven't saved when they
/// close it is there again when they come back.
/// </summary>
public abstract class MakerScene : ToolScene
{
    protected const int RowHeight = 48;

    /// <summary>In which makers' classes speak to whoever sits here.</summary>
    internal static string Language => Locale.Language == "zh" ? "Chinese" : "English";

    Label line = null!;
    int buttons;

    protected Transform Board { get; private set; } = null!;

    protected string Line { get => line.Text; set => line.Text = value; }

    protected sealed override void Furnish()
    {
        base.Furnish();
        EditorState.IsEditor = true;
        Board = new SceneObject("Tools").Add<Area>().Transform;
        var place = new SceneObject("Line", Board);
        place.Add<Area>().Place(new Vector2(0.5f, 1), new Vector2(900, 40), new Vector2(0, -20));
        place.Add<Panel>();
        line = place.Add<Label>();
        Begin();
        if (Directory.Exists(Path.Combine(FileHelper.RootPath, Unsaved)))
            Take(Unsaved);
    }

    public sealed override void Close()
    {
        string folder = Path.Combine(FileHelper.RootPath, Unsaved);
        if (Directory.Exists(folder))
            Directory.Delete(folder, recursive: true);
        if (IsUnsaved)
            Keep(Unsaved);
        base.Close();
    }

    string Unsaved => $"Unsaved/{Name}/";

    protected abstract void Begin();

    /// <summary>Whether makers have done something that is in no file yet.</summary>
    protected virtual bool IsUnsaved => false;

    /// <summary>Writes what they have made.</summary>
    /// <param name="folder">Of the makers, with a "/" at its end; empty for the usual one.</param>
    protected virtual bool Keep(string folder) => true;

    /// <summary>Puts what was written in place of what is there.</summary>
    /// <inheritdoc cref="Keep"/>
    protected virtual void Take(string folder) { }

    /// <summary>A button that puts something else in place of what they have made. If that isn't saved, it asks first.</summary>
    protected Button AddReplacing(string caption, Action clicked)
    {
        const string Question = "Lose changes?";
        Button button = null!;
        return button = AddButton(caption, () =>
        {
            if (button.Caption != Question)
            {
                caption = button.Caption;
                if (IsUnsaved)
                {
                    button.Caption = Question;
                    return;
                }
            }
            button.Caption = caption;
            clicked();
        });
    }

    protected Button AddButton(string caption, Action clicked)
    {
        const int Width = 140;
        const int Gap = 16;
        var button = NewButton(Board, caption, clicked);
        button.Object.Get<Area>()!.Place(Vector2.Zero, new Vector2(Width, RowHeight), new Vector2(Gap + buttons++ * (Width + Gap), Gap));
        return button;
    }

    internal static Button NewButton(Transform parent, string caption, Action clicked)
    {
        var button = new SceneObject(caption, parent).Add<Button>();
        button.Caption = caption;
        button.Clicked += clicked;
        return button;
    }
}
