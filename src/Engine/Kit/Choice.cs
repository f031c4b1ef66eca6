using Engine.Ui;

namespace Engine.Kit;

/// <summary>
/// Selects one of several texts. A click on the right half or the mouse wheel selects the next text. A click on the left
/// half selects the previous one.
/// </summary>
public sealed class Choice : Widget<Button.Visual>
{
    IReadOnlyList<string> items = [];

    /// <summary>Setting this selects the first item.</summary>
    public IReadOnlyList<string> Items
    {
        get => items;
        set
        {
            items = value;
            Index = 0;
        }
    }

    public int Index
    {
        get;
        set
        {
            field = Math.Clamp(value, 0, Math.Max(0, items.Count - 1));
            View.Text = $"< {Text} >";
        }
    }

    public string Text => Index < items.Count ? items[Index] : "";

    protected override void OnWake()
    {
        base.OnWake();
        View.OnClick.Add(context =>
            Index += View.DisplayObject.GlobalToLocal(context.InputEvent.Position).X < View.Width / 2 ? -1 : 1);
        View.On(UIEvent.MouseWheel).Add(context => Index += Math.Sign(context.InputEvent.Wheel));
    }
}
