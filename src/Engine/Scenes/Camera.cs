using Engine.Display;
using Engine.Graphics;

namespace Engine.Scenes;

/// <summary>What a camera clears before it draws.</summary>
public enum ClearMode : byte
{
    /// <summary>Clears colour and depth.</summary>
    Color,

    /// <summary>Clears only the depth, so that everything is drawn in front of the previous content.</summary>
    Depth,

    Nothing,
}

/// <summary>Draws the visible objects to the window or to a texture in each frame.</summary>
[ForScripts]
public sealed partial class Camera : Component
{
    static readonly List<Camera> enabledCameras = [];
    static readonly List<Camera> sortedByDepth = [];

    readonly DrawList list = new();

    /// <summary>Raised after this camera has drawn.</summary>
    public event Action<Camera>? Drawn;

    /// <summary>The enabled cameras, in no particular order.</summary>
    public static IReadOnlyList<Camera> All => enabledCameras;

    /// <summary>The enabled camera of the object "Main Camera", or null.</summary>
    public static Camera? Main
    {
        get
        {
            foreach (var camera in enabledCameras)
            {
                if (camera.Object.Name == "Main Camera")
                    return camera;
            }
            return null;
        }
    }

    /// <summary>Cameras with a lower depth draw first.</summary>
    public float Depth { get; set; }

    /// <summary>A bit mask of the visible layers.</summary>
    public int CullingMask { get; set; } = ~(1 << Layers.UI);

    public ClearMode Clear { get; set; }

    public Color Background { get; set; } = Color.Black;

    /// <summary>Null means the window.</summary>
    public Texture? Target { get; set; }

    /// <summary>Null disables shadows.</summary>
    public Shadows? Shadows { get; set; }

    /// <summary>Draws immediately, even if the camera is disabled.</summary>
    public void Render()
    {
        if (PixelWidth == 0 || PixelHeight == 0 || Target is { Alive: false })
            return;
        FindEffects();
        if (effects.Count == 0)
            DrawTo(Output);
        else
            DrawWithEffects();
        try
        {
            Drawn?.Invoke(this);
        }
        catch (Exception e)
        {
            Log.Error($"A listener failed after the camera \"{Object.Name}\" had drawn", e);
        }
    }

    /// <summary>Draws immediately to a texture, without changing <see cref="Target"/>.</summary>
    public void RenderTo(Texture texture)
    {
        var previousTarget = Target;
        Target = texture;
        try
        {
            Render();
        }
        finally
        {
            Target = previousTarget;
        }
    }

    /// <summary>
    /// Returns the draw calls for an object and its children, regardless of their layers and positions. For code that
    /// draws them itself, such as the UI. The result is valid until the camera draws or this is called again.
    /// </summary>
    public ReadOnlySpan<DrawItem> Collect(SceneObject root) => list.Fill(this, root);

    /// <summary>Called once per frame.</summary>
    internal static void DrawAll()
    {
        // Copy the list, because listeners may enable or disable cameras.
        sortedByDepth.Clear();
        foreach (var camera in enabledCameras)
        {
            int index = sortedByDepth.Count;
            while (index > 0 && sortedByDepth[index - 1].Depth > camera.Depth)
                index--;
            sortedByDepth.Insert(index, camera);
        }
        BeginCanvas();
        foreach (var camera in sortedByDepth)
        {
            if (camera.Running)
                camera.Render();
        }
        EndCanvas();
    }

    protected override void OnEnabled() => enabledCameras.Add(this);

    protected override void OnDisabled() => enabledCameras.Remove(this);

    void DrawTo(Texture? target)
    {
        var pass = new DrawPass
        {
            Target = target,
            View = new Box(0, 0, PixelWidth, PixelHeight),
            ClearColor = Clear == ClearMode.Color ? Background : null,
            ClearDepth = Clear != ClearMode.Nothing,
            Camera = View,
            Projection = Projection,
            Shadows = Shadows?.Begin(this),
        };
        Screen.Gpu.Draw(pass, list.Fill(this, pass.Camera * pass.Projection));
    }
}
