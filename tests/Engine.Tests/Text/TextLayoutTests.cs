/*
 * Checks how TextLayout breaks, orders, measures and draws text, and how fonts are registered and
 * replaced. LayOut creates a layout with one style; the tests then change its properties and read
 * Lines, Size, Version or the mesh, which have to reflect the change without another call. Fonts,
 * the glyph atlas and the clock are shared by the whole engine, so the tests run through
 * EngineThread.Run and belong to one collection, whose tests xUnit doesn't run in parallel.
 */
using System.Drawing;
using System.Numerics;
using Engine.Display;
using Engine.Graphics;
using Engine.Text;

namespace Engine.Tests.Text;

[Collection(nameof(EngineThread))]
public sealed class TextLayoutTests
{
    static readonly TextStyle plain = new() { Size = 20 };

    /// <summary>
    /// The bars mark where lines end. A space stays with the line before it, and a line feed
    /// belongs to neither line. A hyphen allows a break between letters, but not between the digits
    /// of "10-20". At size 20, a width of 70 holds three full-width letters, and closing
    /// punctuation such as "。" stays with the letter before it.
    /// </summary>
    [Theory]
    [InlineData("Words stay whole here", "Words |stay |whole |here")]
    [InlineData("one\n\nthree", "one||three")]
    [InlineData("(mid-air) 10-20", "(mid-|air) |10-20")]
    [InlineData("无限的夜晚，火。", "无限的|夜晚，|火。")]
    [InlineData("「火」「夜」", "「火」|「夜」")]
    [InlineData("キャンプファイヤー", "キャン|プファ|イヤー")]
    [InlineData("เราจึงแบ่งบรรทัด", "เราจึง|แบ่ง|บรรทัด")]
    [InlineData("น้ำน้ำน้ำน้ำน้ำ", "น้ำน้ำ|น้ำน้ำ|น้ำ")]
    public void LongText_IsWrappedByTheRulesOfItsLanguage(string text, string lines) => EngineThread.Run(() =>
    {
        var layout = LayOut(text);
        (layout.Wrap, layout.Width) = (true, 70);
        Assert.Equal(lines, string.Join('|', layout.Lines.Select(line => text[line.Start..line.End])));
    });

    [Theory]
    [InlineData("abc", "abc")]
    [InlineData("ab \u05D0\u05D1 12", "ab 12 \u05D1\u05D0")]
    [InlineData("\u0627\u0628 ab 12", "ab 12 \u0628\u0627")]
    [InlineData("\u0627\u0628 1.5, 2%", "%2 ,1.5 \u0628\u0627")]
    [InlineData("\u05D0 +3 (b)!", "!)b( 3+ \u05D0")]
    [InlineData("ab \u05D0 (\u05D1) cd", "ab )\u05D1( \u05D0 cd")]
    [InlineData("ab (\u05D1) \u05D0", "ab (\u05D1) \u05D0")]
    public void MixedDirections_AreOrderedCorrectly(string text, string onScreen) => EngineThread.Run(() =>
    {
        var layout = LayOut(text);
        var letters = new List<(float X, char Letter)>();
        var areas = new List<RectangleF>();
        for (int i = 0; i < text.Length; i++)
        {
            // AddSelection appends to the list, so without this, areas[0] would remain the area of
            // the first letter.
            areas.Clear();
            layout.AddSelection(i, i + 1, areas);
            letters.Add((areas[0].X, text[i]));
        }
        Assert.Equal(onScreen, string.Concat(letters.OrderBy(letter => letter.X).Select(letter => letter.Letter)));
    });

    [Theory]
    [InlineData("fire fi ffl")]
    [InlineData("النار تبعد الليل")]
    [InlineData("ab النار cd")]
    [InlineData("ผู้ใหญ่ที่นี่\nน้ำ")]
    public void CaretPosition_LeadsBackToItsIndex(string text) => EngineThread.Run(() =>
    {
        var layout = LayOut(text);
        // Steps over whole characters, because the caret can't stand inside one. The loop ends
        // before the end of the text, which is therefore checked separately.
        for (int i = 0; i < text.Length; i = TextSteps.Next(text, i))
            Check(i);
        Check(text.Length);

        void Check(int index)
        {
            var caret = layout.CaretAt(index);
            // One pixel below the top edge, so that the point is clearly inside the line.
            int found = layout.IndexAt(new Vector2(caret.X, caret.Y + 1));
            // Compares positions instead of indexes, because two indexes can share one place where
            // the direction changes.
            Assert.Equal(caret, layout.CaretAt(found));
        }
    });

    [Fact]
    public void LongText_IsFittedToItsBox() => EngineThread.Run(() =>
    {
        var layout = LayOut("A line that is much too long for its box");
        var natural = layout.Size;
        Assert.False(layout.Overflows);
        (layout.Width, layout.Height, layout.LineSpacing) = (100, 30, 5);
        Assert.True(layout.Overflows);
        // The box alone doesn't change the size, and line spacing has no effect on a single line.
        Assert.Equal(natural, layout.Size);

        layout.Fit = TextFit.Ellipsis;
        Assert.InRange(layout.Size.X, 70, 100);
        Assert.StartsWith("A line", layout.Text[..layout.Lines[0].End]);

        layout.Fit = TextFit.Shrink;
        // Shrinking has to stop as soon as the text fits, so it nearly fills the width.
        Assert.InRange(layout.Size.X, 99, 100.01f);

        (layout.Wrap, layout.Height) = (true, 60);
        Assert.True(layout.Lines.Count > 1);
        Assert.InRange(layout.Size.Y, 40, 60);

        layout.Fit = TextFit.Ellipsis;
        Assert.Equal(2, layout.Lines.Count);
        Assert.True(layout.Lines[^1].End < layout.Text.Length);

        (layout.Fit, layout.Align, layout.VerticalAlign) = (TextFit.Overflow, HorizontalAlign.Right, VerticalAlign.Bottom);
        var last = layout.Lines[^1];
        // Right and bottom alignment put the end of the last line into the corner of the box. The
        // lines that the ellipsis cut off before are back, so the text sticks out at the top.
        Assert.Equal(new Vector2(100, 60), new Vector2(last.X + last.Width, last.Y + last.Height), new Near());
    });

    [Fact]
    public void LinksAndImages_HavePositions() => EngineThread.Run(() =>
    {
        var layout = new TextLayout { PictureSize = _ => new Vector2(30, 40) };
        layout.SetRuns(RichText.Parse("go <a href='door'>here</a> [img]key[/img]<img src='b' width='8' height='9'/>", plain));
        // Index 5 is the "r" of "here" in "go here ", so this position is inside the link.
        var middle = layout.CaretAt(5);
        Assert.Equal("door", layout.LinkAt(new Vector2(middle.X, middle.Y + 5)));
        Assert.Null(layout.LinkAt(new Vector2(2, middle.Y + 5)));
        Assert.Null(layout.LinkAt(new Vector2(middle.X, -1)));

        var pictures = new List<PicturePosition>();
        layout.AddPictures(pictures);
        Assert.Equal(["key", "b"], pictures.Select(picture => picture.Picture.Key));
        // The first picture names no size of its own, so it gets the one from PictureSize.
        Assert.Equal((30, 40), (pictures[0].Area.Width, pictures[0].Area.Height));
        Assert.Equal(pictures[0].Area.Right, pictures[1].Area.X, 0.01f);
        Assert.True(layout.Size.Y >= 40);
    });

    [Fact]
    public void UnchangedText_KeepsItsVersionWithoutAllocating() => EngineThread.Run(() =>
    {
        var layout = LayOut("Nothing new, 火");
        var mesh = new Mesh();
        layout.AddTo(mesh, default);
        int version = layout.Version;
        layout.SetText("Nothing new, 火", plain);
        layout.Width = float.PositiveInfinity;
        Assert.Equal(version, layout.Version);

        long allocated = 0;
        // Only the last round counts, since each one overwrites the result. The earlier rounds let
        // buffers and caches grow. The text changes every time, so the last round can't pass by
        // skipping the layout.
        for (int i = 0; i < 3; i++)
        {
            long before = GC.GetAllocatedBytesForCurrentThread();
            layout.SetText(i % 2 == 0 ? "Another one, 火" : "Nothing new, 火", plain);
            mesh.Clear();
            layout.AddTo(mesh, default);
            _ = layout.Version;
            allocated = GC.GetAllocatedBytesForCurrentThread() - before;
        }
        Assert.Equal(0, allocated);
        Assert.NotEqual(version, layout.Version);
    });

    [Fact]
    public void StackedMarks_AreLimited() => EngineThread.Run(() =>
    {
        const char mark = '\u0E49';
        // Each glyph is a quad of four vertices. A second mark still adds one, but from some
        // number up to 6, further marks add none. Otherwise, a single letter could fill the mesh.
        Assert.Equal(Quads(6), Quads(300));
        Assert.Equal(1, Quads(2) - Quads(1));

        static int Quads(int marks)
        {
            var mesh = new Mesh();
            LayOut("\u0E01" + new string(mark, marks)).AddTo(mesh, default);
            return mesh.VertexCount / 4;
        }
    });

    [Fact]
    public void FullGlyphAtlas_IsRebuilt() => EngineThread.Run(() =>
    {
        var mesh = new Mesh();
        var first = LayOut("a");
        first.AddTo(mesh, default);
        int version = first.Version;
        // Every size needs new glyph images, which fills the atlas until it's rebuilt. The first
        // layout shows this by a new version, because the places of its glyphs are outdated. The
        // upper limit ends the loop if that never happens, and the assertion below then fails.
        for (int size = 60; first.Version == version && size < 250; size++)
        {
            Clock.NextFrame();
            LayOut("ABCDEFGHIJKLMNOPQRSTUVWXYZ 0123456789 abcdefghijklmnopqrstuvwxyz", size).AddTo(mesh, default);
        }
        Assert.NotEqual(version, first.Version);
        Assert.Equal(4096, Screen.Gpu.Globals.GetTexture("_GlyphAtlas")!.Width);

        mesh.Clear();
        first.AddTo(mesh, default);
        Assert.Equal(4, mesh.VertexCount);
    });

    [Fact]
    public void MissingOrDamagedFont_IsReportedOnce() => EngineThread.Run(() =>
    {
        using var lines = new CapturedLog();
        Assert.False(Fonts.Register("Broken", [1, 2, 3, 4]));
        Assert.False(Fonts.Register("Gone", "no/such/file.ttf"));
        // An unknown font is replaced by another one, so the text still has a width. Three
        // layouts, one of them bold, may add only one message to the two from Register.
        for (int i = 0; i < 3; i++)
            Assert.True(LayOut("text", plain with { Font = "Nowhere", Bold = i == 1 }).Size.X > 0);
        Assert.Equal(3, lines.Count);
        Assert.All(["Broken", "Gone", "Nowhere"], name => Assert.Contains(lines, line => line.Contains($"\"{name}\"")));
    });

    [Fact]
    public void RegisteredFont_IsUsedUntilUnregistered() => EngineThread.Run(() =>
    {
        // The name isn't registered yet, so this measures the replacement font. The same layout
        // must later notice both the registration and its end without a new SetText.
        var layout = LayOut("text", plain with { Font = "Ours" });
        float before = layout.Size.X;
        Assert.True(Fonts.Register("Ours", File.ReadAllBytes(Path.Combine(Folders.Packaged, "fonts", "AveriaSerifGWF-Regular.ttf"))));
        float ours = layout.Size.X;
        Assert.Equal(LayOut("text", plain with { Font = "averia serif gwf" }).Size.X, ours);
        Assert.NotEqual(before, ours);
        Fonts.Unregister("Ours");
        Assert.Equal(before, layout.Size.X);
    });

    /// <summary>Long names of players are shrunk until they fit, which can result in a tiny font.</summary>
    [Fact]
    public void ExtremeFontSizes_CauseNoErrors() => EngineThread.Run(() =>
    {
        var mesh = new Mesh();
        foreach (float size in new[] { 0.01f, 0, float.NaN, float.PositiveInfinity, 1e9f })
            LayOut("tiny", size).AddTo(mesh, default);
        // All 100,000 letters share a width of 100, which leaves 0.001 for each. The test passes
        // if nothing throws.
        var name = LayOut(new string('m', 100_000));
        (name.Fit, name.Width, name.Height) = (TextFit.Shrink, 100, 20);
        name.AddTo(mesh, default);
    });

    static TextLayout LayOut(string text, float size = 20) => LayOut(text, plain with { Size = size });

    static TextLayout LayOut(string text, TextStyle style)
    {
        var layout = new TextLayout();
        layout.SetText(text, style);
        return layout;
    }

    sealed class Near : IEqualityComparer<Vector2>
    {
        public bool Equals(Vector2 a, Vector2 b) => Vector2.Distance(a, b) < 0.01f;

        /// <summary>
        /// Vectors that count as equal must have equal hash codes, and with a tolerance only a
        /// constant guarantees that.
        /// </summary>
        public int GetHashCode(Vector2 value) => 0;
    }
}
