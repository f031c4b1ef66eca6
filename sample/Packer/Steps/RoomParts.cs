using System.Numerics;
using Engine;
using Engine.Assets;
using Engine.Graphics;
using SkiaSharp;

namespace Packer.Steps;

/// <summary>Combines the walls and doors of the dungeon into one image, from which its rooms take them.</summary>
sealed class RoomParts : Step
{
    const string Target = "RoguelikeRoomData/1000/Textures/room";

    /// <summary>Pixels per unit of a drawing. A unit of the world is 87 units in the drawings, and 100 pixels in the image.</summary>
    const float PixelsPerUnit = 100 / 87f;

    const int Width = 1024;

    /// <summary>The space between drawings, so that no part shows the edge of its neighbour.</summary>
    const int Gap = 10;

    public override IEnumerable<Job> Find(SourceFolder content)
    {
        var palette = SvgArt.FindPalette(content);
        SourceFile[] drawings = [.. content.In("art/cellar/", ".svg")];
        if (drawings.Length > 0)
            yield return new Job(Target, [.. drawings, palette], output => Draw(drawings, new SvgArt(palette), output));
    }

    static void Draw(SourceFile[] drawings, SvgArt art, JobOutput output)
    {
        var atlas = new AtlasText { Textures = { "room.png" } };
        var pictures = drawings.ToDictionary(file => Path.GetFileNameWithoutExtension(file.Path), art.Draw);
        var places = new SheetLayout(Width - Gap);
        foreach (var (name, picture) in pictures.OrderByDescending(part => part.Value.CullRect.Height))
        {
            var box = picture.CullRect;
            var (width, height) = ((int)MathF.Ceiling(box.Width * PixelsPerUnit), (int)MathF.Ceiling(box.Height * PixelsPerUnit));
            var (x, y) = places.Take(width + Gap, height + Gap);
            atlas.Sprites[name] = new AtlasSprite
            {
                Area = new Box(x + Gap, y + Gap, width, height),
                Pivot = new Vector2(-box.Left * PixelsPerUnit / width, 1 + box.Top * PixelsPerUnit / height),
            };
        }
        using var surface = Raster.CreateSurface(Width, places.Height + Gap);
        foreach (var (name, place) in atlas.Sprites)
        {
            var matrix = SKMatrix.CreateScaleTranslation(
                PixelsPerUnit, PixelsPerUnit,
                place.Area.X - pictures[name].CullRect.Left * PixelsPerUnit, place.Area.Y - pictures[name].CullRect.Top * PixelsPerUnit);
            surface.Canvas.DrawPicture(pictures[name], in matrix);
        }
        output.AddAsset(Target + ".png", AssetKind.Picture, PictureReader.Pack(Raster.Read(surface)));
        output.AddAsset(Target + ".spriteatlas", AssetKind.Atlas, Json.Write(atlas));
    }
}
