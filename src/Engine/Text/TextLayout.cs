using System.Numerics;

namespace Engine.Text;

[ForScripts]
public enum HorizontalAlign : byte
{
    Left,
    Center,
    Right,
}

[ForScripts]
public enum VerticalAlign : byte
{
    Top,
    Middle,
    Bottom,
}

/// <summary>How a box handles text that is larger than the box.</summary>
[ForScripts]
public enum TextFit : byte
{
    Overflow,

    /// <summary>Reduces the font size.</summary>
    Shrink,

    /// <summary>Cuts the text off and adds "…".</summary>
    Ellipsis,
}

/// <summary>A visible line of text.</summary>
/// <param name="End">The index after the last character, including spaces at the end. Line breaks aren't included.</param>
public readonly record struct TextLine(int Start, int End, float X, float Y, float Width, float Height, float Baseline)
{
    internal int FirstGlyph { get; init; }

    /// <summary>The index after the last visible glyph. Excludes spaces at the end of a wrapped line.</summary>
    internal int ShownEndGlyph { get; init; }

    /// <summary>The index after the last glyph, including these spaces.</summary>
    internal int EndGlyph { get; init; }

    /// <summary>The index of the glyph "…" if the line was cut off, or 0.</summary>
    internal int EllipsisGlyph { get; init; }

    internal bool RightToLeft { get; init; }
}

/// <summary>
/// Text in a box, with the positions of its lines and characters. After a change, the layout is only calculated when it is needed.
/// Indices refer to <see cref="Text"/>, and the y-axis points down.
/// </summary>
public sealed partial class TextLayout
{
    const float Unlimited = float.PositiveInfinity;

    readonly List<TextRun> runs = [];
    readonly List<TextLine> lines = [];
    readonly ShapedText shaped;
    string text = "";
    bool textChanged = true;
    bool layoutChanged = true;
    int fontVersion;
    int version;
    /// <summary>The factor by which the text is reduced to fit into the box.</summary>
    float shrink = 1;
    bool overflows;
    bool[] canWrapBefore = [];
    /// <summary>Whether <see cref="canWrapBefore"/> is up to date.</summary>
    bool breaksFound;
    Vector2 size;

    public TextLayout() => shaped = new ShapedText(MeasurePicture);

    /// <summary>The text of all runs.</summary>
    public string Text => text;

    /// <summary>The width of the box. By default, it isn't limited.</summary>
    public float Width
    {
        get;
        set => Change(ref field, Math.Max(0, value));
    } = Unlimited;

    public float Height
    {
        get;
        set => Change(ref field, Math.Max(0, value));
    } = Unlimited;

    /// <summary>Whether lines are wrapped at the box's width.</summary>
    public bool Wrap
    {
        get;
        set => Change(ref field, value);
    }

    public TextFit Fit
    {
        get;
        set => Change(ref field, value);
    }

    public HorizontalAlign Align
    {
        get;
        set => Change(ref field, value);
    }

    public VerticalAlign VerticalAlign
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>The additional space between lines. Can be negative.</summary>
    public float LineSpacing
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>Returns the size of images that don't specify one.</summary>
    public Func<string, Vector2>? PictureSize
    {
        get;
        set
        {
            field = value;
            textChanged = true;
        }
    }

    /// <summary>The size of the text itself, without free space in the box.</summary>
    public Vector2 Size
    {
        get
        {
            Update();
            return size;
        }
    }

    public IReadOnlyList<TextLine> Lines
    {
        get
        {
            Update();
            return lines;
        }
    }

    /// <summary>Whether the text doesn't fit, so that it was shrunk or cut off, or extends beyond the box.</summary>
    public bool Overflows
    {
        get
        {
            Update();
            return overflows;
        }
    }

    public void SetText(string newText, TextStyle style)
    {
        if (runs.Count == 1 && runs[0].Text == newText && runs[0].Style == style)
            return;
        runs.Clear();
        runs.Add(new TextRun(newText, style));
        text = newText;
        textChanged = true;
    }

    public void SetRuns(IReadOnlyList<TextRun> newRuns)
    {
        if (runs.SequenceEqual(newRuns))
            return;
        runs.Clear();
        runs.AddRange(newRuns);
        text = runs.Count == 1 ? runs[0].Text : string.Concat(runs.Select(run => run.Text));
        textChanged = true;
    }

    void Change<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        layoutChanged = true;
    }

    void Update()
    {
        if (textChanged || fontVersion != Fonts.Version)
        {
            fontVersion = Fonts.Version;
            shaped.Shape(text, runs);
            (textChanged, layoutChanged, breaksFound) = (false, true, false);
        }
        if (!layoutChanged)
            return;
        layoutChanged = false;
        version++;
        UpdateLayout();
    }

    void UpdateLayout()
    {
        shrink = 1;
        shaped.RemoveEllipses();
        if (Wrap && !breaksFound)
            FindBreaks();
        BreakLines();
        if (Fit == TextFit.Shrink)
            Shrink();
        overflows = shrink < 1 || size.X > Width || size.Y > Height;
        if (Fit == TextFit.Ellipsis && overflows)
            CutOff();
        Arrange();
    }
}
