using Engine.Graphics;
using Engine.Ui;

namespace Game;

/// <summary>A loader that also shows images from the web and from the game's assets.</summary>
[ForScripts]
public sealed class AsyncLoader : GLoader
{
    /// <inheritdoc cref="GLoaderExtension.LoadFromHttpUrl"/>
    internal void ReplaceWithWebImage(string imageUrl)
    {
        (string previousUrl, AwaitedUrl) = (AwaitedUrl, imageUrl);
        if (imageUrl.Length == 0 || imageUrl == previousUrl || imageUrl == Url)
            return; // Lists that are updated often mustn't load their images each time.
        WebImages.Load(imageUrl, texture =>
        {
            if (Disposed || AwaitedUrl != imageUrl)
                texture?.Dispose();
            else if (texture == null)
                AwaitedUrl = ""; // The next call tries again.
            else
                ShowAwaited(new UITexture(texture, DestroyMethod.Unload));
        });
    }

    protected override void LoadExternal()
    {
        string requestedUrl = Url;
        if (requestedUrl.StartsWith("http") || requestedUrl.StartsWith("ftp"))
            WebImages.Load(requestedUrl, texture => OnLoaded(requestedUrl, texture, DestroyMethod.Unload));
        else
            RM.GetInstance().LoadResourceAsync<Texture>(requestedUrl, texture => OnLoaded(requestedUrl, texture, DestroyMethod.None));
    }

    protected override void FreeExternal(UITexture texture)
    {
        if (texture.RefCount <= 0)
            texture.Unload();
    }

    /// <summary>Shows a loaded texture, unless the loader was disposed or got another URL in the meantime.</summary>
    void OnLoaded(string requestedUrl, Texture? texture, DestroyMethod destroyMethod)
    {
        if (Disposed || Url != requestedUrl)
        {
            if (destroyMethod == DestroyMethod.Unload)
                texture?.Dispose();
        }
        else if (texture == null)
        {
            LoadFailed();
        }
        else
        {
            Show(new UITexture(texture, destroyMethod), item: null);
        }
    }
}
