/*
 * Lays out text with markup and puts image displays into the spaces that the layout reserves for
 * them. Refresh rebuilds everything: the base class passes the text through UpdateLayout and fits
 * the size, then the old images are released and new ones are placed where the layout reports
 * them. Clicks and pointer moves ask the layout for the link under the pointer, to raise ClickLink
 * or to change the cursor.
 */
using System.Numerics;
using Engine.Display;
using Engine.Text;

namespace Engine.Ui;

/// <summary>Text with markup, images and clickable links.</summary>
[ForScripts]
public class GRichTextField : GTextField
{
    readonly Container container;
    readonly TextDisplay textDisplay;
    readonly List<PicturePosition> inlineImages = [];
    readonly List<ImageDisplay> pictures = [];

    public GRichTextField() : this(new TextDisplay(), new Container { Opaque = true })
    {
    }

    GRichTextField(TextDisplay textDisplay, Container container) : base(textDisplay, container)
    {
        (this.textDisplay, this.container) = (textDisplay, container);
        container.AddChild(textDisplay);
        // An image with an unknown URL takes up no space.
        Layout.PictureSize = key => UIPackage.GetItemByUrl(key)?.Size ?? Vector2.Zero;
        OnClick.Add(ClickLink);
        On(UIEvent.TouchMove).Add(UpdateCursor);
    }

    /// <summary>The event's data is the link's target.</summary>
    public EventListener OnClickLink => On(UIEvent.ClickLink);

    /// <summary>
    /// Placeholders are already filled in here, so markup in their values is parsed too.
    /// </summary>
    protected override void UpdateLayout(string shown) => Layout.SetRuns(RichText.Parse(shown, TextFormat));

    protected override void Refresh()
    {
        // This must come first, because the picture positions depend on the new runs and width.
        base.Refresh();
        RemoveImages();
        inlineImages.Clear();
        Layout.AddPictures(inlineImages);
        foreach (var (picture, area) in inlineImages)
        {
            if (CreateImage(picture.Key) is not { } shown)
                continue;
            Place(shown, new Vector2(area.X, area.Y), new Vector2(area.Width, area.Height));
            pictures.Add(shown);
            container.AddChild(shown);
        }
    }

    /// <summary>Returns the display of an inline image, or null to leave its space empty.</summary>
    protected virtual ImageDisplay? CreateImage(string key)
    {
        if (UIPackage.GetItemByUrl(key) is not { } item)
            return null;
        var shown = new ImageDisplay();
        shown.Show(item.Owner.LoadTexture(item), item);
        return shown;
    }

    /// <param name="space">The space for the image in the text.</param>
    protected virtual void Place(ImageDisplay picture, Vector2 position, Vector2 space) =>
        (picture.Position, picture.Size) = (position, space);

    /// <summary>
    /// RemoveImages calls this before it forgets the pictures. If an override of CreateImage reuses
    /// displays, this has to be overridden too, because it disposes them.
    /// </summary>
    protected virtual void ReleaseImage(ImageDisplay picture) => picture.Dispose();

    protected void RemoveImages()
    {
        pictures.ForEach(ReleaseImage);
        pictures.Clear();
    }

    string? FindLink(EventContext context) => Layout.LinkAt(textDisplay.GlobalToLocal(context.InputEvent.Position));

    void ClickLink(EventContext context)
    {
        if (FindLink(context) is { } link)
            Bubble(UIEvent.ClickLink, link);
    }

    void UpdateCursor(EventContext context) => Cursor = FindLink(context) == null ? null : CursorShape.Hand;
}
