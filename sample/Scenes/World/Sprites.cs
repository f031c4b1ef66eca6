/*
 * Shows that sprites cut from one texture in different ways come out alike. Atlas draws the flag
 * twice and describes three sprites on that texture, which Build finds by name and stands in a
 * row. Meadow.Frame outlines them, so that a wrong size or offset would show. Tiles and a line
 * that gets thinner complete the scene.
 */
using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Scenes;

/// <summary>
/// Sprites from an atlas (upright, rotated and trimmed ones look the same), tiles that are cut at the end, stretched and
/// mirrored sprites, and lines.
/// </summary>
public sealed class Sprites : TestScene
{
    protected override void Build()
    {
        Meadow.AddCamera(distance: 8);
        var atlas = Atlas();
        string[] names = ["upright", "turned", "trimmed"];
        for (int i = 0; i < names.Length; i++)
            Meadow.Frame(Meadow.Stand(atlas.Find(names[i])!, -3.4f + i * 1.3f, 1));

        var mirrored = Meadow.Stand(atlas.Find("turned")!, 0.5f, 1);
        // The frame is a child and symmetric about the pivot, so it still fits after mirroring.
        mirrored.Transform.LocalScale = new Vector3(-1, 1, 1);
        mirrored.Color = Ink.Of("#ffc8a0");
        Meadow.Frame(mirrored);
        var stretched = Meadow.Stand(atlas.Find("upright")!, 2.5f, 1);
        // Set before the call of Frame, which reads the size only once.
        stretched.Size = new Vector2(2, 1);
        Meadow.Frame(stretched);

        Meadow.Lay(Ink.Paving(), -1.8f, -1.6f, new Vector2(3.5f, 1.75f));
        Lines();
    }

    /// <summary>
    /// The same flag three times: unchanged, rotated clockwise by 90 degrees, and without its transparent edges.
    /// </summary>
    static SpriteAtlas Atlas()
    {
        var drawn = Ink.Draw(320, 128, canvas =>
        {
            Flag(canvas);
            canvas.Save();
            // The rotation applies first, then the shift: (x, y) lands at (256 - y, x). The area
            // of 100 x 128 thus fills x from 128 to 256 and y from 0 to 100, the box of "turned".
            canvas.Translate(128 + 128, 0);
            canvas.RotateDegrees(90);
            Flag(canvas);
            canvas.Restore();
        });
        var texture = drawn.Texture;
        var pivot = new Vector2(0.5f, 0);
        return new SpriteAtlas(
        [
            new Sprite(texture, new Box(0, 0, 100, 128)) { Name = "upright", Pivot = pivot },
            new Sprite(texture, new Box(128, 0, 128, 100)) { Name = "turned", Pivot = pivot, Rotated = true },
            new Sprite(texture, new Box(14, 10, 80, 118))
            {
                Name = "trimmed", Pivot = pivot, SourceSize = new Vector2(100, 128), Offset = new Vector2(14, 10),
            },
        ]);
    }

    /// <summary>
    /// Must stay within 100 x 128, outline included: the pole ends at 126, and half the line of 4
    /// reaches 128.
    /// </summary>
    static void Flag(SkiaSharp.SKCanvas canvas)
    {
        Ink.Shape(canvas, "#7c5a45", "M20 18 L30 18 L30 126 L20 126 Z", outline: 4);
        Ink.Shape(canvas, "#c8593c", "M30 20 C50 12 66 32 90 22 L78 44 L90 66 C66 76 50 56 30 64 Z", outline: 4);
    }

    static void Lines()
    {
        var path = new SceneObject("path").Add<LineRenderer>();
        (path.StartWidth, path.EndWidth) = (0.4f, 0.05f);
        (path.StartColor, path.EndColor) = (Ink.Of("#d59c45"), Ink.Of("#c8593c"));
        // The last point leaves the ground and rises to 0.8.
        path.Points = [new(0.6f, 0, -1.4f), new(1.3f, 0, -0.2f), new(2, 0, -1.4f), new(2.7f, 0, -0.2f), new(3.2f, 0.8f, -0.2f)];
    }
}
