/*
 * Fills the window with 500 overlapping icons in a single minimap image. OpenWindows goes through
 * the grid row by row, AddIcon appends four corners for each icon to a shared list, and the image
 * gets that list with one texture.
 */
using System.Numerics;
using Engine.Ui;
using Game;

namespace Play.Scenes;

/// <summary>The icons of a minimap. They are drawn as one image, in which later icons cover earlier ones.</summary>
public sealed class Signs : WindowScene
{
    const int Columns = 25;
    const int Rows = 20;
    /// <summary>
    /// Rows are only 34 apart, so each icon's square reaches 14 into the next row.
    /// </summary>
    const float IconSize = 48;

    static readonly string[] things = ["axe", "berries", "mushroom", "gold", "key", "fish"];

    protected override void OpenWindows()
    {
        var corners = new LinkedList<GMinimapImage.MeshInfo>();
        // Ends up as the last icon's texture, whose whole atlas serves the entire image. The
        // things must therefore share one atlas.
        UITexture? shown = null;
        for (int i = 0; i < Columns * Rows; i++)
        {
            var thing = UIPackage.GetItemByUrl($"ui://Resources/{things[i % things.Length]}")!;
            shown = thing.Owner.LoadTexture(thing);
            AddIcon(corners, new Vector2(60 + i % Columns * 48, 40 + i / Columns * 34), shown);
        }
        GRoot.Instance.AddChild(new GMinimapImage
        {
            Size = GRoot.Instance.Size,
            Texture = shown!.Whole,
            customMeshInfo = corners,
        });
    }

    static void AddIcon(LinkedList<GMinimapImage.MeshInfo> corners, Vector2 middle, UITexture picture)
    {
        ReadOnlySpan<Vector2> relativeCorners = [new(0, 0), new(1, 0), new(0, 1), new(1, 1)];
        foreach (var position in relativeCorners)
        {
            // The atlas doesn't contain the transparent edges.
            var point = picture.Content.Position + position * picture.Content.Size;
            // If the content starts at 8 of 64 pixels, the corner lies (8 / 64 - 0.5) * 48 = -18
            // from the middle.
            var cornerPosition = middle + (point / picture.OriginalSize - new Vector2(0.5f)) * IconSize;
            var uv = picture.UvAt(point);
            var corner = new GMinimapImage.MeshInfo();
            corner.SetArgs(middle, cornerPosition.X, cornerPosition.Y, uv.X, uv.Y, priority: 1);
            corners.AddLast(corner);
        }
    }
}
