namespace Engine.Scenes;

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
    /// Raised with a tag when an atlas is needed. A listener loads the atlas with this tag and passes it to the callback. If there
    /// is no such atlas, it passes null.
    /// </summary>
    public static event Action<string, Action<SpriteAtlas?>>? Requested;

    public Sprite? Find(string name) => sprites.GetValueOrDefault(name);

    public static void Request(string tag, Action<SpriteAtlas?> callback)
    {
        if (Requested == null)
            Log.Warning($"The sprite atlas \"{tag}\" can't be loaded: nothing handles such requests");
        Requested?.Invoke(tag, callback);
    }
}
