using System.Text.RegularExpressions;
using System.Xml;
using System.Xml.Linq;
using Engine.Assets;
using Engine.Graphics;
using Engine.Ui;
using SkiaSharp;

namespace Packer.Steps;

/// <summary>
/// Each folder of "ui" is a package of windows: XML files of components, and a "package.json" that may name a folder of
/// drawings for its pictures, or some of them. The drawings' "theme.json" says what of them isn't stretched.
/// </summary>
sealed partial class UIPackages : Step
{
    const string Folder = "ui/";

    /// <summary>Drawn at twice the design's size, pictures stay sharp on large screens.</summary>
    const int PixelsPerUnit = 2;

    public override IEnumerable<Job> Find(SourceFolder content)
    {
        var palette = SvgArt.FindPalette(content);
        foreach (var files in content.In(Folder).GroupBy(file => file.Path.Split('/')[1]))
        {
            var settings = files.FirstOrDefault(file => file.Path.EndsWith("/package.json"));
            var (pictures, only) = settings?.Read<Settings>() ?? new Settings();
            // Only the folder itself: those in it can belong to another package.
            var drawings = pictures.Length == 0 ? []
                : content.In(pictures + "/").Where(file => file.Path.LastIndexOf('/') == pictures.Length
                    && only?.Contains(Path.GetFileNameWithoutExtension(file.Path)) != false).ToArray();
            yield return new Job(Folder + files.Key, [.. files, .. drawings, palette], output =>
                Pack(files.Key, [.. files], drawings, new SvgArt(palette, new Dictionary<string, string>()), output));
        }
    }

    static void Pack(string name, SourceFile[] files, SourceFile[] drawings, SvgArt art, JobOutput output)
    {
        var writer = new PackageWriter(name, PixelsPerUnit);
        var theme = drawings.FirstOrDefault(file => file.Path.EndsWith("/theme.json"))?.Read<Theme>() ?? new Theme();
        foreach (var file in drawings.Where(file => file.Path.EndsWith(".svg")))
        {
            string picture = Path.GetFileNameWithoutExtension(file.Path);
            float[]? slice = theme.Pictures.GetValueOrDefault(picture)?.Slice;
            writer.Add(new PackagePicture(
                picture, Rasterise(art.Draw(file)), slice is [var left, var top, var right, var bottom] ? new Margin(left, top, right, bottom) : null));
        }
        foreach (var file in files.Where(file => file.Path.EndsWith(".xml")))
        {
            foreach (var component in Parse(file, art).Elements())
                writer.Add(component);
        }
        var (description, atlases) = writer.Write();
        output.AddAsset($"UI/{name}/UISetting/{name}_fui.bytes", AssetKind.Data, description);
        foreach (var (atlas, picture) in atlases)
        {
            output.AddAsset($"UI/{name}/Textures/high/{name}_{atlas}", AssetKind.Picture, PictureReader.Pack(picture.ToPng()));
            output.AddAsset($"UI/{name}/Textures/low/{name}_{atlas}", AssetKind.Picture, PictureReader.Pack(Halve(picture).ToPng()));
        }
    }

    /// <summary>The file's components, with the palette's colours for their names.</summary>
    static XElement Parse(SourceFile file, SvgArt art)
    {
        string text = ColourName().Replace(file.Text, match => Colour(file, art, match.Groups[1].Value));
        try
        {
            return XElement.Parse(text);
        }
        catch (XmlException e)
        {
            throw file.Error(e.Message, e.LineNumber);
        }
    }

    static string Colour(SourceFile file, SvgArt art, string name)
    {
        try
        {
            var colour = art[name];
            return $"#{colour.Red:x2}{colour.Green:x2}{colour.Blue:x2}";
        }
        catch (KeyNotFoundException)
        {
            throw file.Error($"The palette has no colour \"{name}\"", "$" + name);
        }
    }

    static Picture Rasterise(SKPicture drawing)
    {
        var box = drawing.CullRect;
        var info = new SKImageInfo(
            (int)MathF.Ceiling(box.Width) * PixelsPerUnit, (int)MathF.Ceiling(box.Height) * PixelsPerUnit, SKColorType.Rgba8888, SKAlphaType.Premul);
        using var surface = SKSurface.Create(info);
        surface.Canvas.Scale(PixelsPerUnit);
        surface.Canvas.Translate(-box.Left, -box.Top);
        surface.Canvas.DrawPicture(drawing);
        using var image = surface.Snapshot();
        return ToPicture(image);
    }

    static Picture Halve(Picture picture)
    {
        using var image = SKImage.FromPixelCopy(
            new SKImageInfo(picture.Width, picture.Height, SKColorType.Rgba8888, SKAlphaType.Unpremul), picture.Pixels);
        using var surface = SKSurface.Create(new SKImageInfo(picture.Width / 2, picture.Height / 2, SKColorType.Rgba8888, SKAlphaType.Premul));
        surface.Canvas.DrawImage(
            image, SKRect.Create(picture.Width / 2, picture.Height / 2), new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
        using var half = surface.Snapshot();
        return ToPicture(half);
    }

    static unsafe Picture ToPicture(SKImage image)
    {
        var info = new SKImageInfo(image.Width, image.Height, SKColorType.Rgba8888, SKAlphaType.Unpremul);
        byte[] pixels = new byte[info.BytesSize];
        fixed (byte* start = pixels)
            image.ReadPixels(info, (nint)start, info.RowBytes, 0, 0);
        return new Picture(info.Width, info.Height, pixels);
    }

    [GeneratedRegex(@"\$([a-z]+(?:-dark|-light)?)")]
    private static partial Regex ColourName();

    /// <param name="Only">Names of drawings, if not all of the folder are wanted.</param>
    sealed record Settings(string Pictures = "", string[]? Only = null);

    sealed record Theme
    {
        public Dictionary<string, PictureText> Pictures { get; init; } = [];
    }

    sealed record PictureText
    {
        public float[]? Slice { get; init; }
    }
}
