/*
 * Maps presses and drags onto the range from Min to Max, and raises Changed only if the player's
 * input gives a different value. Setting Value redraws through the base class, which calls Show
 * here to move the grip.
 */
using System.Numerics;

namespace Engine.Ui;

/// <summary>A progress bar whose value the player can change. The child "grip" marks the position.</summary>
[ForScripts]
public class GSlider : GProgressBar
{
    GObject? grip;

    public bool WholeNumbers { get; set; }

    public EventListener OnChanged => On(UIEvent.Changed);

    protected override void Constructed(UINode description)
    {
        // Looked up before the base call, because that one already calls Show.
        grip = GetChild("grip");
        WholeNumbers = description.Flag("whole");
        OnTouchBegin.Add(context =>
        {
            context.CaptureTouch();
            SetValueAt(context.InputEvent.Position);
        });
        On(UIEvent.TouchMove).Add(context =>
        {
            if (Stage.Instance.Pointer.Down && Stage.Instance.Pointer.Monitors.Contains(this))
                SetValueAt(context.InputEvent.Position);
        });
        base.Constructed(description);
    }

    protected override void Show()
    {
        base.Show();
        grip?.X = MathF.Round((Width - grip.Width) * (float)Fraction);
    }

    void SetValueAt(Vector2 pointer)
    {
        float gripWidth = grip?.Width ?? 0;
        // The grip's centre follows the pointer. With a width of 220 and a grip of 20, x = 60
        // gives (60 - 10) / 200 = 0.25.
        float fraction = (GlobalToLocal(pointer).X - gripWidth / 2) / Math.Max(1, Width - gripWidth);
        double value = Min + (Max - Min) * Math.Clamp(fraction, 0, 1);
        if (WholeNumbers)
            value = Math.Round(value);
        if (value == Value)
            return;
        Value = value;
        Dispatch(UIEvent.Changed);
    }
}
