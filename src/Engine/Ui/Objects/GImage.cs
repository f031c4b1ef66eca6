/*
 * Shows a package image through an ImageDisplay, which is both the object's display object and the
 * target of the fill properties. Show sets the size at once and requests the texture, which the
 * callback passes to the display.
 */
using Engine.Graphics;

namespace Engine.Ui;

/// <summary>An image from a package.</summary>
[ForScripts]
public class GImage : GObject
{
    readonly ImageDisplay image;

    public GImage() : this(new ImageDisplay())
    {
    }

    /// <param name="image">The display object. Subclasses can provide their own.</param>
    protected GImage(ImageDisplay image) : base(image)
    {
        this.image = image;
        Touchable = false;
    }

    public UITexture? Texture { get => image.Texture; set => image.Texture = value; }

    public FillMethod FillMethod { get => image.FillMethod; set => image.FillMethod = value; }

    public FillOrigin FillOrigin { get => image.FillOrigin; set => image.FillOrigin = value; }

    public bool FillClockwise { get => image.FillClockwise; set => image.FillClockwise = value; }

    public float FillAmount { get => image.FillAmount; set => image.FillAmount = value; }

    public void SetOutline(Color? color, float width = 1) => image.SetOutline(color, width);

    public override void Read(UINode node)
    {
        base.Read(node);
        // The current values serve as defaults, so attributes missing from the node leave the
        // image as it was.
        Color = node.Color("color", Color);
        FillMethod = node.Choice("fill", FillMethod);
        FillOrigin = node.Choice("fillFrom", FillOrigin);
        FillClockwise = node.Flag("clockwise", FillClockwise);
        FillAmount = node.Number("fillAmount", FillAmount);
    }

    internal void Show(PackageItem item)
    {
        PackageItem = item;
        Size = item.Size;
        UIHost.Current.LoadTexture(item, (_, texture) =>
        {
            // The texture can arrive after the image was disposed, and then it must not reach the
            // display.
            if (!Disposed)
                image.Show(texture, item);
        });
    }
}
