/*
 * Turns an atlas file into a SpriteAtlas in two steps. Decode parses the text, registers the
 * textures as required parts and checks the texture index of each sprite. Finish receives the same
 * AtlasText, fetches the textures, and builds a Sprite for each entry whose texture is there.
 */
using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Engine.Assets;

/// <summary>Reads sprite atlases from JSON. See <see cref="AtlasText"/>.</summary>
sealed class AtlasReader : AssetReader
{
    public override object Decode(string name, byte[] bytes, AssetParts parts)
    {
        var atlas = AssetJson.Read<AtlasText>(bytes);
        foreach (string texture in atlas.Textures)
            parts.Add(texture);
        // With two textures, only the indexes 0 and 1 pass. Finish relies on this when it indexes
        // its list without a check.
        foreach (var (sprite, location) in atlas.Sprites)
        {
            if (location.Texture < 0 || location.Texture >= atlas.Textures.Count)
                throw new AssetException($"the sprite \"{sprite}\" has no texture", sprite);
        }
        return atlas;
    }

    public override object Finish(object decoded, AssetParts parts)
    {
        var atlas = (AtlasText)decoded;
        // Textures that couldn't be loaded stay in the list as null, so the indexes of the others
        // don't shift.
        var textures = atlas.Textures.ConvertAll(parts.Get<Texture>);
        var sprites = new List<Sprite>(atlas.Sprites.Count);
        foreach (var (name, location) in atlas.Sprites)
        {
            // Only the sprites of a missing texture are left out; the others still get into the
            // atlas.
            if (textures[location.Texture] is not { } texture)
                continue;
            sprites.Add(new Sprite(texture, location.Area)
            {
                Name = name,
                Rotated = location.Rotated,
                SourceSize = location.SourceSize,
                Offset = location.Offset,
                Pivot = location.Pivot,
                PixelsPerUnit = atlas.PixelsPerUnit,
            });
        }
        return new SpriteAtlas(sprites);
    }
}

/// <summary>The content of an atlas file.</summary>
public sealed record AtlasText
{
    public List<string> Textures { get; init; } = [];

    public float PixelsPerUnit { get; init; } = 100;

    public Dictionary<string, AtlasSprite> Sprites { get; init; } = [];
}

/// <summary>A sprite's location in the atlas. See <see cref="Sprite"/> for the properties.</summary>
public sealed record AtlasSprite
{
    /// <summary>The index of the texture in the atlas's list.</summary>
    public int Texture { get; init; }

    public Box Area { get; init; }

    public bool Rotated { get; init; }

    public Vector2? SourceSize { get; init; }

    public Vector2 Offset { get; init; }

    public Vector2 Pivot { get; init; } = new(0.5f);
}
