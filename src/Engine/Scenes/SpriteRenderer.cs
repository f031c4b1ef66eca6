/*
 * Draws a sprite as one or more quads in a mesh in local space. The setters of the sprite, colour,
 * size and tiling go through Change, which marks the mesh as outdated. Bounds and GetMesh call
 * Build first, so several changes in a row cost a single rebuild.
 */
using System.Numerics;
using Engine.Graphics;

namespace Engine.Scenes;

/// <summary>Shows a sprite, which can be tiled.</summary>
[ForScripts]
public sealed class SpriteRenderer : Renderer
{
    readonly Mesh mesh = new();
    Sprite? sprite;
    Color color = Color.White;
    Vector2? size;
    bool tiled;
    /// <summary>
    /// Starts as true so that the first Build fills the mesh and its bounds.
    /// </summary>
    bool changed = true;
    Bounds meshBounds;

    public Sprite? Sprite
    {
        get => sprite;
        set => Change(ref sprite, value);
    }

    /// <summary>The tag of the atlas and the name of the sprite, if <see cref="Sprite"/> isn't set.</summary>
    public string AtlasTag { get; set; } = "";

    public string SpriteName { get; set; } = "";

    public Color Color
    {
        get => color;
        set => Change(ref color, value);
    }

    /// <summary>The size in local units. Null means the sprite's size.</summary>
    public Vector2? Size
    {
        get => size;
        set => Change(ref size, value);
    }

    /// <summary>Whether the sprite is repeated instead of stretched.</summary>
    public bool Tiled
    {
        get => tiled;
        set => Change(ref tiled, value);
    }

    public override Bounds? Bounds
    {
        get
        {
            Build();
            return meshBounds.Transform(Transform.World);
        }
    }

    protected override Material DefaultMaterial => PlainMaterial;

    protected internal override Mesh? GetMesh(Camera camera, out Matrix4x4 world)
    {
        world = Transform.World;
        if (sprite == null)
            return null;
        Build();
        // The default material is shared by renderers, so the texture goes into this renderer's
        // own values, which override those of the material.
        Values().Set(MainTexture, sprite.Texture);
        return mesh;
    }

    protected override void OnWake()
    {
        if (sprite != null || AtlasTag == "")
            return;
        // The callback may run later, so a sprite that was set in the meantime is kept. A missing
        // atlas or an unknown name leaves the sprite null.
        SpriteAtlas.Request(AtlasTag, atlas => Sprite ??= atlas?.Find(SpriteName));
    }

    protected override void OnDestroy() => mesh.Dispose();

    void Change<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        changed = true;
    }

    void Build()
    {
        if (!changed)
            return;
        changed = false;
        mesh.Clear();
        if (sprite == null)
            return;
        var totalSize = size ?? sprite.Size;
        // Without tiling, a single tile fills the whole area, which stretches the sprite. With
        // tiling, a sprite of 2x1 units and a size of 5x1 give 3 columns, the last of which
        // AddTile crops.
        var tile = tiled ? sprite.Size : totalSize;
        // Puts the pivot at the local origin: with a width of 5 and a pivot of 0.5, x runs from
        // -2.5 to 2.5.
        var start = -sprite.Pivot * totalSize;
        meshBounds = new Bounds(new Vector3(start, 0), new Vector3(start + totalSize, 0));

        // Tolerate rounding errors, which would otherwise add another tile.
        int columns = (int)MathF.Ceiling(totalSize.X / tile.X - 0.001f);
        int rows = (int)MathF.Ceiling(totalSize.Y / tile.Y - 0.001f);
        for (int row = 0; row < rows; row++)
        {
            for (int column = 0; column < columns; column++)
                AddTile(sprite, start + tile * new Vector2(column, row), tile, start + totalSize);
        }
    }

    /// <summary>Adds a tile, which is cropped at the end of the area.</summary>
    void AddTile(Sprite sprite, Vector2 start, Vector2 tile, Vector2 end)
    {
        var visible = sprite.Visible;
        var from = start + visible.From * tile;
        var full = start + visible.To * tile;
        var to = Vector2.Min(full, end);
        // Only a trimmed border of this tile lies within the area, so there is nothing to draw.
        // This also keeps the division below from dividing by zero.
        if (to.X <= from.X || to.Y <= from.Y)
            return;
        // Cuts the texture by the same share as the quad, so that a cropped tile isn't squeezed.
        // In the example above, an untrimmed third tile would span 1.5 to 3.5 but ends at 2.5, so
        // the fraction is 0.5.
        var fraction = (to - from) / (full - from);
        var corners = sprite.Corners;
        uint packed = color.Packed;
        mesh.AddQuad(
            new Vertex(new Vector3(from.X, to.Y, 0), corners.At(0, fraction.Y), packed),
            new Vertex(new Vector3(to, 0), corners.At(fraction.X, fraction.Y), packed),
            new Vertex(new Vector3(to.X, from.Y, 0), corners.At(fraction.X, 0), packed),
            new Vertex(new Vector3(from, 0), corners.At(0, 0), packed));
    }
}
