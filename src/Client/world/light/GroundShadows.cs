using System.Numerics;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>
/// Puts all shadows that the camera beside it sees into one picture, which darkens the ground once, so that crossing shadows
/// never add up. Whatever is on the layer "Shadow" is part of it, too, and isn't seen otherwise.
/// </summary>
public sealed class GroundShadows : Component
{
    public const int Layer = 28;

    /// <summary>How many times smaller than the screen the picture is: enlarged, its borders are soft.</summary>
    const int Shrink = 2;

    /// <summary>How far a point throws its shadow to the right, and towards the viewer, for each unit that it is high.</summary>
    static readonly Vector2 fall = new(0.62f, 0.47f);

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

        // The camera beside it has it draw.
        shadowCamera.Enabled = false;
        camera.Shadows = new Shadows(shadowCamera, new Material(Shaders.Find("Tovrin/CastShadowShader")), fall);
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
