/*
 * Shows how text behaves in boxes of a fixed size: a grid of alignments, text that is too long,
 * pictures within a line, and wrapping in several scripts. AddBoxed puts a paper box behind each
 * text and lets a callback set up the layout before the text is measured.
 */
using Engine.Graphics;
using Engine.Text;

namespace Scenes;

/// <summary>Text in boxes: alignment, line breaks in several scripts, and what happens when a box is too small.</summary>
public sealed class TextBoxes : TextScene
{
    static readonly Color lightPaper = Ink.Of("#fbf4e2");

    protected override void AddTexts()
    {
        for (int row = 0; row < 3; row++)
        {
            for (int column = 0; column < 3; column++)
            {
                AddBoxed(8 + column * 104, 8 + row * 54, 96, 46, "Here,\nthere", text =>
                {
                    // The counters 0 to 2 are cast to the enums, so the grid depends on the order
                    // of their values. The callback runs within AddBoxed, before the counters move
                    // on.
                    text.Align = (HorizontalAlign)column;
                    text.VerticalAlign = (VerticalAlign)row;
                }, Plain with { Size = 13 });
            }
        }
        AddBoxed(8, 176, 304, 22, "Too long for its box: it ends early, with three dots", text => text.Fit = TextFit.Ellipsis);
        AddBoxed(8, 206, 304, 22, "Too long for its box: the letters shrink until it fits", text => text.Fit = TextFit.Shrink);
        AddBoxed(8, 236, 148, 46, "Several lines, and what is left over is cut off at the end", text =>
        {
            (text.Wrap, text.Fit) = (true, TextFit.Ellipsis);
        });
        AddBoxed(164, 236, 148, 46, "Several lines, and all of them shrink until the last word fits", text =>
        {
            (text.Wrap, text.Fit) = (true, TextFit.Shrink);
        });
        const string textWithPictures = "A picture [img]coin[/img] stands like a letter,"
            + " <img src='sword' width='32' height='32'/> a large one makes room.";
        AddBoxed(8, 290, 304, 62, textWithPictures, text =>
        {
            text.Wrap = true;
            var pictures = new List<PicturePosition>();
            // Comes after Wrap is set, because line breaks decide where the pictures stand. The
            // areas are relative to the text, so the box's corner, 8 and 290, is added below. If
            // the box moves, those numbers must change too.
            text.AddPictures(pictures);
            foreach (var (_, area) in pictures)
                AddBox(8 + area.X, 290 + area.Y, area.Width, area.Height, Ink.Earth);
        });

        string[] wrapped =
        [
            "Words stay whole, unless one is aslongasthisonehereandfitsinnoline at all.",
            "中文没有空格，可以在任何字后换行，但是标点不能出现在行首。《书名》也一样。",
            "ภาษาไทยไม่มีช่องว่างระหว่างคำ เราจึงแบ่งบรรทัดก่อนพยางค์",
            "النص العربي يبدأ من اليمين، وينكسر سطرا بعد سطر، ومعه 25 رقما و English أيضا.",
        ];
        for (int i = 0; i < wrapped.Length; i++)
        {
            // The first character decides for the whole text. The Arabic one starts with U+0627
            // and goes right; the Thai one starts with U+0E20 and goes left.
            bool rightToLeft = wrapped[i][0] is > '\u0600' and < '\u0700';
            // Fills two columns and two rows: the last text, i = 3, lands at x 328 + 156 = 484 and
            // y 8 + 122 = 130.
            AddBoxed(328 + i % 2 * 156, 8 + i / 2 * 122, 148, 114, wrapped[i], layout =>
            {
                (layout.Wrap, layout.Align) = (true, rightToLeft ? HorizontalAlign.Right : HorizontalAlign.Left);
            });
        }
        AddBoxed(328, 252, 304, 100, "Every paragraph\nبداية كل فقرة\nstands where the box says", text =>
        {
            (text.Align, text.VerticalAlign, text.LineSpacing) = (HorizontalAlign.Center, VerticalAlign.Middle, 6);
        });
    }

    void AddBoxed(float x, float y, float width, float height, string markup, Action<TextLayout> set, TextStyle? style = null)
    {
        // The paper is added before the callback runs, so boxes that the callback adds come later
        // in the mesh and aren't covered by it.
        AddBox(x, y, width, height, lightPaper);
        // The size is set before the caller's callback, which can therefore rely on it when it
        // asks for positions.
        Add(x, y, markup, style, text =>
        {
            (text.Width, text.Height) = (width, height);
            set(text);
        });
    }
}
