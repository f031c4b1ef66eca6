using System.Collections;
using System.Globalization;
using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

/// <summary>Takes pictures of the world and of parts of windows, shows them and hands them over to be shared.</summary>
[ForScripts]
public sealed class PhotoShootManager : Singleton<PhotoShootManager>, ILogout
{
    /// <summary>Identifies the next request to paint a window. Two photos may be taken of the same window at once.</summary>
    int nextPainter = 1025;

    /// <summary>Its pixels are kept for smaller copies.</summary>
    Picture? picture;

    /// <summary>What must be done before a picture can be shared.</summary>
    int groupTasks;
    Task changing = Task.CompletedTask;

    /// <summary>The latest picture.</summary>
    public string tempPhotoSavePath => PathOf("tempPhoto.png");

    /// <summary>The one to share.</summary>
    public string tempSPhotoSavePath => PathOf("tempSavePhoto.png");

    public Texture? Photo { get; private set; }

    /// <summary>Keeps a picture of the whole screen.</summary>
    public void CameraShoot() => Screen.Photograph(taken => Save(taken, PathOf("MyPhoto" + Stamp())));

    /// <summary>Keeps a picture of a part of the screen.</summary>
    /// <param name="rect">In pixels from the left upper corner.</param>
    /// <returns>It gets its pixels when this frame is drawn, and belongs to who asked for it.</returns>
    public Texture CaptureScreenShoot(Rect rect)
    {
        var area = new Box((int)rect.X, (int)rect.Y, (int)rect.Width, (int)rect.Height);
        var texture = Screen.Gpu.CreateTexture(area.Width, area.Height, TextureKind.Color, TextureWrap.Clamp, smooth: true, []);
        Screen.Photograph(whole =>
        {
            var part = whole.Cut(area);
            if (texture.Alive)
                Screen.Gpu.Write(texture, texture.Area, part.Pixels);
            Save(part, PathOf("MyPhoto" + Stamp()));
        });
        return texture;
    }

    /// <summary>
    /// Takes a picture of what the player sees of the world. <see cref="GameEvents.BeginSharePhoto"/> follows when it is saved.
    /// </summary>
    public void TakePhotoShoot() => GCore.Instance!.CoroutinePool.StartCoroutine(ShootScreen);

    /// <summary>Takes a picture of a part of a window. <see cref="GameEvents.BeginSharePhoto"/> follows when it is saved.</summary>
    public void SharePhoto(GObject group) => GCore.Instance!.CoroutinePool.StartCoroutine(() => ShootGroup(group, taken =>
    {
        Take(taken);
        return Save(taken, tempPhotoSavePath);
    }));

    /// <summary>Takes a picture of a part of a window for <see cref="SharePhoneChannel"/>.</summary>
    public void SaveSharePhoto(GObject group) => GCore.Instance!.CoroutinePool.StartCoroutine(() => ShootGroup(group, taken =>
    {
        Save(taken, tempSPhotoSavePath);
        return null;
    }));

    /// <summary>Shares it as soon as it is there; without one it does nothing.</summary>
    public void SharePhoneChannel(string channel) => GCore.Instance!.CoroutinePool.StartCoroutine(() => Share(channel));

    /// <summary>Keeps a copy of the picture to share, for who wants to see what others will.</summary>
    public void ShareTest() => Change(() =>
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

    /// <summary>Shows a copy that is as large as the screen, or smaller.</summary>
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
        Change(() => File.Delete(tempSPhotoSavePath));
    }

    public void OnLogoutClean() => Clear();

    static string PathOf(string name) => Path.Combine(Folders.Persistent, name).Replace('\\', '/');

    static string Stamp() => Clock.Now.ToString("yyyyMMdd_HH_mm_ss", CultureInfo.InvariantCulture) + ".png";

    IEnumerator ShootScreen()
    {
        if (Camera.Main is not { } camera)
            yield break;
        using (var target = Screen.Gpu.CreateTexture(
            Screen.Width, Screen.Height, TextureKind.DepthTarget, TextureWrap.Clamp, smooth: false, []))
        {
            camera.RenderTo(target);
            Take(Picture.Read(Screen.Gpu, target, Screen.Area));
        }
        yield return Announce(Save(picture!, tempPhotoSavePath));
    }

    static IEnumerator Announce(Task<bool> saved)
    {
        yield return new WaitUntil(() => saved.IsCompleted);
        if (saved.Result)
            GameEvents.BeginSharePhoto.Raise();
    }

    /// <param name="take">Returns the task that saves the picture; null if nobody waits for it.</param>
    IEnumerator ShootGroup(GObject shot, Func<Picture, Task<bool>?> take)
    {
        if (shot is not GGroup { Parent.DisplayObject: { } whole } group)
            yield break;
        int painter = nextPainter++;
        whole.EnterPaintingMode(painter);
        groupTasks++;
        Task<bool>? saved;
        try
        {
            // It is painted when this frame is drawn, or the next one; what is hidden never is.
            for (int frame = 0; frame < 3 && whole.PaintingTexture == null; frame++)
                yield return null;
            if (whole.PaintingTexture is not { } painted)
                yield break;
            float scale = GRoot.ContentScaleFactor;
            var area = new Box(
                (int)(group.Bounds.X * scale), (int)(group.Bounds.Y * scale),
                (int)(group.Bounds.Width * scale), (int)(group.Bounds.Height * scale));
            saved = take(Picture.Read(Screen.Gpu, painted, painted.Area).Cut(area)); // The group may be larger than the window.
        }
        finally
        {
            groupTasks--;
            whole.LeavePaintingMode(painter);
        }
        if (saved != null)
            yield return Announce(saved);
    }

    IEnumerator Share(string channel)
    {
        yield return new WaitUntil(() => groupTasks == 0 && changing.IsCompleted);
        if (File.Exists(tempSPhotoSavePath))
            PlatformManager.Instance.ShareImg(tempSPhotoSavePath, channel);
    }

    void Take(Picture taken)
    {
        Photo?.Dispose();
        (picture, Photo) = (taken, taken.ToTexture(Screen.Gpu));
    }

    /// <inheritdoc cref="Change"/>
    Task<bool> Save(Picture taken, string file) => Change(() => SafeFile.Write(file, taken.ToPng()));

    /// <summary>On the pool, as it takes longer than a frame; one after the other, as two may be for the same file.</summary>
    /// <returns>Whether it succeeds.</returns>
    Task<bool> Change(Action files)
    {
        var change = changing.ContinueWith(_ =>
        {
            try
            {
                files();
                return true;
            }
            catch (Exception e)
            {
                Log.Error("A picture can't be saved or deleted", e);
                return false;
            }
        }, TaskScheduler.Default);
        MainThread.Awaited?.Invoke(change);
        changing = change;
        return change;
    }
}
