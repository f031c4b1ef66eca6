using Engine.Text;
using Engine.Ui;

namespace Engine.Kit;

/// <summary>A button with a caption. It can also be used with Tab and Enter.</summary>
public sealed class Button : Widget<Button.Visual>
{
    public string Caption { get => View.Text; set => View.Text = value; }

    /// <summary>Whether the button is grey. It can still be clicked.</summary>
    public bool Grey { get => View.DisplayObject.Grayed; set => View.DisplayObject.Grayed = value; }

    public event Action? Clicked;

    public void Focus() => View.RequestFocus();

    public void RemoveListeners() => Clicked = null;

    protected override void OnWake()
    {
        base.OnWake();
        View.OnClick.Add(_ => Clicked?.Invoke());
    }

    /// <summary>Draws the button without a UI package.</summary>
    public sealed class Visual : GButton
    {
        readonly GGraph background = new() { Touchable = false };
        readonly GTextField title = new() { Name = "title", AutoSize = AutoSize.Shrink };

        public Visual()
        {
            title.TextFormat = new TextStyle { Size = 20, Bold = true, Color = KitColors.Ink };
            (title.Align, title.VerticalAlign) = (HorizontalAlign.Center, VerticalAlign.Middle);
            AddChild(background);
            AddChild(title);
            var look = new Controller("button", ["up", "over", "down"]);
            look.OnChanged.Add(_ => Paint(look.SelectedPage));
            AddController(look);

            // Finishes the button, as if a package had described it.
            Constructed(new UINode(nameof(Button), [], []));
            Paint(look.SelectedPage);
        }

        protected override void Resized(System.Numerics.Vector2 old)
        {
            base.Resized(old);
            background.Size = title.Size = Size;
        }

        void Paint(string page) => background.DrawRect(lineWidth: 3, KitColors.Ink, page switch
        {
            "over" => KitColors.Ember,
            "down" => KitColors.DarkOat,
            _ => KitColors.Oat,
        }, radius: 10);
    }
}
