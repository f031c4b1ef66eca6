using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Tests;
using Engine.Ui;
using Play;

namespace Game.Tests;

public sealed class PhotoTests
{
    [Fact]
    public void Photo_ShowsTheCameraViewAndCanBeShared() => FreshClient.Run(static () => PictureCheck.Offscreen(64, 32, static () =>
    {
        PlatformManager.Platform = static () => new LocalPlatform().Open();
        Headless.Start();
        var photos = PhotoShootManager.Instance;
        var loader = new GLoader();
        photos.LoadScreenPhoto(loader);
        Assert.Null(loader.Texture);

        new SceneObject("Main Camera").Add<Camera>().Background = new Color(1, 0, 0);
        photos.TakePhotoShoot();
        Headless.Until(static () => Photos == 1);
        var picture = Picture.Decode(File.ReadAllBytes(photos.tempPhotoSavePath), "photo")!;
        Assert.Equal((64, 32), (picture.Width, picture.Height));
        Assert.Equal([255, 0, 0, 255], picture.Pixels[^4..]);

        photos.LoadScreenPhoto(loader);
        Assert.Equal(photos.Photo, loader.Texture!.Native);
        photos.LoadScreenSizePhoto(loader, 1.5f); // ignored, because it is larger than the screen
        Assert.Equal(photos.Photo, loader.Texture!.Native);
        photos.LoadScreenSizePhoto(loader, 0.5f);
        Assert.Equal((int)(GRoot.Instance.Width / 2), loader.Texture!.Native!.Width);

        // There is no photo to share yet, and only a group can be photographed.
        photos.SharePhoneChannel("Line");
        photos.SharePhoto(loader);
        Headless.Frame();
        Assert.False(Directory.Exists(Path.Combine(Folders.Persistent, "Shared")));
        var group = new GGroup();
        GRoot.Instance.AddChild(group);
        GRoot.Instance.AddChild(new GGraph { Size = GRoot.Instance.Size * 2, Group = group });
        photos.SharePhoto(group);
        photos.SaveSharePhoto(group);
        Stage.Instance.DrawTo(Screen.Gpu.Targets.Take(64, 32));
        Headless.Until(static () => Photos == 2);
        photos.SharePhoneChannel("Line");
        Headless.Until(() => File.Exists(Screen.Window.Clipboard));
        photos.ShareTest();
        string copy = Path.Combine(Folders.Persistent, "TestPhoto.png");
        Headless.Until(() => File.Exists(copy));
        photos.Clear();
        Assert.Null(photos.Photo);

        var part = photos.CaptureScreenShoot(new Rect(60, 0, 8, 4));
        GameLoop.Step();
        Assert.Equal((8, 4), (part.Width, part.Height));
        byte[] pixels = Picture.Read(Screen.Gpu, part, part.Area).Pixels;
        Assert.Equal((255, 0), (pixels[3], pixels[^1])); // empty outside the screen
        photos.CameraShoot();
        photos.CameraShoot();
        GameLoop.Step();
        Headless.Until(() => Directory.EnumerateFiles(Folders.Persistent, "MyPhoto*.png").Count() == 3);
        Headless.Until(() => !File.Exists(photos.tempSPhotoSavePath));

        // A photo that can't be saved isn't announced.
        File.Delete(photos.tempPhotoSavePath);
        Directory.CreateDirectory(photos.tempPhotoSavePath);
        photos.TakePhotoShoot();
        Headless.Until(static () => Headless.Errors.Any(static error => error.Contains("can't be saved")));
        Headless.Frame();
        Headless.Frame();
        Assert.Equal(2, Photos);
    }));

    static int Photos => Headless.Events.Count(static name => name == GameMessage.BeginSharePhoto);
}
