using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Engine.Assets;

/// <summary>Sprite atlases: JSON that says where each sprite lies in which picture (see <see cref="AtlasText"/>).</summary>
sealed class AtlasReader : AssetReader
{
    public override object Decode(string name, byte[] bytes, AssetParts parts)
    {
        var atlas = AssetJson.Read<AtlasText>(bytes);
        foreach (string texture in atlas.Textures)
            parts.Add(texture);
        foreach (var (sprite, place) in atlas.Sprites)
        {
            if (place.Texture < 0 || place.Texture >= atlas.Textures.Count)
                throw new AssetException($"the sprite \"{sprite}\" has no texture", sprite);
        }
        return atlas;
    }

    public override object Finish(object decoded, AssetParts parts)
    {
        var atlas = (AtlasText)decoded;
        var textures = atlas.Textures.ConvertAll(parts.Get<Texture>);
        var sprites = new List<Sprite>(atlas.Sprites.Count);
        foreach (var (name, place) in atlas.Sprites)
        {
            if (textures[place.Texture] is not { } texture)
                continue;
            sprites.Add(new Sprite(texture, place.Area)
            {
                Name = name,
                Rotated = place.Rotated,
                SourceSize = place.SourceSize,
                Offset = place.Offset,
                Pivot = place.Pivot,
                PixelsPerUnit = atlas.PixelsPerUnit,
            });
        }
        return new SpriteAtlas(sprites);
    }
}

/// <summary>An atlas as its file tells it.</summary>
public sealed record AtlasText
{
    public List<string> Textures { get; init; } = [];

    public float PixelsPerUnit { get; init; } = 100;

    public Dictionary<string, AtlasPlace> Sprites { get; init; } = [];
}

/// <summary>Where a sprite lies; the members are those of <see cref="Sprite"/>.</summary>
public sealed record AtlasPlace
{
    /// <summary>The number of its texture in the atlas's list.</summary>
    public int Texture { get; init; }

    public Box Area { get; init; }

    public bool Rotated { get; init; }

    public Vector2? SourceSize { get; init; }

    public Vector2 Offset { get; init; }

    public Vector2 Pivot { get; init; } = new(0.5f);
}
