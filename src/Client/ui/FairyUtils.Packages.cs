using System.Numerics;
using Engine.Assets;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

// Loads UI packages. Each has a description, and textures in two qualities.
public partial class FairyUtils
{
    const string HighTextures = "/Textures/high/";
    const string LowTextures = "/Textures/low/";

    /// <summary>The folder of each loaded package.</summary>
    readonly Dictionary<string, string> loadedPackDic = [];

    Action<string>? registerPackage;

    string TextureFolder => HightLevelTexQuality ? HighTextures : LowTextures;

    /// <summary>Loads a package once.</summary>
    /// <param name="rootPath">The package's folder. After the package's last window, the textures of the whole folder are unloaded.</param>
    public void AddPackage(string rootPath, string packageName, Action? callback = null)
    {
        if (loadedPackDic.ContainsKey(packageName))
        {
            callback?.Invoke();
            return;
        }
        string path = $"UI/{rootPath}/UISetting/{packageName}_fui.bytes";
        if (RM.GetInstance().LoadResource<DataAsset>(path) is not { } description)
        {
            Engine.Log.Error($"There is no UI package {path}");
            return;
        }
        if (UIPackage.AddPackage(description.Bytes, LoadPackItem, path) != null)
        {
            loadedPackDic[packageName] = rootPath;
            registerPackage?.Invoke(packageName);
            callback?.Invoke();
        }
        RM.GetInstance().UnLoadAssetBundleWithResourceItem(path, force: true);
    }

    /// <summary>Unloads a package's textures. They are loaded again with its next window.</summary>
    public void UnloadPackage(UIPackage package)
    {
        package.ReleaseAssets();
        if (loadedPackDic.TryGetValue(package.Name, out string? root))
            RM.GetInstance().UnLoadAssetBundle("UI/" + root, force: true);
    }

    public void RemovePackage(string packageName)
    {
        if (loadedPackDic.Remove(packageName))
            UIPackage.RemovePackage(packageName);
    }

    public string? GetItemURL(string package, string item) =>
        UIPackage.GetByName(package) is { } found && found.GetItemByName(item) != null ? found.ToUrl(item) : null;

    public Sprite? GetPicture(string url)
    {
        if (UIPackage.GetItemByUrl(url) is not { Type: PackageItemType.Image } item)
            return null;
        var picture = item.Owner.LoadTexture(item);
        if (picture.Native is not { } texture)
            return null;

        // It isn't known when the sprite is no longer shown, so the atlas must stay loaded when the windows close.
        picture.AddRef();
        var scale = new Vector2(texture.Width, texture.Height) / picture.Whole.OriginalSize;
        var (position, size) = (picture.Region.Position * scale, picture.Region.Size * scale);
        return new Sprite(texture, new Box((int)position.X, (int)position.Y, (int)size.X, (int)size.Y))
        {
            Rotated = picture.Rotated,
            SourceSize = picture.OriginalSize * scale,
            Offset = picture.Offset * scale,
        };
    }

    /// <summary>Loads a texture synchronously. It is freed with its asset bundle.</summary>
    public Texture? LoadPackItem(string packName, string name, string extension, Type type, out DestroyMethod destroyMethod)
    {
        destroyMethod = DestroyMethod.None;
        if (extension != ".png" || !loadedPackDic.ContainsKey(packName))
            return null;
        return RM.GetInstance().LoadResource<Texture>(PathOf(packName, TextureFolder, name, extension))
            ?? RM.GetInstance().LoadResource<Texture>(PathOf(packName, HighTextures, name, extension));
    }

    /// <summary>
    /// If the current quality is missing, the callback is called twice: first without a texture, then with the high quality.
    /// </summary>
    public void LoadAtlasAsync(
        string packName, string name, string extension, PackageItem item, AsyncLoadedCallback? itemCallback,
        Action<Texture?, PackageItem, AsyncLoadedCallback?> textureCallback)
    {
        var module = RM.GetInstance();
        if (!module.LoadResourceAsync(PathOf(packName, TextureFolder, name, extension), textureCallback, item, itemCallback))
            module.LoadResourceAsync(PathOf(packName, HighTextures, name, extension), textureCallback, item, itemCallback);
    }

    string PathOf(string package, string folder, string name, string extension) =>
        $"UI/{loadedPackDic.GetValueOrDefault(package)}{folder}{package}_{name}{extension}";
}
