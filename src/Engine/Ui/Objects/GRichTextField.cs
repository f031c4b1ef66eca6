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
        PutPicturesAway();
        places.Clear();
        Layout.AddPictures(places);
        foreach (var (picture, area) in places)
        {
            if (TakePicture(picture.Key) is not { } shown)
                continue;
            Place(shown, new Vector2(area.X, area.Y), new Vector2(area.Width, area.Height));
            pictures.Add(shown);
            whole.AddChild(shown);
        }
    }

    /// <summary>What shows the picture of a key, or none: then its place stays empty.</summary>
    protected virtual ImageDisplay? TakePicture(string key)
    {
        if (UIPackage.GetItemByUrl(key) is not { } item)
            return null;
        var shown = new ImageDisplay();
        shown.Show(item.Owner.LoadTexture(item), item);
        return shown;
    }

    /// <param name="room">What the text leaves free for it.</param>
    protected virtual void Place(ImageDisplay picture, Vector2 position, Vector2 room) => (picture.Position, picture.Size) = (position, room);

    protected virtual void PutAway(ImageDisplay picture) => picture.Dispose();

    protected void PutPicturesAway()
    {
        pictures.ForEach(PutAway);
        pictures.Clear();
    }

    string? LinkUnder(EventContext context) => Layout.LinkAt(letters.GlobalToLocal(context.InputEvent.Position));

    void FollowLink(EventContext context)
    {
        if (LinkUnder(context) is { } link)
            Bubble(UIEvent.ClickLink, link);
    }

    void ShowHand(EventContext context) => Cursor = LinkUnder(context) == null ? null : CursorShape.Hand;
}
