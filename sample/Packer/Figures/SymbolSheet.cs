using Engine.Assets;
using Engine.Graphics;
using SkiaSharp;

namespace Packer.Figures;

/// <summary>Puts many drawings into one picture, each once.</summary>
/// <param name="near">Seen from close by: a face that talks shall be sharp on a large screen.</param>
sealed class SymbolSheet(SvgArt art, bool near)
{
    readonly float scale = near ? 1.5f : 0.9f;

    /// <summary>So far apart that neighbours don't shine through when the picture is shown small.</summary>
    const int Gap = 6;

    /// <summary>Places are whole numbers of it: a drawing's smaller copies look the same wherever it lies, whatever is drawn beside it.</summary>
    const int Step = 4;

    readonly Dictionary<SourceFile, Place> places = [];
    int width;
    int height;

    /// <summary>A drawing's rectangle in its own coordinates, and where it lies on the sheet.</summary>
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

    /// <summary>Finds a place for each.</summary>
    public void Arrange()
    {
        var sizes = places.ToDictionary(place => place.Key, place => SizeOf(place.Value.Picture.CullRect));
        double area = sizes.Values.Sum(size => (double)size.Width * size.Height);
        int widest = sizes.Values.Select(size => size.Width + Gap).DefaultIfEmpty().Max();
        width = 64;
        while (width * width < area || width < widest)
            width *= 2;
        var sheet = new SheetPlaces(width - Gap);
        foreach (var (drawing, size) in sizes.OrderByDescending(size => size.Value.Height))
        {
            var (x, y) = sheet.Take(size.Width, size.Height);
            places[drawing] = places[drawing] with { X = x + Gap, Y = y + Gap };
        }
        height = (sheet.Height + Gap + 3) / 4 * 4;
    }

    public byte[] ToAsset()
    {
        using var surface = Raster.CreateSurface(width, height);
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
        FillClear(sheet.Pixels);

        // Pictures that repeat are kept in smaller copies too, so that distant figures don't flicker.
        return PictureReader.Pack(sheet.ToPng(), TextureWrap.Repeat);
    }

    /// <summary>With the gap to its neighbours.</summary>
    (int Width, int Height) SizeOf(SKRect box) => (Steps(box.Width), Steps(box.Height));

    int Steps(float length) => ((int)MathF.Ceiling(length * scale) + Gap + Step - 1) / Step * Step;

    /// <summary>Outlines fade into what surrounds them, which therefore gets their colour.</summary>
    void FillClear(byte[] pixels)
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
