using Engine.Assets;
using Engine.Graphics;
using SkiaSharp;

namespace Packer.Figures;

/// <summary>Combines drawings into one image. Each is only included once.</summary>
/// <param name="near">Whether the figure is shown large and needs a higher resolution.</param>
sealed class SymbolSheet(SvgArt art, bool near)
{
    /// <summary>In pixels per unit of a drawing.</summary>
    readonly float scale = near ? 1.5f : 0.9f;

    /// <summary>The space between drawings, so that neighbours aren't visible when the image is scaled down.</summary>
    const int Gap = 6;

    /// <summary>
    /// Positions are multiples of this, so that the mipmaps of a drawing don't depend on its position and neighbours.
    /// </summary>
    const int Step = 4;

    readonly Dictionary<SourceFile, Place> places = [];
    int width;
    int height;

    /// <summary>Returns a drawing's rectangle in its own coordinates, and its position on the sheet.</summary>
    public (SKRect Box, SKRect Texture) Find(SourceFile drawing)
    {
        var (picture, x, y) = places[drawing];
        var box = picture.CullRect;
        return (box, new SKRect(
            (float)x / width, 1 - (float)y / height,
            (x + box.Width * scale) / width, 1 - (y + box.Height * scale) / height));
    }

    public void Add(SourceFile drawing)
    {
        if (!places.ContainsKey(drawing))
            places[drawing] = new Place(art.Draw(drawing), 0, 0);
    }

    /// <summary>Chooses the positions of all drawings.</summary>
    public void Arrange()
    {
        var sizes = places.ToDictionary(place => place.Key, place => SizeOf(place.Value.Picture.CullRect));
        double area = sizes.Values.Sum(size => (double)size.Width * size.Height);
        int widest = sizes.Values.Select(size => size.Width + Gap).DefaultIfEmpty().Max();
        width = 64;
        while (width * width < area || width < widest)
            width *= 2;
        var sheet = new SheetLayout(width - Gap);
        foreach (var (drawing, size) in sizes.OrderByDescending(size => size.Value.Height))
        {
            var (x, y) = sheet.Take(size.Width, size.Height);
            places[drawing] = places[drawing] with { X = x + Gap, Y = y + Gap };
        }
        height = (sheet.Height + Gap + Step - 1) / Step * Step;
    }

    /// <param name="size">The image's size, relative to the one for the best quality.</param>
    public byte[] ToAsset(float size = 1)
    {
        using var surface = Raster.CreateSurface((int)(width * size), (int)(height * size));
        surface.Canvas.Scale(size);
        foreach (var (picture, x, y) in places.Values)
        {
            surface.Canvas.Save();
            surface.Canvas.Translate(x, y);
            surface.Canvas.Scale(scale);
            surface.Canvas.Translate(-picture.CullRect.Left, -picture.CullRect.Top);
            surface.Canvas.DrawPicture(picture);
            surface.Canvas.Restore();
        }
        var sheet = Raster.Read(surface);
        ColorTransparentPixels(sheet.Pixels);

        // The image doesn't repeat, but only repeating textures get all mipmaps. Without them, distant figures would flicker.
        return PictureReader.Pack(sheet, TextureWrap.Repeat);
    }

    /// <summary>Returns the size of a drawing in pixels, with the space to its neighbours.</summary>
    (int Width, int Height) SizeOf(SKRect box) => (RoundUpToStep(box.Width), RoundUpToStep(box.Height));

    int RoundUpToStep(float length) => ((int)MathF.Ceiling(length * scale) + Gap + Step - 1) / Step * Step;

    /// <summary>Gives transparent pixels the colour of the outlines beside them, because scaling mixes both.</summary>
    void ColorTransparentPixels(byte[] pixels)
    {
        var ink = art["ink"];
        for (int i = 0; i < pixels.Length; i += 4)
        {
            if (pixels[i + 3] == 0)
                (pixels[i], pixels[i + 1], pixels[i + 2]) = (ink.Red, ink.Green, ink.Blue);
        }
    }

    readonly record struct Place(SKPicture Picture, int X, int Y);
}
