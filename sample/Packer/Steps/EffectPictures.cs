using Engine.Assets;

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
            var drawing = new SvgArt(palette).Draw(file);
            byte[] picture = PictureReader.Pack(Raster.Draw(drawing).ToPng());
            foreach (string assets in targets)
                output.AddAsset($"{assets}Textures/{name}.png", AssetKind.Picture, picture);
        }));
    }
}
