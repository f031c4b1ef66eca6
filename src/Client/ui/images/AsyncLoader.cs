using Engine.Graphics;
using Engine.Ui;

namespace Game;

/// <summary>A loader that also shows pictures from the web and from the game's assets.</summary>
[ForScripts]
public sealed class AsyncLoader : GLoader
{
    protected override void LoadExternal()
    {
        string asked = Url;
        if (asked.StartsWith("http") || asked.StartsWith("ftp"))
            WebImages.Load(asked, texture => Take(asked, texture, DestroyMethod.Unload));
        else
            RM.GetInstance().LoadResourceAsync<Texture>(asked, texture => Take(asked, texture, DestroyMethod.None), 0, 1);
    }

    protected override void FreeExternal(UITexture texture)
    {
        if (texture.RefCount <= 0)
            texture.Unload();
    }

    /// <summary>Meanwhile it may be gone, or have been given something else to show.</summary>
    void Take(string asked, Texture? texture, DestroyMethod destroyMethod)
    {
        if (Disposed || Url != asked)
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
            Show(new UITexture(texture, destroyMethod), null);
        }
    }
}
