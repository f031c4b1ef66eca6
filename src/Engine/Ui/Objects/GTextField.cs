using System.Numerics;
using System.Text;
using Engine.Graphics;
using Engine.Text;

namespace Engine.Ui;

/// <summary>How a text field and its text are fitted to each other.</summary>
[ForScripts]
public enum AutoSize
{
    None,

    /// <summary>Resizes the field to its text, up to <see cref="GTextField.MaxWidth"/>.</summary>
    Both,

    /// <summary>Wraps lines at the field's width, and adjusts its height.</summary>
    Height,

    /// <summary>Reduces the font size until the text fits.</summary>
    Shrink,

    /// <summary>Ends the text with "…" if it is too long.</summary>
    Ellipsis,
}

/// <summary>A text with a single style.</summary>
[ForScripts]
public class GTextField : GObject
{
    readonly TextDisplay display;
    Dictionary<string, string>? variables;
    string text = "";
    AutoSize autoSize = AutoSize.Both;
    bool fitting;

    public GTextField() : this(new TextDisplay())
    {
        Touchable = false;
    }

    protected GTextField(TextDisplay display, DisplayObject? outer = null) : base(outer ?? display) =>
        this.display = display;

    public override string Text
    {
        get => text;
        set
        {
            text = value ?? "";
            TextAssigned();
            Refresh();
        }
    }

    /// <summary>The font, size, colour and other attributes.</summary>
    public TextStyle TextFormat
    {
        get;
        set
        {
            field = value;
            Refresh();
        }
    } = TextStyle.Default;

    public float FontSize { get => TextFormat.Size; set => TextFormat = TextFormat with { Size = value }; }

    public override Color Color { get => TextFormat.Color; set => TextFormat = TextFormat with { Color = value }; }

    public AutoSize AutoSize
    {
        get => autoSize;
        set
        {
            autoSize = value;
            Refresh();
        }
    }

    /// <summary>The width at which lines wrap if <see cref="AutoSize"/> is <see cref="AutoSize.Both"/>.</summary>
    public float MaxWidth
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            Refresh();
        }
    } = float.PositiveInfinity;

    public HorizontalAlign Align
    {
        get => Layout.Align;
        set
        {
            Layout.Align = value;
            display.MarkMeshDirty();
        }
    }

    public VerticalAlign VerticalAlign
    {
        get => Layout.VerticalAlign;
        set
        {
            Layout.VerticalAlign = value;
            display.MarkMeshDirty();
        }
    }

    public bool SingleLine
    {
        get;
        set
        {
            field = value;
            Refresh();
        }
    }

    /// <summary>The size of the text itself, without free space.</summary>
    public Vector2 TextSize => Layout.Size;

    protected TextLayout Layout => display.Layout;

    /// <summary>Sets the value of a placeholder such as "{name}". Call <see cref="FlushVars"/> to show it.</summary>
    public GTextField SetVar(string name, string value)
    {
        (variables ??= [])[name] = value;
        return this;
    }

    public void FlushVars()
    {
        // The localization sets this to false before the call. TextAssigned would set it back, but no text is assigned here.
        resetTextLanguage = true;
        Refresh();
    }

    public override void Read(UINode node)
    {
        TextFormat = ReadStyle(node, TextFormat);
        autoSize = node.Choice("autoSize", node.Has("size") ? AutoSize.None : autoSize);
        SingleLine = node.Flag("singleLine", SingleLine);
        MaxWidth = node.Number("maxWidth", MaxWidth);
        Layout.Align = node.Choice("align", Layout.Align);
        Layout.VerticalAlign = node.Choice("valign", Layout.VerticalAlign);
        Layout.LineSpacing = node.Number("lineSpacing", Layout.LineSpacing);
        if (node.Has("text"))
            UIHost.Current.ShowPackageText(this, node.Text("text").Replace("\\n", "\n"));
        base.Read(node);
        Refresh();
    }

    internal static TextStyle ReadStyle(UINode node, TextStyle style) => style with
    {
        Font = node.Has("font") ? node.Text("font") : style.Font,
        Size = node.Number("fontSize", style.Size),
        Color = node.Color("color", style.Color),
        Bold = node.Flag("bold", style.Bold),
        Italic = node.Flag("italic", style.Italic),
        Underline = node.Flag("underline", style.Underline),
        LetterSpacing = node.Number("letterSpacing", style.LetterSpacing),
        OutlineWidth = node.Number("outline", style.OutlineWidth),
        OutlineColor = node.Color("outlineColor", style.OutlineColor),
        ShadowOffset = node.Point("shadow", style.ShadowOffset),
        ShadowColor = node.Color("shadowColor", style.ShadowColor),
    };

    /// <summary>Passes the text to the layout.</summary>
    protected virtual void UpdateLayout(string shown) => Layout.SetText(shown, TextFormat);

    protected override void Resized(Vector2 old)
    {
        if (!fitting)
            Refresh();
    }

    protected virtual void Refresh()
    {
        UpdateLayout(variables == null ? text : Fill(text, variables));
        Layout.Fit = autoSize switch
        {
            AutoSize.Shrink => TextFit.Shrink,
            AutoSize.Ellipsis => TextFit.Ellipsis,
            _ => TextFit.Overflow,
        };
        Layout.Wrap = !SingleLine && (autoSize != AutoSize.Both || float.IsFinite(MaxWidth));
        Layout.Width = autoSize == AutoSize.Both ? MaxWidth : Width;
        Layout.Height = autoSize is AutoSize.Both or AutoSize.Height ? float.PositiveInfinity : Height;
        if (autoSize is AutoSize.Both or AutoSize.Height)
        {
            fitting = true;
            var needed = new Vector2(MathF.Ceiling(Layout.Size.X), MathF.Ceiling(Layout.Size.Y));
            Size = autoSize == AutoSize.Both ? needed : new Vector2(Width, needed.Y);
            if (float.IsFinite(MaxWidth))
                Layout.Width = Width;
            fitting = false;
        }
        display.Size = Size;
        display.MarkMeshDirty();
    }

    static string Fill(string template, Dictionary<string, string> variables)
    {
        var filled = new StringBuilder(template);
        foreach (var (name, value) in variables)
            filled.Replace("{" + name + "}", value);
        return filled.ToString();
    }
}
