using Engine.Text;
using Engine.Ui;

namespace Engine.Kit;

/// <summary>Something to click, with a caption. Tab and Enter reach it too.</summary>
public sealed class Button : Widget<Button.Face>
{
    public string Caption { get => View.Text; set => View.Text = value; }

    /// <summary>Without its colours; it can be clicked all the same.</summary>
    public bool Grey { get => View.DisplayObject.Grayed; set => View.DisplayObject.Grayed = value; }

    public event Action? Clicked;

    public void Focus() => View.RequestFocus();

    public void RemoveListeners() => Clicked = null;

    protected override void OnWake()
    {
        base.OnWake();
        View.OnClick.Add(_ => Clicked?.Invoke());
    }

    /// <summary>A button of the windows' kind that needs no package.</summary>
    public sealed class Face : GButton
    {
        readonly GGraph paper = new() { Touchable = false };
        readonly GTextField title = new() { Name = "title", AutoSize = AutoSize.Shrink };

        public Face()
        {
            title.TextFormat = new TextStyle { Size = 20, Bold = true, Color = KitColors.Ink };
            (title.Align, title.VerticalAlign) = (HorizontalAlign.Center, VerticalAlign.Middle);
            AddChild(paper);
            AddChild(title);
            var look = new Controller("button", ["up", "over", "down"]);
            look.OnChanged.Add(_ => Paint(look.SelectedPage));
            AddController(look);
            Constructed(new UINode(nameof(Button), [], []));
            Paint(look.SelectedPage);
        }

        protected override void Resized(System.Numerics.Vector2 old)
        {
            base.Resized(old);
            paper.Size = title.Size = Size;
        }

        void Paint(string page) => paper.DrawRect(3, KitColors.Ink, page switch
        {
            "over" => KitColors.Ember,
            "down" => KitColors.DarkOat,
            _ => KitColors.Oat,
        }, 10);
    }
}
