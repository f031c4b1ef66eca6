using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

/// <summary>
/// Plays animations without the server, such as a journey while the next level loads, and captures what cameras see.
/// </summary>
[ForScripts]
public sealed class LocalAnimatorModule
{
    /// <summary>The object id of the worm that carries the player.</summary>
    public static readonly uint WormModel_ID = 76543210;

    readonly List<LocalAnimtorBase> localAnimLst = [];
    readonly Box screenShotSize = Screen.Area;

    /// <summary>The function that creates an animation, by kind.</summary>
    public Dictionary<LOCAL_ANIM, Func<LocalAnimtorBase>> Kinds { get; } =
        new() { [LOCAL_ANIM.SWITCH_SCENE] = static () => new SwitchAnim() };

    /// <summary>The image from <see cref="CaptureMainCameraFullScreen"/>, until it is cleared.</summary>
    public UITexture? CacheTexture { get; private set; }

    public void Go(LOCAL_ANIM local_anim)
    {
        if (!Kinds.TryGetValue(local_anim, out var make))
        {
            Log.Error($"There is no animation of the kind {local_anim}");
            return;
        }
        var animator = make();
        animator.Start();
        localAnimLst.Add(animator);
    }

    /// <summary>The running animation of that kind, or null.</summary>
    public LocalAnimtorBase? GetRunLocalAnim(LOCAL_ANIM local_anim) =>
        localAnimLst.Find(animator => animator.CURRENT_ANIM_TYPE == local_anim && !animator.NeedDestory);

    public bool IsAnimRunning(LOCAL_ANIM local_anim) =>
        localAnimLst.Exists(animator => animator.CURRENT_ANIM_TYPE == local_anim);

    public void SendCommand(COMMAND_ANIM command)
    {
        foreach (var animator in localAnimLst.ToArray())
            animator.ReceiveCommand(command);
    }

    public void ResetCameraDeep() => localAnimLst.ForEach(static animator => animator.ResetCameraDeep());

    public void Update()
    {
        // Don't use foreach: an animation may clear the list.
        for (int i = 0; i < localAnimLst.Count; i++)
        {
            if (localAnimLst[i] is { Enable: true, NeedDestory: false } animator)
                animator.Update();
        }
        for (int i = localAnimLst.Count - 1; i >= 0; i--)
        {
            var animator = localAnimLst[i];
            if (!animator.NeedDestory)
                continue;
            localAnimLst.RemoveAt(i);
            animator.Destory();
        }
    }

    public void ClearAll()
    {
        var all = localAnimLst.ToArray();
        localAnimLst.Clear();
        foreach (var animator in all)
            animator.Destory();
    }

    /// <summary>What a camera sees now. The caller disposes of the texture.</summary>
    /// <param name="rect">Only its size matters.</param>
    public Texture CaptureCamera(Camera camera, Box rect)
    {
        var picture = Screen.Gpu.CreateTexture(
            rect.Width, rect.Height, TextureKind.DepthTarget, TextureWrap.Clamp, smooth: true, []);
        var before = camera.Target;
        camera.Target = picture;
        camera.Render();
        camera.Target = before;
        return picture;
    }

    /// <summary>What the window shows so far. The caller disposes of the texture.</summary>
    public Texture CaptureScreen(Camera camera, Box rect) => Picture.Read(Screen.Gpu, null, rect).ToTexture(Screen.Gpu);

    /// <summary>
    /// The main camera's view at the first call since <see cref="ClearCacheTexture"/>, for windows. The caller unloads it
    /// and then calls <see cref="ClearCacheTexture"/>.
    /// </summary>
    public UITexture? CaptureMainCameraFullScreen() => CacheTexture ??= Camera.Main is { } camera
        ? new UITexture(CaptureCamera(camera, screenShotSize), DestroyMethod.Unload)
        : null;

    public void ClearCacheTexture() => CacheTexture = null;
}
