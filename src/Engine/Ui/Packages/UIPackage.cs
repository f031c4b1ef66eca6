using System.Numerics;
using Engine.Graphics;

namespace Engine.Ui;

/// <summary>Loads the native texture of a package's file.</summary>
/// <param name="name">Of the file, without its extension.</param>
/// <returns>Null when there is none.</returns>
public delegate Texture? PackageLoader(string package, string name, string extension, Type type, out DestroyMethod destroyMethod);

/// <summary>Pictures and components that belong together, such as those of one window.</summary>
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

    /// <summary>Loaders show the items "NAME@BRANCH" instead of "NAME" where there are such.</summary>
    public static string Branch { get; set; } = "";

    /// <param name="description">A "_fui.bytes" file. A damaged one is an error in the log and gives null.</param>
    /// <param name="file">Its name, for the log.</param>
    public static UIPackage? AddPackage(byte[] description, PackageLoader loader, string file = "")
    {
        try
        {
            var package = PackageReader.Read(description, loader);
            packages[package.Name] = package;
            return package;
        }
        // It can be damaged in any way.
        catch (Exception e)
        {
            Log.Error($"The UI package {file} is damaged: {e.Message}");
            return null;
        }
    }

    public static UIPackage? GetByName(string name) => packages.GetValueOrDefault(name);

    /// <param name="url">"ui://PACKAGE/ITEM"; the package in any letter case.</param>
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
        Log.Error($"{url} is in no package");
        return null;
    }

    /// <summary>Forgets a package and frees its textures. Objects made from it stay, without pictures.</summary>
    public static void RemovePackage(string name)
    {
        if (packages.Remove(name, out var package))
            package.ReleaseAssets();
    }

    public PackageItem? GetItemByName(string name) => items.GetValueOrDefault(name);

    public GObject? CreateObject(string item) => CreateObjectFromUrl(ToUrl(item));

    /// <summary>Where a picture lies in its atlas.</summary>
    public PackageSprite? GetSprite(string id) => sprites.GetValueOrDefault(id);

    /// <summary>The address of an item that this package names; other packages' are named in full.</summary>
    public string ToUrl(string name) => name.Length == 0 || name.StartsWith(Scheme) ? name : $"{Scheme}{Name}/{name}";

    /// <summary>The texture of an image or atlas, loaded if need be; the empty one if that fails.</summary>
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

    /// <summary>Frees the native textures; they are loaded again when next used.</summary>
    public void ReleaseAssets()
    {
        foreach (var item in items.Values)
        {
            if (item.Type == PackageItemType.Atlas)
                item.Texture?.Unload();
        }
    }

    /// <summary>Loads what was released, so that objects on the stage show their pictures again.</summary>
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

        // A smaller texture of another quality covers the same area.
        var scale = new Vector2(native.Width, native.Height) / item.Size;
        if (item.Texture == null || item.Texture == UITexture.Empty)
            item.Texture = new UITexture(native, destroyMethod, scale);
        else
            item.Texture.Reload(native, scale);
        return item.Texture;
    }
}
