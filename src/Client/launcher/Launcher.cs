/*
 * Builds the launcher's scene in code: a root object with a tree of widgets, the view that drives
 * them and the component that runs the update. RegisterScene only hands Build to the scene loader
 * under the scene's name. Once the scene runs, GameUpdateView plays the intro and then enables
 * OrcavelSetup, which runs the update, awaits Prerequisite and loads the game's scene.
 */
using System.Numerics;
using Engine;
using Engine.Kit;
using Engine.Scenes;
using Engine.Text;

namespace Game;

/// <summary>The first scene. It updates the game and then starts it.</summary>
[NotReplaceable]
public static class Launcher
{
    public const string SceneName = "launcher";

    /// <summary>
    /// Something that the game can't start without, such as the servers on this computer. If it fails, the player sees the error
    /// and can try again.
    /// </summary>
    public static Func<Task>? Prerequisite { get; set; }

    public static void RegisterScene() => SceneLoader.Register(SceneName, Build);

    static void Build()
    {
        // Holds for the whole time in the launcher, until GameStart replaces it with a condition
        // that depends on the game's own state.
        GameLoop.Loading = static () => true;
        Fonts.Default = "Averia Serif GWF";
        var root = new SceneObject("Launcher");
        root.Add<Area>();
        var view = new GameUpdateView
        {
            background = Widget<Image>(root, "background", Vector2.Zero, Vector2.Zero),
            progress = Widget<ProgressBar>(root, "progress", new Vector2(0.5f, 1), new Vector2(720, 24), new Vector2(0, -60)),
            loadingText = Text(root, "loadingText", new Vector2(0.5f, 1), new Vector2(900, 30), new Vector2(0, -92)),
            progressText = Text(root, "progressText", new Vector2(0.5f, 1), new Vector2(200, 30), new Vector2(0, -22)),
            versionText = Text(root, "versionText", Vector2.Zero, new Vector2(300, 30), new Vector2(20, 14)),
            healthImage = Text(root, "healthImage", new Vector2(0.5f), new Vector2(900, 300), Vector2.Zero),
            Popup = Popup(root),
        };
        view.versionText.Align = HorizontalAlign.Left;
        root.Add(view);
        // Disabled, so that the update doesn't begin during the intro or the health notice.
        // GameUpdateView enables it afterwards. Each finds the other with Object.Get, so both must
        // be on the same object.
        root.Add(new OrcavelSetup { Enabled = false });
    }

    static UpdatePopup Popup(SceneObject root)
    {
        var panel = Widget<Panel>(root, "PopWindow", new Vector2(0.5f), new Vector2(640, 300));
        var info = Text(panel.Object, "Info", new Vector2(0.5f, 0), new Vector2(560, 180), new Vector2(0, 24));
        info.Style = new TextStyle { Size = 22, Color = KitColors.Ink };
        // Both buttons get the same place here, because UpdatePopup.Show positions them again for
        // one or two buttons.
        return new UpdatePopup(
            panel.Object, info,
            Widget<Button>(panel.Object, "ConfirmBtn", new Vector2(0.5f, 1), new Vector2(200, 52), new Vector2(0, -28)),
            Widget<Button>(panel.Object, "CancelBtn", new Vector2(0.5f, 1), new Vector2(200, 52), new Vector2(0, -28)));
    }

    static Label Text(SceneObject parent, string name, Vector2 anchor, Vector2 size, Vector2 position)
    {
        var text = Widget<Label>(parent, name, anchor, size, position);
        text.Style = new TextStyle
        {
            Size = 20, Color = KitColors.Paper, OutlineColor = KitColors.Ink, OutlineWidth = 2,
        };
        return text;
    }

    /// <param name="size">Zero fills the parent.</param>
    static T Widget<T>(SceneObject parent, string name, Vector2 anchor, Vector2 size, Vector2 position = default)
        where T : Component, new()
    {
        // With a zero size, Place isn't called, so anchor and position have no effect.
        var widget = new SceneObject(name, parent.Transform).Add<T>();
        if (size != Vector2.Zero)
            widget.Object.Get<Area>()!.Place(anchor, size, position);
        return widget;
    }
}
