using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

/// <summary>
/// The first image of the intro. It fills the screen from the first frame until the images of the login window have loaded.
/// Otherwise, the player would look at an empty window.
/// </summary>
[NotReplaceable]
public sealed class IntroImage : Component
{
    /// <summary>After this many seconds, the game no longer waits for images that are still missing.</summary>
    const float MaxWait = 5;

    readonly GLoader view = new() { Fill = LoaderFill.Stretch, Touchable = false };
    readonly Texture texture;
    float waitedSeconds;

    IntroImage(Picture picture)
    {
        texture = picture.ToTexture(Screen.Gpu);
        view.Texture = new UITexture(texture);
        GRoot.Instance.AddChild(view);
    }

    /// <summary>This takes long, so call it on another thread while the game's window opens.</summary>
    /// <returns>Null if the game has no intro.</returns>
    public static Picture? Load()
    {
        string file = InstalledFiles.Find(GameUpdateView.IntroFile);
        return File.Exists(file) ? Picture.Decode(File.ReadAllBytes(file), file) : null;
    }

    public static void Show(Picture picture) =>
        new SceneObject(nameof(IntroImage)) { Persistent = true }.Add(new IntroImage(picture));

    protected override void OnLateFrame()
    {
        var screenSize = GRoot.Instance.Size;
        var size = view.Texture!.OriginalSize;
        view.Size = size * Math.Max(screenSize.X / size.X, screenSize.Y / size.Y);
        view.XY = (screenSize - view.Size) / 2;
        if (SceneLoader.Current != GameStart.SceneName)
            return;

        // In the launcher, other widgets are in front of this image. In the game, the image stays in front until the login window
        // is complete.
        GRoot.Instance.AddChild(view);
        if (GameApp.bInitialed && ((waitedSeconds += Clock.UnscaledFrameTime) > MaxWait || !GRoot.Instance.AwaitsPictures()))
            Object.Destroy();
    }

    protected override void OnDestroy()
    {
        view.Dispose();
        texture.Dispose();
    }
}
