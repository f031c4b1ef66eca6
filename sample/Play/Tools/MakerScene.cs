using System.Globalization;
using System.Numerics;
using Engine.Kit;
using Engine.Scenes;
using Game;
using Play.Scenes;

namespace Play.Tools;

/// <summary>Something with which makers work: a row of buttons, and a line that tells what is going on.</summary>
public abstract class MakerScene : ToolScene
{
    protected const int RowHeight = 48;

    /// <summary>In which makers' classes speak to whoever sits here.</summary>
    internal static readonly string Language = CultureInfo.CurrentUICulture.TwoLetterISOLanguageName == "zh" ? "Chinese" : "English";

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
    }

    protected abstract void Begin();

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
