using System.Numerics;
using Engine.Assets;
using Engine.Graphics;

namespace Packer.Steps;

/// <summary>
/// Makes colour cubes from "art/cubes.json". These images replace each colour by another one. They have 32 squares with
/// increasing blue, each with red from left to right and green from bottom to top.
/// </summary>
sealed class ColorCubes : Step
{
    const int Side = 32;

    static readonly Vector3 brightness = new(0.30f, 0.59f, 0.11f);

    public override IEnumerable<Job> Find(SourceFolder content) =>
        content.Files.Where(file => file.Path == "art/cubes.json").Select(file => new Job(file.Path, [file], output =>
        {
            foreach (var (name, change) in file.Read<Dictionary<string, Change>>())
            {
                byte[] picture = PictureReader.Pack(Draw(change));
                output.AddAsset($"Effect/1000/Textures/{name}_cube.png", AssetKind.Picture, picture);
            }
        }));

    static Picture Draw(Change change)
    {
        byte[] pixels = new byte[Side * Side * Side * 4];
        for (int i = 0; i < Side * Side * Side; i++)
        {
            int x = i % (Side * Side);
            var old = new Vector3(x % Side, Side - 1 - i / (Side * Side), x / Side) / (Side - 1);
            var changed = change.Apply(old) * 255 + new Vector3(0.5f);
            new byte[] { (byte)changed.X, (byte)changed.Y, (byte)changed.Z, 255 }.CopyTo(pixels, i * 4);
        }
        return new Picture(Side * Side, Side, pixels);
    }

    /// <param name="Warmth">The amount of red that is added to all colours. The amount of blue is 1.6 times as large.</param>
    sealed record Change(float Saturation = 1, float Contrast = 1, float Warmth = 0)
    {
        public Vector3 Apply(Vector3 color)
        {
            var grey = new Vector3(Vector3.Dot(color, brightness));
            var vivid = Vector3.Lerp(grey, color, Saturation);

            // Contrast doesn't change medium colours, and the result can't be darker than black.
            var changed = (vivid - new Vector3(0.4f)) * Contrast + new Vector3(0.4f) + new Vector3(Warmth, 0, Warmth * 1.6f);
            return Vector3.Clamp(changed, Vector3.Zero, Vector3.One);
        }
    }
}
