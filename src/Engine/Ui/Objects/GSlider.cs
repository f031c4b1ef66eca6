using System.Numerics;

namespace Engine.Ui;

/// <summary>A progress bar that the player sets by dragging its child "grip".</summary>
[ForScripts]
public class GSlider : GProgressBar
{
    GObject? grip;

    /// <summary>Only whole numbers.</summary>
    public bool WholeNumbers { get; set; }

    public EventListener OnChanged => On(UIEvent.Changed);

    protected override void Constructed(UINode description)
    {
        grip = GetChild("grip");
        WholeNumbers = description.Flag("whole");
        OnTouchBegin.Add(context =>
        {
            context.CaptureTouch();
            Follow(context.InputEvent.Position);
        });
        On(UIEvent.TouchMove).Add(context =>
        {
            if (Stage.Instance.Pointer.Down && Stage.Instance.Pointer.Monitors.Contains(this))
                Follow(context.InputEvent.Position);
        });
        base.Constructed(description);
    }

    protected override void Show()
    {
        base.Show();
        grip?.X = MathF.Round((Width - grip.Width) * (float)Share);
    }

    void Follow(Vector2 pointer)
    {
        float gripWidth = grip?.Width ?? 0;
        float share = (GlobalToLocal(pointer).X - gripWidth / 2) / Math.Max(1, Width - gripWidth);
        double value = Min + (Max - Min) * Math.Clamp(share, 0, 1);
        if (WholeNumbers)
            value = Math.Round(value);
        if (value == Value)
            return;
        Value = value;
        Dispatch(UIEvent.Changed);
    }
}
