using System.Numerics;
using Engine;
using Engine.Kit;
using Engine.Scenes;
using Game;
using GKMap;
using Play.Scenes;

namespace Play.Tools;

/// <summary>
/// The base of authoring tools: a row of buttons and a status line. Unsaved changes are restored when the tool opens again.
/// </summary>
public abstract class MakerScene : ToolScene
{
    protected const int RowHeight = 48;

    /// <summary>The folder in which a tool saves its work when the author asks for it.</summary>
    protected const string UsualFolder = "";

    /// <summary>The language for the names in authoring classes.</summary>
    internal static string Language => Locale.Language == "zh" ? "Chinese" : "English";

    Label statusLabel = null!;
    int buttons;

    /// <summary>The button that asks whether to lose changes, and its normal caption.</summary>
    (Button? Button, string Caption) confirmation;

    /// <summary>Whether unsaved changes were restored. Their copy can then be deleted.</summary>
    bool restored;

    protected Transform Board { get; private set; } = null!;

    protected string StatusLine { get => statusLabel.Text; set => statusLabel.Text = value; }

    protected sealed override void Furnish()
    {
        base.Furnish();
        EditorState.IsEditor = true;
        Board = new SceneObject("Tools").Add<Area>().Transform;
        var statusLine = new SceneObject("Line", Board);
        statusLine.Add<Area>().Place(new Vector2(0.5f, 1), new Vector2(900, 40), new Vector2(0, -20));
        statusLine.Add<Panel>();
        statusLabel = statusLine.Add<Label>();
        AddLog();
        Begin();
        restored = Directory.Exists(Path.Combine(FileHelper.RootPath, Unsaved)) && LoadFrom(Unsaved);
    }

    public sealed override void Close()
    {
        if (IsUnsaved)
            SaveTo(Unsaved);
        else if (restored)
            Directory.Delete(Path.Combine(FileHelper.RootPath, Unsaved), recursive: true);
        base.Close();
    }

    string Unsaved => $"Unsaved/{Name}/";

    protected abstract void Begin();

    /// <summary>Whether there are changes that would be lost.</summary>
    protected virtual bool IsUnsaved => false;

    /// <summary>Saves the changes.</summary>
    /// <param name="folder">A folder that ends with "/", or <see cref="UsualFolder"/>.</param>
    protected virtual bool SaveTo(string folder) => true;

    /// <summary>Loads what was saved.</summary>
    /// <returns>False if nothing was loaded.</returns>
    /// <inheritdoc cref="SaveTo"/>
    protected virtual bool LoadFrom(string folder) => false;

    /// <summary>Adds a button that replaces the current work. If there are unsaved changes, it asks first.</summary>
    protected Button AddConfirmedButton(string caption, Action clicked)
    {
        Button button = null!;
        return button = AddButton(caption, () =>
        {
            if (confirmation.Button == null && IsUnsaved)
            {
                confirmation = (button, button.Caption);
                button.Caption = "Lose changes?";
                return;
            }
            ResetConfirmation();
            clicked();
        });
    }

    /// <summary>Ends the question whether to lose changes: its button gets its normal caption again.</summary>
    protected void ResetConfirmation()
    {
        confirmation.Button?.Caption = confirmation.Caption;
        confirmation = default;
    }

    protected Button AddButton(string caption, Action clicked)
    {
        const int Width = 140;
        const int Gap = 16;
        Button button = null!;
        button = NewButton(Board, caption, () =>
        {
            if (confirmation.Button != button)
                ResetConfirmation();
            clicked();
        });
        button.Object.Get<Area>()!.Place(Vector2.Zero, new Vector2(Width, RowHeight), new Vector2(Gap + buttons++ * (Width + Gap), Gap));
        return button;
    }

    /// <summary>Adds a button for the log, the only place with details about files that can't be read or written.</summary>
    void AddLog()
    {
        var log = new SceneObject("Reporter", Board);
        log.Add<Area>().Place(new Vector2(0.5f, 1), new Vector2(1248, 220), new Vector2(0, -76));
        var button = NewButton(Board, "Log", () =>
        {
            if (log.Get<LogView>() == null)
                BugReporterManager.Instance.ShowLogViewer();
            else
                log.Active = !log.Active;
        });
        button.Object.Get<Area>()!.Place(Vector2.One, new Vector2(100, 40), new Vector2(-16, -20));
    }

    internal static Button NewButton(Transform parent, string caption, Action clicked)
    {
        var button = new SceneObject(caption, parent).Add<Button>();
        button.Caption = caption;
        button.Clicked += clicked;
        return button;
    }
}
