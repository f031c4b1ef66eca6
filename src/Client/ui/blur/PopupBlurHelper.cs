/*
 * Lends out images that cover the stage and show a blurred snapshot of the world and windows.
 * GetOne reuses an image from the stack or makes one, then captures the screen anew; ReturnOne
 * detaches the image and stacks it with its texture for the next call. Images on loan aren't in
 * the stack, so OnDestroy frees only those that were returned.
 */
using System.Numerics;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

/// <summary>Provides blurred images of the current screen, as backgrounds for popups.</summary>
[ForScripts]
public sealed class PopupBlurHelper : Component
{
    readonly Stack<GImage> unusedImages = [];

    /// <summary>The caller must return the image with <see cref="ReturnOne"/>.</summary>
    public GImage GetOne()
    {
        if (!unusedImages.TryPop(out var image))
            image = new GImage { Home = GRoot.Instance };
        // Dividing converts stage values to the root's units: an OffsetX of 100 with a scale
        // factor of 2 gives -50.
        image.XY = new Vector2(-Stage.Instance.OffsetX / GRoot.ContentScaleFactor, 0);
        image.Size = Stage.Instance.Size / GRoot.ContentScaleFactor;
        CaptureScreen(image);
        return image;
    }

    /// <returns>Always true.</returns>
    public bool ReturnOne(GImage? image)
    {
        if (image == null)
            return true;
        image.RemoveFromParent();
        unusedImages.Push(image);
        return true;
    }

    /// <summary>Draws the world and the windows above it into the image's own texture.</summary>
    public static void CaptureScreen(GImage image)
    {
        var gpu = Screen.Gpu;
        var (width, height) = (SceneBlurHelper.Width, SceneBlurHelper.Height);
        // The texture is replaced only when the target size has changed. A screen of 1920 x 1080
        // needs 240 x 135, as SCALE_LESS is 8.
        if (image.Texture?.Native is not { } picture || picture.Width != width || picture.Height != height)
        {
            image.Texture?.Unload();
            picture = gpu.CreateTexture(width, height, TextureKind.Target, TextureWrap.Clamp, smooth: true, []);
            image.Texture = new UITexture(picture, DestroyMethod.Unload);
        }
        var world = gpu.Targets.Take(Screen.Width, Screen.Height, TextureKind.DepthTarget);
        DrawWorld(world);
        var windows = gpu.Targets.Take(width, height);
        GameApp.Instance.FairyManager.uiCaptureHelper.Capture(windows);
        SceneBlurHelper.BlurInto(picture, world, windows);
        // Both targets are borrowed and may go back only after BlurInto has read them.
        gpu.Targets.Return(windows);
        gpu.Targets.Return(world);
    }

    protected override void OnDestroy()
    {
        foreach (var image in unusedImages)
        {
            image.Texture?.Unload();
            image.Dispose();
        }
        unusedImages.Clear();
    }

    static void DrawWorld(Texture target)
    {
        // This empty pass clears colour and depth, so the target is black even without a main
        // camera.
        Screen.Gpu.Draw(new DrawPass { Target = target, ClearColor = Color.Black, ClearDepth = true }, []);
        Camera.Main?.RenderTo(target);
    }
}
