using Engine.Graphics;
using Engine.Scenes;

namespace Engine.Assets;

/// <summary>
/// The other assets that an asset needs. References are relative to the asset's folder: "leaf.png" is in the same folder,
/// and "../ink.mat" in the parent folder. "oak.spriteatlas#crown" is a sprite of an atlas.
/// </summary>
public sealed class AssetParts(string owner)
{
    readonly HashSet<string> names = [];

    /// <summary>The full names of the required assets in the bundle.</summary>
    public IReadOnlyCollection<string> Names => names;

    /// <summary>Returns an asset that has already been loaded, by its full name.</summary>
    internal Func<string, object?> FindLoaded { get; set; } = _ => null;

    /// <exception cref="AssetException">The path leads out of the bundle.</exception>
    public void Add(string reference) => names.Add(FullName(reference));

    /// <summary>
    /// Returns an asset of the given type, or null if it couldn't be loaded. An image can also be used as a sprite.
    /// </summary>
    public object? Get(string reference, Type type)
    {
        object? asset = FindLoaded(FullName(reference));
        // The error has already been logged.
        if (asset == null)
            return null;
        if (type == typeof(Sprite))
        {
            asset = asset switch
            {
                SpriteAtlas atlas => atlas.Find(reference[(reference.IndexOf('#') + 1)..]),
                Texture texture => new Sprite(texture, texture.Area) { Name = reference },
                _ => null,
            };
        }
        if (type.IsInstanceOfType(asset))
            return asset;
        Log.Error($"{owner} can't use \"{reference}\", which isn't a {type.Name}");
        return null;
    }

    public T? Get<T>(string reference) where T : class => (T?)Get(reference, typeof(T));

    string FullName(string reference)
    {
        string path = reference.Split('#')[0];
        var segments = new List<string>(owner.Split('/')[..^1]);
        foreach (string segment in path.ToLowerInvariant().Split('/'))
        {
            if (segment != "..")
                segments.Add(segment);
            else if (segments.Count > 0)
                segments.RemoveAt(segments.Count - 1);
            else
                throw new AssetException($"\"{reference}\" leads out of the bundle", reference);
        }
        return string.Join('/', segments);
    }
}
