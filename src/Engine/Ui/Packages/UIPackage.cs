using System.Numerics;
using Engine.Graphics;

namespace Engine.Ui;

/// <summary>Loads the native texture for a package.</summary>
/// <param name="name">The file name without the extension.</param>
/// <returns>Null if the file is missing.</returns>
public delegate Texture? PackageLoader(string package, string name, string extension, Type type, out DestroyMethod destroyMethod);

/// <summary>A collection of images and components, for example those of a window.</summary>
[ForScripts]
public sealed class UIPackage
{
    public const string Scheme = "ui://";

    static readonly Dictionary<string, UIPackage> packages = new(StringComparer.OrdinalIgnoreCase);

    readonly Dictionary<string, PackageItem> items = [];
    readonly Dictionary<string, PackageSprite> sprites = [];
    readonly PackageLoader loader;

    internal UIPackage(string name, PackageLoader loader) => (Name, this.loader) = (name, loader);

    public string Name { get; }

    public IReadOnlyCollection<PackageItem> Items => items.Values;

    public static IReadOnlyCollection<UIPackage> Packages => packages.Values;

    /// <summary>If set, items named "NAME@BRANCH" replace the items "NAME" in loaders.</summary>
    public static string Branch { get; set; } = "";

    /// <param name="description">
    /// The content of a "_fui.bytes" file. If it is damaged, this logs an error and returns null.
    /// </param>
    /// <param name="file">The file name for the log.</param>
    public static UIPackage? AddPackage(byte[] description, PackageLoader loader, string file = "")
    {
        try
        {
            var package = PackageReader.Read(description, loader);
            packages[package.Name] = package;
            return package;
        }
        // Damaged files can cause any type of exception.
        catch (Exception e)
        {
            Log.Error($"The UI package {file} is damaged: {e.Message}");
            return null;
        }
    }

    public static UIPackage? GetByName(string name) => packages.GetValueOrDefault(name);

    /// <param name="url">"ui://PACKAGE/ITEM". The package isn't case-sensitive.</param>
    public static PackageItem? GetItemByUrl(string? url)
    {
        if (url == null || !url.StartsWith(Scheme))
            return null;
        int slash = url.IndexOf('/', Scheme.Length);
        return slash < 0 ? null : GetByName(url[Scheme.Length..slash])?.GetItemByName(url[(slash + 1)..]);
    }

    public static GObject? CreateObject(string package, string item) => CreateObjectFromUrl($"{Scheme}{package}/{item}");

    public static GObject? CreateObjectFromUrl(string url)
    {
        if (GetItemByUrl(url) is { } item)
            return UIObjectFactory.New(item);
        Log.Error($"There is no {url} in any package");
        return null;
    }

    /// <summary>Removes a package and its textures. Existing objects stay, but without their images.</summary>
    public static void RemovePackage(string name)
    {
        if (packages.Remove(name, out var package))
            package.ReleaseAssets();
    }

    public PackageItem? GetItemByName(string name) => items.GetValueOrDefault(name);

    public GObject? CreateObject(string item) => CreateObjectFromUrl(ToUrl(item));

    /// <summary>Returns the location of an image in its atlas.</summary>
    public PackageSprite? GetSprite(string id) => sprites.GetValueOrDefault(id);

    /// <summary>Returns the URL of an item in this package. Full URLs are returned unchanged.</summary>
    public string ToUrl(string name) => name.Length == 0 || name.StartsWith(Scheme) ? name : $"{Scheme}{Name}/{name}";

    /// <summary>
    /// Returns the texture of an image or atlas, and loads it if necessary. Returns <see cref="UITexture.Empty"/> on
    /// failure.
    /// </summary>
    public UITexture LoadTexture(PackageItem item)
    {
        if (item.Type == PackageItemType.Atlas)
            return item.Texture?.Native != null ? item.Texture : LoadAtlas(item);
        if (GetSprite(item.Id) is not { } sprite)
            return item.Texture = UITexture.Empty;
        var atlas = LoadTexture(sprite.Atlas);
        if (atlas == UITexture.Empty)
            return item.Texture = atlas;
        if (item.Texture?.Whole != atlas)
            item.Texture = new UITexture(atlas, sprite.Area, sprite.Rotated, sprite.OriginalSize, sprite.Offset);
        return item.Texture;
    }

    /// <summary>Releases the native textures. They are loaded again on their next use.</summary>
    public void ReleaseAssets()
    {
        foreach (var item in items.Values)
        {
            if (item.Type == PackageItemType.Atlas)
                item.Texture?.Unload();
        }
    }

    /// <summary>Loads released textures, so that existing objects show their images again.</summary>
    public void ReloadAssets()
    {
        foreach (var item in items.Values)
        {
            if (item.Type == PackageItemType.Atlas && item.Texture != null)
                LoadTexture(item);
        }
    }

    internal void Add(PackageItem item, PackageSprite? sprite)
    {
        items.Add(item.Name, item);
        if (sprite != null)
            sprites.Add(item.Id, sprite);
    }

    UITexture LoadAtlas(PackageItem item)
    {
        string extension = Path.GetExtension(item.File);
        var native = loader(Name, Path.GetFileNameWithoutExtension(item.File), extension, typeof(Texture), out var destroyMethod);
        if (native == null)
        {
            Log.Error($"{item.File} of the UI package {Name} is missing or damaged");
            return item.Texture = UITexture.Empty;
        }

        // Textures of lower quality are smaller but cover the same area.
        var scale = new Vector2(native.Width, native.Height) / item.Size;
        if (item.Texture == null || item.Texture == UITexture.Empty)
            item.Texture = new UITexture(native, destroyMethod, scale);
        else
            item.Texture.Reload(native, scale);
        return item.Texture;
    }
}
