using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

/// <summary>
/// Beside the camera of the world: makes the small blurred picture of everything that modal windows are shown on. At home the
/// world stands still behind them, and isn't drawn meanwhile; elsewhere it goes on.
/// </summary>
[ForScripts]
public sealed class SceneBlurHelper : Component, IImageStep
{
    public const int SCALE_LESS = 8;

    /// <summary>Pixels of the screen that run into each other.</summary>
    const float Blur = 12;

    /// <summary>Windows were drawn on nothing, so their colours have been multiplied with their alpha.</summary>
    static readonly Material over = new(Shaders.Make("BlitUICameraImage", """
        #pragma blend premultiplied
        void main()
        {
            color = texture(_MainTex, uv);
        }
        """));

    bool isOutdated;
    int cameraHideMask;

    public static int Width => Math.Max(Screen.Width / SCALE_LESS, 1);

    public static int Height => Math.Max(Screen.Height / SCALE_LESS, 1);

    /// <summary>What the modal windows are shown on.</summary>
    public static UITexture Picture { get; } = new(null);

    /// <summary>The windows that lie behind; none ends the blur.</summary>
    public Texture? uiTex
    {
        get;
        set
        {
            field = value;
            Enabled = isOutdated = value != null;

            // One window may follow another in the same frame: its picture needs the world, too.
            Thaw();
        }
    }

    static bool AtHome => GameApp.Instance.LevelManager is { LevelType: LevelTypeE.home };

    static bool IsRightSize => Picture.Native is { Alive: true } picture && picture.Width == Width && picture.Height == Height;

    Camera? World => Object.Components.OfType<Camera>().FirstOrDefault();

    void IImageStep.Pass(Texture picture, Texture? target)
    {
        if (isOutdated)
        {
            Compose(picture);
            if (AtHome)
                Freeze();
        }
        Screen.Gpu.Copy(picture, target);
    }

    /// <summary>Fills a small picture with the world and the windows above it.</summary>
    internal static void BlurInto(Texture target, Texture world, Texture windows)
    {
        var gpu = Screen.Gpu;
        var sharp = gpu.Targets.Take(target.Width, target.Height);
        gpu.Copy(world, sharp);
        gpu.Copy(windows, sharp, over);
        gpu.Blur(sharp, target, Blur / SCALE_LESS);
        gpu.Targets.Return(sharp);
    }

    /// <summary>A picture that stands still is made again when the window has another size.</summary>
    protected override void OnFrame()
    {
        if (isOutdated || IsRightSize)
            return;
        isOutdated = true;
        Thaw();
    }

    protected override void OnDisabled() => Thaw();

    void Thaw()
    {
        if (cameraHideMask != 0 && World is { CullingMask: 0 } world)
            world.CullingMask = cameraHideMask;
        cameraHideMask = 0;
    }

    void Compose(Texture picture)
    {
        var gpu = Screen.Gpu;
        if (!IsRightSize)
        {
            Picture.Native?.Dispose();
            Picture.Reload(gpu.CreateTexture(Width, Height, TextureKind.Target, TextureWrap.Clamp, smooth: true, []));
        }
        var screenRT = Picture.Native!;
        if (GameApp.Instance.FairyManager.mQuality == 0)
        {
            gpu.Copy(picture, screenRT);
            gpu.Copy(uiTex!, screenRT, over);
            return;
        }
        BlurInto(screenRT, picture, uiTex!);
    }

    void Freeze()
    {
        isOutdated = false;
        if (World is not { CullingMask: not 0 } world)
            return;
        cameraHideMask = world.CullingMask;
        world.CullingMask = 0;
    }
}
