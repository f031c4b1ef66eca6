/*
 * Prepares the UI library for windows from the sample world's packages, and cleans it up
 * afterwards. Furnish sets the defaults, loads the packages and then calls OpenWindows, where a
 * derived scene creates its windows. LoadTexture supplies the images of the packages, and Close
 * removes stage and packages again.
 */
using Engine.Assets;
using Engine.Graphics;
using Engine.Ui;
using Game;

namespace Play.Scenes;

/// <summary>A test scene with windows in the style of the sample world.</summary>
public abstract class WindowScene : GameScene
{
    /// <summary>Packages besides the two that all windows use.</summary>
    protected virtual IReadOnlyList<string> Packages => [];

    /// <summary>
    /// Sealed, so that OpenWindows can rely on the settings and packages being there.
    /// </summary>
    protected sealed override void Furnish()
    {
        UISettings.DefaultFont = "Averia Serif GWF";
        UISettings.VerticalScrollBar = "ui://Common/ScrollBar";
        UISettings.TooltipsWindow = "ui://Common/Tooltip";
        UISettings.PopupMenu = "ui://Common/ComboList";
        UISettings.ModalWaiting = "ui://Common/Waiting";
        string[] packages = ["Common", "Resources", .. Packages];
        foreach (string package in packages)
        {
            // For "Common", this is UI/Common/UISetting/Common_fui.bytes. A package whose
            // description isn't found is skipped.
            if (RM.GetInstance().LoadResource<DataAsset>($"UI/{package}/UISetting/{package}_fui.bytes", refCount: 1) is { } description)
                UIPackage.AddPackage(description.Bytes, LoadTexture);
        }
        OpenWindows();
    }

    protected abstract void OpenWindows();

    public override void Close()
    {
        Engine.Ui.Stage.Close();
        // Iterates over a copy, because RemovePackage changes the collection.
        foreach (var package in UIPackage.Packages.ToArray())
            UIPackage.RemovePackage(package.Name);
        base.Close();
    }

    /// <summary>A green background that shows the edges of windows.</summary>
    internal static GGraph Ground()
    {
        var ground = new GGraph { Size = GRoot.Instance.Size };
        ground.DrawRect(0, default, new Color(0.61f, 0.65f, 0.4f));
        // The relations keep the background as large as the root when that is resized.
        ground.AddRelation(GRoot.Instance, RelationType.Width);
        ground.AddRelation(GRoot.Instance, RelationType.Height);
        return ground;
    }

    /// <summary>
    /// Passed to AddPackage as the loader. The textures come from the resource manager, so None
    /// tells the package not to destroy them itself.
    /// </summary>
    static Texture? LoadTexture(string package, string name, string extension, Type type, out DestroyMethod destroyMethod)
    {
        destroyMethod = DestroyMethod.None;
        return RM.GetInstance().LoadResource<Texture>($"UI/{package}/Textures/high/{package}_{name}{extension}", refCount: 1);
    }
}
