using Engine.Graphics;
using Engine.Scenes;

namespace Engine.Assets;

/// <summary>
/// The other assets that one is made of. It names them as seen from its own place in the bundle: "leaf.png" beside it,
/// "../ink.mat" a folder up; "oak.spriteatlas#crown" is a sprite of an atlas.
/// </summary>
public sealed class AssetParts(string owner)
{
    readonly HashSet<string> names = [];

    /// <summary>Their full names in the bundle.</summary>
    public IReadOnlyCollection<string> Names => names;

    internal Func<string, object?> Loaded { get; set; } = _ => null;

    /// <exception cref="AssetException">It leads out of the bundle.</exception>
    public void Add(string reference) => names.Add(FullName(reference));

    /// <summary>The asset as such a type, or null when it couldn't be loaded. A whole picture serves as a sprite too.</summary>
    public object? Get(string reference, Type type)
    {
        object? asset = Loaded(FullName(reference));
        // The log knows already.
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
        Log.Error($"{owner} goes without \"{reference}\", which is no {type.Name}");
        return null;
    }

    public T? Get<T>(string reference) where T : class => (T?)Get(reference, typeof(T));

    string FullName(string reference)
    {
        int sprite = reference.IndexOf('#');
        var folders = new List<string>(owner.Split('/')[..^1]);
        foreach (string step in (sprite < 0 ? reference : reference[..sprite]).ToLowerInvariant().Split('/'))
        {
            if (step != "..")
                folders.Add(step);
            else if (folders.Count > 0)
                folders.RemoveAt(folders.Count - 1);
            else
                throw new AssetException($"\"{reference}\" leads out of the bundle", reference);
        }
        return string.Join('/', folders);
    }
}
