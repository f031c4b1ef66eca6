/*
 * Fills the sheet with two columns of samples: sizes, markup and letter spacing on the left,
 * outlines and shadows on a coloured box on the right. Each Add returns the lower edge of its
 * text, and y carries that to the next one, so a taller sample moves down what follows in its
 * column.
 */
using System.Numerics;
using Engine.Text;

namespace Scenes;

/// <summary>Sizes, styles, outlines, shadows and links.</summary>
public sealed class Letters : TextScene
{
    protected override void AddTexts()
    {
        float y = 8;
        foreach (int size in new[] { 12, 13, 16, 18, 24, 36 })
            y = Add(16, y, $"{size}: A warm fire", Plain with { Size = size }) + 2;
        y = Add(16, y + 6, "[b]Bold[/b] [i]italic[/i] [b][i]both[/i][/b] [u]underlined[/u] [s]struck[/s]") + 6;
        y = Add(16, y, "[color=#a8452c]rust[/color], <a href='door'><u><font color='#2f6f8f'>a link</font></u></a>") + 6;
        // Mixes malformed markup, an unclosed [b and a stray closing tag, with escaped brackets
        // that stand for themselves.
        y = Add(16, y, "H<font size=11>2</font>O, broken [b and </i>, &lt;b&gt;") + 6;
        Add(16, y, "S P A C E D", Plain with { LetterSpacing = 4 });

        // Covers the right half of the sheet, from x 320 to 640. The second column then starts
        // again at the top.
        AddBox(320, 0, 320, 360, Ink.Grass);
        var sign = Plain with { Color = Paper, OutlineColor = Ink.Pen, Size = 18 };
        y = 12;
        for (float width = 1; width <= 3; width++)
            y = Add(336, y, $"Rim {width}: night 火堆 النار", sign with { OutlineWidth = width }) + 8;
        y = Add(336, y, "Title", sign with { Size = 48, Bold = true, OutlineWidth = 3, ShadowOffset = new Vector2(3, 5) }) + 8;
        y = Add(336, y, "Only a shadow", sign with { ShadowOffset = new Vector2(1.5f, 1.5f) }) + 8;
        y = Add(336, y, "<u>Under</u> and <s>through</s>", sign with { OutlineWidth = 2 }) + 8;
        Add(336, y, "Averia Sans 13, bold: 0123456789", new TextStyle
        {
            Font = "Averia Sans GWF",
            Bold = true,
            Size = 13,
            Color = Ink.Pen,
        });
    }
}
