using Engine.Assets;
using Engine.Graphics;
using SkiaSharp;

namespace Packer.Steps;

/// <summary>Each drawing in "art/effects" becomes a picture for particles and lights, a pixel for each of its units.</summary>
sealed class EffectPictures : Step
{
    const string Folder = "art/effects/";

    /// <summary>Weather and lights are in the one, passing effects in the other; each is loaded as a whole.</summary>
    static readonly string[] targets = ["Effect/1000/", "Effect/1001/"];

    public override IEnumerable<Job> Find(SourceFolder content)
    {
        var palette = SvgArt.FindPalette(content);
        return content.In(Folder, ".svg").Select(file => new Job(file.Path, [file, palette], output =>
        {
            string name = Path.GetFileNameWithoutExtension(file.Path);
            var drawing = new SvgArt(palette, new Dictionary<string, string>()).Draw(file);
            byte[] picture = PictureReader.Pack(Draw(drawing).ToPng());
            foreach (string assets in targets)
                output.AddAsset($"{assets}Textures/{name}.png", AssetKind.Picture, picture);
        }));
    }

    static unsafe Picture Draw(SKPicture drawing)
    {
        var box = drawing.CullRect;
        var info = new SKImageInfo((int)box.Width, (int)box.Height, SKColorType.Rgba8888, SKAlphaType.Premul);
        using var surface = SKSurface.Create(info);
        surface.Canvas.DrawPicture(drawing, -box.Left, -box.Top);
        byte[] pixels = new byte[info.BytesSize];
        fixed (byte* start = pixels)
            surface.ReadPixels(info.WithAlphaType(SKAlphaType.Unpremul), (nint)start, info.RowBytes, 0, 0);
        return new Picture(info.Width, info.Height, pixels);
    }
}
