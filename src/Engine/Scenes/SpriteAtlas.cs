namespace Engine.Scenes;

/// <summary>Sprites that share textures, by their names.</summary>
[ForScripts]
public sealed class SpriteAtlas
{
    readonly Dictionary<string, Sprite> sprites = [];

    public SpriteAtlas(IEnumerable<Sprite> sprites)
    {
        foreach (var sprite in sprites)
            this.sprites[sprite.Name] = sprite;
    }

    /// <summary>
    /// Asks for an atlas by its tag. Whoever knows where it is calls back, at once or later, with the atlas or null.
    /// </summary>
    public static event Action<string, Action<SpriteAtlas?>>? Requested;

    public Sprite? Find(string name) => sprites.GetValueOrDefault(name);

    public static void Request(string tag, Action<SpriteAtlas?> got)
    {
        if (Requested == null)
            Log.Warning($"Nobody knows where the sprite atlas \"{tag}\" is");
        Requested?.Invoke(tag, got);
    }
}
