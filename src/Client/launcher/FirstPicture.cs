using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

/// <summary>
/// The place where the intro begins and where the player logs in: there from the window's first frame on, until the login
/// window has all its pictures.
/// </summary>
[NotReplaceable]
public sealed class FirstPicture : Component
{
    /// <summary>Seconds that a window may take for its pictures; what it lacks then won't come.</summary>
    const float Patience = 5;

    readonly GLoader view = new() { Fill = LoaderFill.Stretch, Touchable = false };
    readonly Texture texture;
    float waited;

    FirstPicture(Picture picture)
    {
        texture = picture.ToTexture(Screen.Gpu);
        view.Texture = new UITexture(texture);
        GRoot.Instance.AddChild(view);
    }

    /// <summary>Takes as long as a window takes to open.</summary>
    /// <returns>None where the game has no intro.</returns>
    public static Picture? Read()
    {
        string file = InstalledFiles.Find(GameUpdateView.Clip);
        return File.Exists(file) ? Picture.Decode(File.ReadAllBytes(file), file) : null;
    }

    public static void Show(Picture picture) =>
        new SceneObject(nameof(FirstPicture)) { Persistent = true }.Add(new FirstPicture(picture));

    protected override void OnLateFrame()
    {
        var room = GRoot.Instance.Size;
        var size = view.Texture!.OriginalSize;
        view.Size = size * Math.Max(room.X / size.X, room.Y / size.Y);
        view.XY = (room - view.Size) / 2;
        if (SceneLoader.Current != GameStart.SceneName)
            return;

        // The launcher shows what it has to say above it, the game's first window comes up below it.
        GRoot.Instance.AddChild(view);
        if (GameApp.bInitialed && ((waited += Clock.UnscaledFrameTime) > Patience || !GRoot.Instance.AwaitsPictures()))
            Object.Destroy();
    }

    protected override void OnDestroy()
    {
        view.Dispose();
        texture.Dispose();
    }
}
