/*
 * Shows images inside a text by rewriting quad tags to img tags before layout. The name in a tag
 * becomes the key for a display borrowed from EmojiPool, which gets it back on release.
 */
using System.Globalization;
using System.Numerics;
using System.Text.RegularExpressions;
using Engine.Kit;
using Engine.Text;
using Engine.Ui;

namespace Game;

/// <summary>
/// A text with inline images. Tags such as &lt;quad name=3 size=20 width=1/&gt; give the image's name, the line height that it
/// takes, and its width relative to that height.
/// </summary>
public sealed partial class EmojText : Widget<EmojText.Face>
{
    public string text { get => View.Text; set => View.Text = value; }

    public TextStyle Style { get => View.TextFormat; set => View.TextFormat = value; }

    /// <summary>The text field that is drawn.</summary>
    public sealed partial class Face : GRichTextField
    {
        public Face() => AutoSize = AutoSize.Shrink;

        public override void Dispose()
        {
            // Detaches the pooled displays before the base class disposes the field; a repeated
            // call skips this.
            if (!Disposed)
                RemoveImages();
            base.Dispose();
        }

        protected override void UpdateLayout(string shown) => base.UpdateLayout(Tag().Replace(shown, static tag =>
        {
            // Parsing can't fail, because the pattern admits only one to four digits.
            float size = float.Parse(tag.Groups["size"].ValueSpan, CultureInfo.InvariantCulture);
            // A width such as 1.2.3 matches the pattern but can't be parsed, which leaves 0. Size
            // 20 with width 1.5 reserves 30 by 20.
            _ = float.TryParse(tag.Groups["width"].ValueSpan, CultureInfo.InvariantCulture, out float width);
            return string.Create(
                CultureInfo.InvariantCulture, $"<img src='{tag.Groups["name"].ValueSpan}' width={size * width} height={size}/>");
        }));

        protected override ImageDisplay? CreateImage(string key) => EmojiPool.Instance.Get(key);

        protected override void Place(ImageDisplay picture, Vector2 position, Vector2 space)
        {
            var size = new Vector2(EmojiPool.Instance.size);
            // Centers the image at the pool's size, not the tag's: 20 in a space of 30 by 20
            // shifts x by 5, and the default offset of -3 adds 3 to y.
            base.Place(picture, position + (space - size) / 2 - new Vector2(0, EmojiPool.Instance.emojOffest), size);
        }

        protected override void ReleaseImage(ImageDisplay picture) => EmojiPool.Instance.Release(picture);

        [GeneratedRegex(@"<quad name=(?<name>[0-9]*) size=(?<size>[0-9]{1,4}) width=(?<width>[0-9.]{1,30})/>")]
        private static partial Regex Tag();
    }
}
