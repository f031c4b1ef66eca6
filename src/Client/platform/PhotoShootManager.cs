using System.Collections;
using System.Globalization;
using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

/// <summary>Takes photos of the world and of windows, which players can look at and share.</summary>
[ForScripts]
public sealed class PhotoShootManager : Singleton<PhotoShootManager>, ILogout
{
    /// <summary>Identifies the next request to paint a window. Two photos may be taken of the same window at once.</summary>
    int nextPainter = 1025;

    /// <summary>The pixels of <see cref="Photo"/>, from which smaller copies are made.</summary>
    Picture? picture;

    /// <summary>How many photos of windows are being taken. Sharing waits for them.</summary>
    int runningShots;
    Task lastChange = Task.CompletedTask;

    /// <summary>The file with the latest photo.</summary>
    public string tempPhotoSavePath => PathOf("tempPhoto.png");

    /// <summary>The file with the photo to share.</summary>
    public string tempSPhotoSavePath => PathOf("tempSavePhoto.png");

    public Texture? Photo { get; private set; }

    /// <summary>Saves a photo of the whole screen.</summary>
    public void CameraShoot() => Screen.TakeScreenshot(taken => SaveByTime(taken));

    /// <summary>Saves a photo of a part of the screen.</summary>
    /// <param name="rect">In pixels from the upper left corner.</param>
    /// <returns>A texture that gets its pixels when this frame is drawn. The caller has to dispose it.</returns>
    public Texture CaptureScreenShoot(Rect rect)
    {
        var area = new Box((int)rect.X, (int)rect.Y, (int)rect.Width, (int)rect.Height);
        var texture = Screen.Gpu.CreateTexture(area.Width, area.Height, TextureKind.Color, TextureWrap.Clamp, smooth: true, []);
        Screen.TakeScreenshot(screenshot =>
        {
            var part = screenshot.Cut(area);
            if (texture.Alive)
                Screen.Gpu.Write(texture, texture.Area, part.Pixels);
            SaveByTime(part);
        });
        return texture;
    }

    /// <summary>
    /// Takes a photo of the world without the windows. <see cref="GameEvents.BeginSharePhoto"/> is raised when it is saved.
    /// </summary>
    public void TakePhotoShoot() => GCore.Instance!.CoroutinePool.StartCoroutine(ShootScreen);

    /// <summary>Takes a photo of a part of a window. <see cref="GameEvents.BeginSharePhoto"/> is raised when it is saved.</summary>
    public void SharePhoto(GObject group) => GCore.Instance!.CoroutinePool.StartCoroutine(() => ShootGroup(group, taken =>
    {
        SetPhoto(taken);
        return Save(taken, tempPhotoSavePath);
    }));

    /// <summary>Takes a photo of a part of a window for <see cref="SharePhoneChannel"/>.</summary>
    public void SaveSharePhoto(GObject group) => GCore.Instance!.CoroutinePool.StartCoroutine(() => ShootGroup(group, taken =>
    {
        Save(taken, tempSPhotoSavePath);
        return null;
    }));

    /// <summary>Shares the photo as soon as it is saved. Does nothing without a photo.</summary>
    public void SharePhoneChannel(string channel) => GCore.Instance!.CoroutinePool.StartCoroutine(() => Share(channel));

    /// <summary>Saves a copy of the photo to share, so that testers can look at it.</summary>
    public void ShareTest() => ChangeFiles(() =>
    {
        if (!File.Exists(tempSPhotoSavePath))
            return;
        File.Copy(tempSPhotoSavePath, PathOf("TestPhoto.png"), overwrite: true);
        Log.Info("Save to Path:" + PathOf("TestPhoto.png"));
    });

    public void LoadScreenPhoto(GLoader loader)
    {
        if (Photo != null)
            loader.Texture = new UITexture(Photo);
    }

    /// <summary>Shows a copy of the photo with the size of the screen times <paramref name="scale"/>, which is at most 1.</summary>
    public void LoadScreenSizePhoto(GLoader loader, float scale)
    {
        if (picture == null || scale is <= 0 or > 1)
            return;
        var copy = picture.Resize((int)(GRoot.Instance.Width * scale), (int)(GRoot.Instance.Height * scale));
        loader.Texture = new UITexture(copy.ToTexture(Screen.Gpu), DestroyMethod.Unload);
    }

    public void Clear()
    {
        Photo?.Dispose();
        (Photo, picture) = (null, null);
        ChangeFiles(() => File.Delete(tempSPhotoSavePath));
    }

    public void OnLogoutClean() => Clear();

    static string PathOf(string name) => Path.Combine(Folders.Persistent, name).Replace('\\', '/');

    IEnumerator ShootScreen()
    {
        if (Camera.Main is not { } camera)
            yield break;
        using (var target = Screen.Gpu.CreateTexture(
            Screen.Width, Screen.Height, TextureKind.DepthTarget, TextureWrap.Clamp, smooth: false, []))
        {
            camera.RenderTo(target);
            SetPhoto(Picture.Read(Screen.Gpu, target, Screen.Area));
        }
        yield return Announce(Save(picture!, tempPhotoSavePath));
    }

    static IEnumerator Announce(Task<bool> saved)
    {
        yield return new WaitUntil(() => saved.IsCompleted);
        if (saved.Result)
            GameEvents.BeginSharePhoto.Raise();
    }

    /// <param name="save">Returns the task that saves the photo, or null if nothing has to wait for it.</param>
    IEnumerator ShootGroup(GObject shot, Func<Picture, Task<bool>?> save)
    {
        if (shot is not GGroup { Parent.DisplayObject: { } window } group)
            yield break;
        int painter = nextPainter++;
        window.EnterPaintingMode(painter);
        runningShots++;
        Task<bool>? saved;
        try
        {
            // The window is painted when this frame or the next one is drawn. Hidden windows are never painted.
            for (int frame = 0; frame < 3 && window.PaintingTexture == null; frame++)
                yield return null;
            if (window.PaintingTexture is not { } painted)
                yield break;
            float scale = GRoot.ContentScaleFactor;
            var area = new Box(
                (int)(group.Bounds.X * scale), (int)(group.Bounds.Y * scale),
                (int)(group.Bounds.Width * scale), (int)(group.Bounds.Height * scale));
            saved = save(Picture.Read(Screen.Gpu, painted, painted.Area).Cut(area)); // The group may be larger than the window.
        }
        finally
        {
            runningShots--;
            window.LeavePaintingMode(painter);
        }
        if (saved != null)
            yield return Announce(saved);
    }

    IEnumerator Share(string channel)
    {
        yield return new WaitUntil(() => runningShots == 0 && lastChange.IsCompleted);
        if (File.Exists(tempSPhotoSavePath))
            PlatformManager.Instance.ShareImg(tempSPhotoSavePath, channel);
    }

    void SetPhoto(Picture taken)
    {
        Photo?.Dispose();
        (picture, Photo) = (taken, taken.ToTexture(Screen.Gpu));
    }

    /// <summary>Names the file after the current time. Photos from the same second are numbered.</summary>
    void SaveByTime(Picture taken)
    {
        string name = PathOf("MyPhoto" + Clock.Now.ToString("yyyyMMdd_HH_mm_ss", CultureInfo.InvariantCulture));
        ChangeFiles(() =>
        {
            string file = name + ".png";
            for (int number = 2; File.Exists(file); number++)
                file = $"{name}_{number}.png";
            SafeFile.Write(file, taken.ToPng());
        });
    }

    /// <inheritdoc cref="ChangeFiles"/>
    Task<bool> Save(Picture taken, string file) => ChangeFiles(() => SafeFile.Write(file, taken.ToPng()));

    /// <summary>
    /// Changes files on the thread pool, because it takes longer than a frame. The changes run one after the other, because they
    /// may affect the same file.
    /// </summary>
    /// <returns>Whether the change has succeeded.</returns>
    Task<bool> ChangeFiles(Action action)
    {
        var change = lastChange.ContinueWith(_ =>
        {
            try
            {
                action();
                return true;
            }
            catch (Exception e)
            {
                Log.Error("A photo can't be saved or deleted", e);
                return false;
            }
        }, TaskScheduler.Default);
        Clock.Source.OnTaskStarted(change);
        lastChange = change;
        return change;
    }
}
