/*
 * Builds a board of 1000 by 600 with sample widgets on it. Build creates them through the private
 * Add, which makes a child object and places it, and then sets their contents. The objects belong
 * to the engine's scene, so there is no Draw here, and closing the scene clears them with the
 * world.
 */
using System.Numerics;
using Engine.Graphics;
using Engine.Kit;
using Engine.Scenes;
using Engine.Text;
using Engine.Ui;

namespace Scenes;

/// <summary>All widgets of Engine.Kit, on a panel that stays in the middle of the window.</summary>
public sealed class Widgets : TestScene
{
    protected override void Build()
    {
        var board = new SceneObject("Board");
        // The panel must come first: the next line expects the object to have an Area, and nothing
        // else here adds one.
        board.Add<Panel>();
        board.Get<Area>()!.Place(new Vector2(0.5f), new Vector2(1000, 600));

        var title = Add<Label>(board, new Vector2(0.5f, 0), new Vector2(900, 60), new Vector2(0, 20));
        title.Text = "A small board with everything on it";
        title.Style = title.Style with { Size = 32, Bold = true };

        var leaf = Ink.Leaf().Texture;
        var image = Add<Image>(board, Vector2.Zero, new Vector2(120), new Vector2(40, 100));
        image.Texture = new UITexture(leaf);
        var faint = Add<Image>(board, Vector2.Zero, new Vector2(120), new Vector2(180, 100));
        (faint.Texture, faint.Alpha) = (image.Texture, 0.4f);

        Add<ProgressBar>(board, Vector2.Zero, new Vector2(420, 28), new Vector2(40, 260)).Value = 0.4f;
        var field = Add<Field>(board, Vector2.Zero, new Vector2(420, 48), new Vector2(40, 320));
        field.Prompt = "What shall we call you?";

        var hidden = Add<Button>(board, Vector2.Zero, new Vector2(200, 56), new Vector2(260, 400));
        hidden.Caption = "Never seen";
        // Its place, x 260 to 460, is left empty beside the visible button, so an inactive widget
        // that is drawn after all would show in the picture.
        hidden.Object.Active = false;
        var button = Add<Button>(board, Vector2.Zero, new Vector2(200, 56), new Vector2(40, 400));
        button.Caption = "Say so";
        // The text of the field is read at each click, so the greeting has what was typed by then.
        button.Clicked += () => title.Text = $"Good evening, {field.Text}";

        Add<Choice>(board, Vector2.Zero, new Vector2(200, 56), new Vector2(40, 480)).Items = ["Apples", "Pears"];
        Add<Output>(board, Vector2.Zero, new Vector2(200, 56), new Vector2(260, 480)).Text = "Long ago\nYesterday\n<b>Today</b>\nJust now";

        // The top right corners are aligned, so a negative x moves the list inwards. It spans x
        // 540 to 960 on the board.
        var list = Add<ScrollList>(board, new Vector2(1, 0), new Vector2(420, 440), new Vector2(-40, 100));
        for (int i = 1; i <= 12; i++)
        {
            // Twelve rows of 54 add up to 648, more than the list's height of 440, so there is
            // something to scroll.
            var row = new SceneObject("Row", list.Transform);
            row.Add(new Area { SizeDelta = new Vector2(0, 54) });
            row.Add<Panel>().Paint(i % 2 == 0 ? KitColors.Oat : Color.White, KitColors.Ink, 2, 8);
            var text = new SceneObject("Text", row.Transform).Add<Label>();
            text.Text = $"Line {i}";
            text.Align = HorizontalAlign.Left;
            text.Object.Get<Area>()!.SizeDelta = new Vector2(-32, 0);
        }
    }

    /// <param name="anchor">The point that is aligned with the same point of the parent. 0,0 is the top left corner.</param>
    static T Add<T>(SceneObject parent, Vector2 anchor, Vector2 size, Vector2 position) where T : Component, new()
    {
        // T must be a component that brings an Area with it, like the panel above. Otherwise Get
        // finds none and the next line fails.
        var widget = new SceneObject(typeof(T).Name, parent.Transform).Add<T>();
        widget.Object.Get<Area>()!.Place(anchor, size, position);
        return widget;
    }
}
