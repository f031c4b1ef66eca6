using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

/// <summary>
/// The first image of the intro. It fills the window from its first frame until the login window has loaded its images. Otherwise,
/// the player would look at an empty window.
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

    /// <summary>Takes about as long as opening a window, so call it on another thread.</summary>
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

        // In the launcher, widgets are drawn above this image. In the game, keep it in front of the login window until that is
        // complete.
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
