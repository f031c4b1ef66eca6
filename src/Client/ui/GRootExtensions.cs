using Engine.Ui;

namespace Game;

/// <summary>Unloads the textures of packages that no open window uses any more.</summary>
[ForScripts]
public static class GRootExtensions
{
    /// <summary>Packages that are nearly always in use.</summary>
    static readonly string[] commonPackages = ["Common", "MainWnd", "MiniMap", "Homeland"];

    /// <summary>Called before a component is disposed. Unloads the textures if it was the last window of its package.</summary>
    public static void CheckPkgReference(this GRoot root, GComponent disposed)
    {
        if (disposed.Parent != root || PackageOf(disposed) is not { } package || IsCommonPackage(package)
            || IsPackageInUsing(root, package, disposed)
            || IsPackageInUsing(root.TopWindow?.ContentPane, package, disposed)
            || IsPackageInUsing(root.BottomWindow?.ContentPane, package, disposed))
        {
            return;
        }
        GameApp.Instance.FairyManager.UnloadPackage(package);
    }

    /// <summary>Whether the object, or something in it, has an image that isn't loaded yet.</summary>
    public static bool AwaitsPictures(this GObject shown) => shown switch
    {
        GComponent component => component.Children.Any(AwaitsPictures),
        GImage { PackageItem: not null } image => image.Texture == null,
        GLoader { Failed: false, Component: null, Url.Length: > 0 } loader => loader.Texture?.Native == null,
        _ => false,
    };

    /// <summary>Only checks the direct children.</summary>
    public static bool IsPackageInUsing(GComponent? parent, UIPackage package, GComponent disposed)
    {
        if (parent == null)
            return false;
        foreach (var child in parent.Children)
        {
            if (child != disposed && !child.Disposed && PackageOf(child) == package)
                return true;
        }
        return false;
    }

    public static bool IsCommonPackage(UIPackage package) => commonPackages.Contains(package.Name);

    /// <summary>Unloads the package of item images when no window shows one of them.</summary>
    public static void CheckResourceUsing()
    {
        if (UIPackage.GetByName("Resources") is not { } package)
            return;
        bool loaded = false;
        foreach (var item in package.Items)
        {
            if (item is not { Type: PackageItemType.Atlas, Texture.Native: not null })
                continue;
            if (item.Texture.RefCount > 0)
                return;
            loaded = true;
        }
        if (loaded)
            GameApp.Instance.FairyManager.UnloadPackage(package);
    }

    /// <summary>The package of a window is that of its content.</summary>
    static UIPackage? PackageOf(GObject obj) => (obj is LuaWindow window ? window.ContentPane : obj)?.PackageItem?.Owner;
}
