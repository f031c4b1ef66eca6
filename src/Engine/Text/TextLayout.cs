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

/// <summary>What happens to text that is larger than its box.</summary>
[ForScripts]
public enum TextFit : byte
{
    Overflow,

    /// <summary>All of it gets smaller.</summary>
    Shrink,

    /// <summary>It ends with "…".</summary>
    Ellipsis,
}

/// <summary>One line as it is shown.</summary>
/// <param name="End">After its last character and the blanks that hang over; a line end isn't in it.</param>
public readonly record struct TextLine(int Start, int End, float X, float Y, float Width, float Height, float Baseline)
{
    internal int FirstGlyph { get; init; }

    /// <summary>After the last one that takes room.</summary>
    internal int ShownGlyphs { get; init; }

    internal int EndGlyph { get; init; }

    /// <summary>The glyph "…" where the line was cut off, or 0.</summary>
    internal int Dots { get; init; }

    internal bool RightToLeft { get; init; }
}

/// <summary>
/// Text laid out in a box: its lines and where each letter stands. Nothing is calculated before it is asked for, and again
/// only after a change. Indices count the characters of <see cref="Text"/>; y grows downwards from the box's top.
/// </summary>
public sealed partial class TextLayout
{
    const float Unlimited = float.PositiveInfinity;

    readonly List<TextRun> runs = [];
    readonly List<TextLine> lines = [];
    readonly ShapedText shaped;
    string text = "";
    bool textChanged = true;
    bool placesChanged = true;
    int fontVersion;
    int version;
    float shrink = 1;
    bool overflows;
    bool[] mayBreak = [];
    bool breaksFound;
    Vector2 size;

    public TextLayout() => shaped = new ShapedText(MeasurePicture);

    /// <summary>All runs in one.</summary>
    public string Text => text;

    /// <summary>Infinite as long as nothing limits the lines.</summary>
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

    /// <summary>Whether lines break at the box's width.</summary>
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

    /// <summary>Added between lines; may be negative.</summary>
    public float LineSpacing
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>Gives the size of pictures that name none.</summary>
    public Func<string, Vector2>? PictureSize
    {
        get;
        set
        {
            field = value;
            textChanged = true;
        }
    }

    /// <summary>What the text covers, without the empty rest of the box.</summary>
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

    /// <summary>Whether a part is left out, shrunk or beyond the box.</summary>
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
        placesChanged = true;
    }

    void Update()
    {
        if (textChanged || fontVersion != Fonts.Version)
        {
            fontVersion = Fonts.Version;
            shaped.Shape(text, runs);
            (textChanged, placesChanged, breaksFound) = (false, true, false);
        }
        if (!placesChanged)
            return;
        placesChanged = false;
        version++;
        Place();
    }

    void Place()
    {
        shrink = 1;
        shaped.RemoveDots();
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
