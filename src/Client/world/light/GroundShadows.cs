using System.Numerics;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>
/// Draws all shadows into one texture, which darkens the ground once. Otherwise, overlapping shadows would be darker.
/// Everything on the layer "Shadow" appears only in this texture.
/// </summary>
public sealed class GroundShadows : Component
{
    public const int Layer = 28;

    /// <summary>The texture is smaller than the screen by this factor. Scaling it up makes the edges soft.</summary>
    const int Shrink = 2;

    /// <summary>The offset of a point's shadow to the right and towards the camera, per unit of height.</summary>
    static readonly Vector2 shadowOffset = new(0.62f, 0.47f);

    Camera? shadowCamera;

    static GroundShadows() => Layers.SetName(Layer, "Shadow");

    protected override void OnStart()
    {
        var camera = Object.Get<Camera>()!;
        camera.CullingMask &= ~(1 << Layer);
        shadowCamera = new SceneObject("Shadow Camera", Transform).Add<Camera>();
        shadowCamera.CullingMask = 1 << Layer;
        new SceneObject("Foot Shades", Transform) { Layer = Layer }.Add<FootShades>();
        shadowCamera.Background = Color.White;

        // The main camera triggers the drawing of the shadows.
        shadowCamera.Enabled = false;
        camera.Shadows = new Shadows(shadowCamera, new Material(Shaders.Find("Tovrin/CastShadowShader")), shadowOffset);
    }

    protected override void OnLateFrame()
    {
        var camera = Object.Get<Camera>()!;
        (shadowCamera!.FieldOfView, shadowCamera.Near, shadowCamera.Far) = (camera.FieldOfView, camera.Near, camera.Far);
        int width = (Screen.Width + Shrink - 1) / Shrink;
        int height = (Screen.Height + Shrink - 1) / Shrink;
        if (shadowCamera.Target is { Alive: true } target && target.Width == width && target.Height == height)
            return;
        shadowCamera.Target?.Dispose();
        shadowCamera.Target = Screen.Gpu.CreateTexture(width, height, TextureKind.Target, TextureWrap.Clamp, smooth: true, []);
        Screen.Gpu.Globals.Set("ShadowGlobal", shadowCamera.Target);
        Screen.Gpu.Globals.Set("ScreenSizeGlobal", new Vector4(Screen.Width, Screen.Height, 0, 0));
    }

    protected override void OnDestroy()
    {
        shadowCamera?.Target?.Dispose();
        Screen.Gpu.Globals.Set("ShadowGlobal", (Texture?)null);
    }
}
