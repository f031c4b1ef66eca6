using Engine.Assets;

namespace Packer.Steps;

/// <summary>Draws the images for particles, lights and rooms, with one pixel for each unit of the drawing.</summary>
sealed class EffectPictures : Step
{
    /// <summary>The asset folders for each folder of drawings. The client always loads a whole asset folder.</summary>
    static readonly Dictionary<string, string[]> targets = new()
    {
        // The first folder is for weather and lights, the second one for short effects.
        ["art/effects/"] = ["Effect/1000/Textures/", "Effect/1001/Textures/"],
        ["art/interior/"] = ["Interior/1000/Textures/"],
        ["art/map/"] = ["map/2000/"],
    };

    public override IEnumerable<Job> Find(SourceFolder content)
    {
        var palette = SvgArt.FindPalette(content);
        foreach (var (folder, destinations) in targets)
        {
            foreach (var file in content.In(folder, ".svg"))
            {
                yield return new Job(file.Path, [file, palette], output =>
                {
                    string name = Path.GetFileNameWithoutExtension(file.Path);
                    var drawing = new SvgArt(palette).Draw(file);
                    byte[] picture = PictureReader.Pack(Raster.Draw(drawing));
                    foreach (string assets in destinations)
                        output.AddAsset($"{assets}{name}.png", AssetKind.Picture, picture);
                });
            }
        }
    }
}
