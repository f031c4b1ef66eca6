using System.Globalization;
using System.Text.RegularExpressions;
using Engine.Kit;
using Engine.Text;
using Engine.Ui;

namespace Game;

/// <summary>
/// A text in which small pictures stand like letters, each where a tag such as &lt;quad name=3 size=20 width=1/&gt; is: the
/// picture's number, its height, and how many times wider than that it is.
/// </summary>
public sealed partial class EmojText : Widget<EmojText.Face>
{
    public string text { get => View.Text; set => View.Text = value; }

    public TextStyle Style { get => View.TextFormat; set => View.TextFormat = value; }

    /// <summary>What the core shows.</summary>
    public sealed partial class Face : GRichTextField
    {
        public Face() => AutoSize = AutoSize.Shrink;

        public override void Dispose()
        {
            if (!Disposed)
                PutPicturesAway();
            base.Dispose();
        }

        /// <summary>All but the tags is shown as it was written.</summary>
        protected override void Compose(string shown)
        {
            var runs = new List<TextRun>();
            int at = 0;
            foreach (Match tag in Tag().Matches(shown))
            {
                if (tag.Index > at)
                    runs.Add(new TextRun(shown[at..tag.Index], TextFormat));
                float size = float.Parse(tag.Groups["size"].ValueSpan, CultureInfo.InvariantCulture);
                _ = float.TryParse(tag.Groups["width"].ValueSpan, CultureInfo.InvariantCulture, out float width);
                runs.Add(new TextRun(new InlinePicture(tag.Groups["name"].Value, size * width, size), TextFormat));
                at = tag.Index + tag.Length;
            }
            if (at < shown.Length)
                runs.Add(new TextRun(shown[at..], TextFormat));
            Layout.SetRuns(runs);
        }

        protected override ImageDisplay? TakePicture(string key) => EmojiPool.Instance.Get(key);

        protected override void PutAway(ImageDisplay picture) => EmojiPool.Instance.Release(picture);

        [GeneratedRegex(@"<quad name=(?<name>\d*?) size=(?<size>\d+) width=(?<width>[\d.]+)/>")]
        private static partial Regex Tag();
    }
}
