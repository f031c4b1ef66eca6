/*
 * Tests how RichText turns markup with square or angle brackets into a list of TextRun objects.
 * Describe writes such a list as one line of text, so a case needs only the markup and the
 * expected line. Tags that are unknown, unclosed or have invalid values must stay visible as text,
 * and escaped text must come out as it was.
 */
using System.Text;
using Engine.Text;

namespace Engine.Tests.Text;

/// <summary>
/// Sizes are limited to 1 through 500: 0.01 becomes 1 and 1e9 becomes 500. NaN is no valid size, so
/// that tag stays text in square brackets, while a font tag just loses the attribute.
/// </summary>
public sealed class RichTextTests
{
    /// <summary>
    /// The style that parsing starts from. Describe mentions only what differs from it, so size 10
    /// never appears in an expected text.
    /// </summary>
    static readonly TextStyle plain = new() { Size = 10 };

    /// <summary>The expected text has "|" between parts, a part's style in braces, and pictures in parentheses.</summary>
    [Theory]
    [InlineData("plain", "plain")]
    [InlineData("[b]bold[/b] and [i][u]both[/u][/i]", "bold{b}| and |both{iu}")]
    [InlineData("[color=#FF0000]red[/color]<color=white> white</color>", "red{#FF0000}| white{#FFFFFF}")]
    [InlineData("<font color='#00ff00' size=\"12\">large</font>", "large{#00FF00 12}")]
    [InlineData("<a href ='npc 7'>[color=#0000FF]Mira[/color]</a>!", "Mira{#0000FF ->npc 7}|!")]
    [InlineData("[url=shop]open[/url]", "open{->shop}")]
    [InlineData("[size=20]a[b]b[/b][/size]c", "a{20}|b{b 20}|c")]
    [InlineData("[size=0.01]a[/size][size=Infinity]b[/size]<font size='1e9'>c</font>", "a{1}|b{500}|c{500}")]
    [InlineData("[size=NaN]a[/size]<font size='NaN'>b</font><img src='x' width='NaN' height='Infinity'/>", "[size=NaN]a[/size]|b|(x 0x4096)")]
    [InlineData("one<br/>two<BR>three", "one\ntwo\nthree")]
    [InlineData("a[img]ui/coin.png[/img]b<img src='x' width='20' height='10'/>", "a|(ui/coin.png 0x0)|b|(x 20x10)")]
    [InlineData("[b]never closed, [x]unknown[/x], 3 < 4 [/i]", "[b]never closed, [x]unknown[/x], 3 < 4 [/i]")]
    [InlineData(
        "[color=nocolour]a[/color] [size=big]b[/size] [b c]d[/b]", "[color=nocolour]a[/color] [size=big]b[/size] [b c]d[/b]")]
    [InlineData("[b]outer [i]inner[/b]", "outer [i]inner{b}")]
    [InlineData("me <i think <img src='x'/>", "me <i think |(x 0x0)")]
    [InlineData("&lt;b&gt; &amp;amp; &#91;b] AT&T &nonsense; &#0;", "<b> &amp; [b] AT&T &nonsense; &#0;")]
    public void Markup_IsParsedAndInvalidTagsStayText(string markup, string expected) =>
        Assert.Equal(expected, Describe(RichText.Parse(markup, plain)));

    [Fact]
    public void EscapedText_IsShownUnchanged()
    {
        // Holds tags, entities and a closing [/b], which would end the surrounding bold text early
        // if it weren't escaped.
        const string name = "<b>[b]&lt;[img]x[/img]</b> &#91;[/b]";
        var runs = RichText.Parse($"[b]{RichText.Escape(name)}[/b]", plain);
        Assert.Equal(name + "{b}", Describe(runs));
    }

    [Fact]
    public void ManyUnclosedTags_AreParsedQuickly()
    {
        // These 600,000 characters open 100,000 tags and close none. Searching the rest of the
        // text again for each of them would take quadratic time.
        string flood = string.Concat(Enumerable.Repeat("[b]<a href='", 50_000));
        Assert.Equal(flood, Assert.Single(RichText.Parse(flood, plain)).Text);
    }

    static string Describe(List<TextRun> runs) => string.Join('|', runs.Select(run =>
    {
        // A picture is described by its key and size alone, without its style.
        if (run.Picture is { } picture)
            return $"({picture.Key} {picture.Width}x{picture.Height})";
        var (style, marks) = (run.Style, new StringBuilder());
        marks.Append(style.Bold ? "b" : "").Append(style.Italic ? "i" : "").Append(style.Underline ? "u" : "");
        // The lowest byte of Packed is red, followed by green and blue. The shift binds tighter
        // than &, so each part is shifted first and then cut to 8 bits.
        if (style.Color != plain.Color)
            marks.Append($" #{style.Color.Packed & 255:X2}{style.Color.Packed >> 8 & 255:X2}{style.Color.Packed >> 16 & 255:X2}");
        if (style.Size != plain.Size)
            marks.Append($" {style.Size}");
        if (style.Link != null)
            marks.Append($" ->{style.Link}");
        // Colour, size and link start with a space, which Trim removes if no letter precedes them:
        // " 20" becomes "a{20}", but "b 20" keeps its space.
        return marks.Length == 0 ? run.Text : $"{run.Text}{{{marks.ToString().Trim()}}}";
    }));
}
