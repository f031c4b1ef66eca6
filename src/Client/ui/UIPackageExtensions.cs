/*
 * Gives package items their textures, loading atlases through the FairyManager. An item with a
 * native texture is answered at once; an image first needs its atlas, from which the package then
 * makes the image's texture. OnAtlasLoaded stores the result in the atlas item before the callback
 * runs. After a failure the item holds UITexture.Empty, so a later request tries again if that has
 * no native texture.
 */
using Engine.Graphics;
using Engine.Ui;

namespace Game;

/// <param name="success">If false, the texture is empty.</param>
public delegate void AsyncLoadedCallback(bool success, UITexture texture);

/// <summary>Loads the textures of packages in the background.</summary>
[ForScripts]
public static class UIPackageExtensions
{
    /// <summary>Loads the texture of an image or atlas, unless it is loaded already.</summary>
    public static void LoadTextureAync(this UIPackage package, PackageItem item, AsyncLoadedCallback? callback)
    {
        if (item.Texture?.Native != null)
            callback?.Invoke(success: true, item.Texture);
        else if (item.Type == PackageItemType.Atlas)
            LoadAtlasAsync(item, callback);
        else if (item.Type == PackageItemType.Image)
            LoadImageAsync(package, item, callback);
    }

    /// <summary>Loads the atlas that contains the image.</summary>
    public static void LoadImageAsync(this UIPackage package, PackageItem item, AsyncLoadedCallback? callback)
    {
        if (package.GetSprite(item.Id) is not { } sprite)
        {
            item.Texture = UITexture.Empty;
            callback?.Invoke(success: false, item.Texture);
            return;
        }
        if (sprite.Atlas.Texture?.Native != null)
        {
            callback?.Invoke(success: true, package.LoadTexture(item));
            return;
        }
        // OnAtlasLoaded has already stored the atlas's texture when this runs, so the package can
        // make the image from it.
        LoadAtlasAsync(sprite.Atlas, (success, _) =>
        {
            item.Texture = success ? package.LoadTexture(item) : UITexture.Empty;
            callback?.Invoke(success, item.Texture);
        });
    }

    public static void LoadAtlasAsync(PackageItem item, AsyncLoadedCallback? callback) => GameApp.Instance.FairyManager.LoadAtlasAsync(
        item.Owner.Name, Path.GetFileNameWithoutExtension(item.File), Path.GetExtension(item.File),
        item, callback, OnAtlasLoaded);

    public static void OnAtlasLoaded(Texture? texture, PackageItem item, AsyncLoadedCallback? callback)
    {
        if (texture == null)
        {
            item.Texture = UITexture.Empty;
        }
        else
        {
            // A texture of lower quality covers the same area.
            var scale = new System.Numerics.Vector2(texture.Width, texture.Height) / item.Size;
            // The shared UITexture.Empty must not be reloaded, because other failed items refer to
            // it too. Any other texture object is kept, so its users get the new picture. A 512 x
            // 512 texture for a 1024 x 1024 item gives a scale of 0.5.
            if (item.Texture == null || item.Texture == UITexture.Empty)
                item.Texture = new UITexture(texture, DestroyMethod.None, scale);
            else
                item.Texture.Reload(texture, scale);
        }
        callback?.Invoke(texture != null, item.Texture);
    }
}
