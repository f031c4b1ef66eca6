namespace Engine.Ui;

/// <summary>What a progress bar says in words.</summary>
[ForScripts]
public enum ProgressTitle
{
    Percent,

    /// <summary>"82 / 100"</summary>
    ValueAndMax,

    Value,
}

/// <summary>Shows how much there is of something: its child "bar" is as long, or its picture as full, as the value.</summary>
[ForScripts]
public class GProgressBar : GComponent
{
    GObject? bar;
    GObject? title;
    float fullWidth;
    float fullHeight;

    public double Min { get; set => Change(ref field, value); }

    public double Max { get; set => Change(ref field, value); } = 100;

    public double Value { get; set => Change(ref field, value); }

    public ProgressTitle TitleType { get; set; }

    protected double Share => Max > Min ? Math.Clamp((Value - Min) / (Max - Min), 0, 1) : 0;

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
        (fullWidth, fullHeight) = (Width - (bar?.Width ?? 0), Height - (bar?.Height ?? 0));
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
            ProgressTitle.Percent => $"{Math.Floor(Share * 100)}%",
            ProgressTitle.Value => $"{Math.Round(Value)}",
            _ => $"{Math.Round(Value)} / {Math.Round(Max)}",
        };
        if (bar is GImage { FillMethod: not FillMethod.None } filled)
            filled.FillAmount = (float)Share;
        else if (bar != null)
            ShowBar(bar, (float)Share);
    }

    /// <summary>A bar with fixed corners never gets so short that they would be squeezed.</summary>
    void ShowBar(GObject shown, float share)
    {
        float room = Width - fullWidth;
        float least = shown.PackageItem?.Slice is { } slice ? slice.Left + slice.Right : 0;
        shown.Visible = share > 0;
        shown.Width = MathF.Round(Math.Max(Math.Min(least, room), room * share));
        shown.Height = Height - fullHeight;
    }

    void Change(ref double field, double value)
    {
        if (field == value)
            return;
        field = value;
        Show();
    }
}
