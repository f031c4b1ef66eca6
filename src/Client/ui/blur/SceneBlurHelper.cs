using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

/// <summary>
/// Added to the camera for full-screen effects: creates the blurred background of modal windows. At home, the background is drawn once, and
/// the world isn't drawn until the windows close; elsewhere, it is updated in each frame.
/// </summary>
[ForScripts]
public sealed class SceneBlurHelper : Component, IImageEffect
{
    public const int SCALE_LESS = 8;

    /// <summary>The blur radius in pixels of the screen.</summary>
    const float BlurRadius = 12;

    /// <summary>The windows were drawn on a transparent texture, so their colors are premultiplied with alpha.</summary>
    static readonly Material premultiplied = new(Shaders.Make("BlitUICameraImage", """
        #pragma blend premultiplied
        void main()
        {
            color = texture(_MainTex, uv);
        }
        """));

    bool isOutdated;
    int savedCullingMask;
    int drawnQuality;

    public static int Width => Math.Max(Screen.Width / SCALE_LESS, 1);

    public static int Height => Math.Max(Screen.Height / SCALE_LESS, 1);

    /// <summary>The background of modal windows. Null until one opens.</summary>
    public static Texture? screenRT => Picture.Native;

    internal static UITexture Picture { get; } = new(null);

    /// <summary>An image of the windows behind the modal window. Null ends the blur.</summary>
    public Texture? uiTex
    {
        get;
        set
        {
            field = value;
            Enabled = isOutdated = value != null;

            // Another window may open in the same frame, and its background needs the world, too.
            ShowWorld();
        }
    }

    static bool AtHome => GameApp.Instance.LevelManager is { LevelType: LevelTypeE.home };

    static bool IsRightSize => screenRT is { Alive: true } picture && picture.Width == Width && picture.Height == Height;

    void IImageEffect.Apply(Texture picture, Texture? target)
    {
        if (isOutdated)
        {
            Compose(picture);
            if (AtHome)
                HideWorld();
        }
        Screen.Gpu.Copy(picture, target);
    }

    /// <summary>Draws the world and the windows above it into a small texture, and blurs it.</summary>
    internal static void BlurInto(Texture target, Texture world, Texture windows)
    {
        var gpu = Screen.Gpu;
        var sharp = gpu.Targets.Take(target.Width, target.Height);
        gpu.Copy(world, sharp);
        gpu.Copy(windows, sharp, premultiplied);
        gpu.Blur(sharp, target, BlurRadius / SCALE_LESS);
        gpu.Targets.Return(sharp);
    }

    /// <summary>Draws the background again when the size of the game's window or the graphics quality has changed.</summary>
    protected override void OnFrame()
    {
        if (isOutdated || IsRightSize && drawnQuality == GameApp.Instance.FairyManager.mQuality)
            return;
        isOutdated = true;
        ShowWorld();
    }

    protected override void OnDisabled() => ShowWorld();

    void ShowWorld()
    {
        if (savedCullingMask != 0 && Camera.Main is { CullingMask: 0 } world)
            world.CullingMask = savedCullingMask;
        savedCullingMask = 0;
    }

    void Compose(Texture picture)
    {
        var gpu = Screen.Gpu;
        if (!IsRightSize)
        {
            screenRT?.Dispose();
            Picture.Reload(gpu.CreateTexture(Width, Height, TextureKind.Target, TextureWrap.Clamp, smooth: true, []));
        }
        drawnQuality = GameApp.Instance.FairyManager.mQuality;
        if (drawnQuality == 0)
        {
            // Without a blur, details would look like coarse blocks. Enlarging a smaller copy softens them faster than a blur.
            var small = gpu.Targets.Take(Math.Max(Width / 2, 1), Math.Max(Height / 2, 1));
            gpu.Copy(picture, screenRT!);
            gpu.Copy(screenRT!, small);
            gpu.Copy(uiTex!, small, premultiplied);
            gpu.Copy(small, screenRT);
            gpu.Targets.Return(small);
            return;
        }
        BlurInto(screenRT!, picture, uiTex!);
    }

    void HideWorld()
    {
        isOutdated = false;
        if (Camera.Main is not { CullingMask: not 0 } world)
            return;
        savedCullingMask = world.CullingMask;
        world.CullingMask = 0;
    }
}
