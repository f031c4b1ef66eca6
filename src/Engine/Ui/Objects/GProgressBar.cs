/*
 * Turns a value between two limits into a bar length and a title text. Setting Min, Max or Value
 * goes through Change, which calls Show only when the number differs. Constructed looks up the
 * children and measures the margins that later resizing keeps, so before that Show finds nothing
 * to draw.
 */
namespace Engine.Ui;

/// <summary>The text of a progress bar.</summary>
[ForScripts]
public enum ProgressTitle
{
    /// <summary>
    /// Rounded down, so 99.9 of 100 still shows 99%.
    /// </summary>
    Percent,

    /// <summary>For example, "82 / 100".</summary>
    ValueAndMax,

    Value,
}

/// <summary>Shows a value as a bar. The child "bar" is resized, or filled if it is an image with a fill method.</summary>
[ForScripts]
public class GProgressBar : GComponent
{
    GObject? bar;
    GObject? title;
    /// <summary>
    /// The component's size minus the bar's, measured once in Constructed. A component 200 wide
    /// with a bar of 190 keeps a margin of 10 when it is resized.
    /// </summary>
    float horizontalMargin;
    float verticalMargin;

    public double Min { get; set => Change(ref field, value); }

    public double Max { get; set => Change(ref field, value); } = 100;

    public double Value { get; set => Change(ref field, value); }

    public ProgressTitle TitleType { get; set; }

    /// <summary>
    /// An empty or reversed range gives 0, which also avoids a division by zero.
    /// </summary>
    protected double Fraction => Max > Min ? Math.Clamp((Value - Min) / (Max - Min), 0, 1) : 0;

    public override void Read(UINode node)
    {
        base.Read(node);
        Min = node.Number("min", (float)Min);
        Max = node.Number("max", (float)Max);
        Value = node.Number("value", (float)Value);
    }

    protected override void Constructed(UINode description)
    {
        bar = GetChild("bar");
        title = GetChild("title");
        TitleType = description.Choice("titleType", TitleType);
        (horizontalMargin, verticalMargin) = (Width - (bar?.Width ?? 0), Height - (bar?.Height ?? 0));
        Show();
    }

    protected override void Resized(System.Numerics.Vector2 old)
    {
        base.Resized(old);
        Show();
    }

    protected virtual void Show()
    {
        title?.Text = TitleType switch
        {
            ProgressTitle.Percent => $"{Math.Floor(Fraction * 100)}%",
            ProgressTitle.Value => $"{Math.Round(Value)}",
            _ => $"{Math.Round(Value)} / {Math.Round(Max)}",
        };
        if (bar is GImage { FillMethod: not FillMethod.None } filled)
            filled.FillAmount = (float)Fraction;
        else if (bar != null)
            ShowBar(bar, (float)Fraction);
    }

    /// <summary>Bars with 9-slicing keep a minimum width. Otherwise, their corners would be distorted.</summary>
    void ShowBar(GObject shown, float fraction)
    {
        float available = Width - horizontalMargin;
        float minWidth = shown.PackageItem?.Slice is { } slice ? slice.Left + slice.Right : 0;
        shown.Visible = fraction > 0;
        // With 190 available and slices of 10 + 10, a fraction of 0.05 gives 20 instead of 9.5. If
        // even the slices don't fit, the available width is the minimum.
        shown.Width = MathF.Round(Math.Max(Math.Min(minWidth, available), available * fraction));
        shown.Height = Height - verticalMargin;
    }

    void Change(ref double field, double value)
    {
        if (field == value)
            return;
        field = value;
        Show();
    }
}
