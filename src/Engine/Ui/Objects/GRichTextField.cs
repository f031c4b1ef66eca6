using System.Numerics;
using Engine.Display;
using Engine.Text;

namespace Engine.Ui;

/// <summary>A text with markup, pictures from packages and links that can be clicked.</summary>
[ForScripts]
public class GRichTextField : GTextField
{
    readonly Container whole;
    readonly TextDisplay letters;
    readonly List<PicturePlace> places = [];
    readonly List<ImageDisplay> pictures = [];

    public GRichTextField() : this(new TextDisplay(), new Container { Opaque = true })
    {
    }

    GRichTextField(TextDisplay letters, Container whole) : base(letters, whole)
    {
        (this.letters, this.whole) = (letters, whole);
        whole.AddChild(letters);
        Layout.PictureSize = key => UIPackage.GetItemByUrl(key)?.Size ?? Vector2.Zero;
        OnClick.Add(FollowLink);
        On(UIEvent.TouchMove).Add(ShowHand);
    }

    /// <summary>The data is what the link names.</summary>
    public EventListener OnClickLink => On(UIEvent.ClickLink);

    protected override void Compose(string shown) => Layout.SetRuns(RichText.Parse(shown, TextFormat));

    protected override void Refresh()
    {
        base.Refresh();
        foreach (var picture in pictures)
            picture.Dispose();
        pictures.Clear();
        places.Clear();
        Layout.AddPictures(places);
        foreach (var (picture, area) in places)
        {
            if (UIPackage.GetItemByUrl(picture.Key) is not { } item)
                continue;
            var shown = new ImageDisplay
            {
                Position = new Vector2(area.X, area.Y),
                Size = new Vector2(area.Width, area.Height),
            };
            shown.Show(item.Owner.LoadTexture(item), item);
            pictures.Add(shown);
            whole.AddChild(shown);
        }
    }

    string? LinkUnder(EventContext context) => Layout.LinkAt(letters.GlobalToLocal(context.InputEvent.Position));

    void FollowLink(EventContext context)
    {
        if (LinkUnder(context) is { } link)
            Bubble(UIEvent.ClickLink, link);
    }

    void ShowHand(EventContext context) => Cursor = LinkUnder(context) == null ? null : CursorShape.Hand;
}
