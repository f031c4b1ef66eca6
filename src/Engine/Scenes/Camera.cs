using Engine.Display;
using Engine.Graphics;

namespace Engine.Scenes;

/// <summary>What a camera wipes before it draws.</summary>
public enum ClearMode : byte
{
    /// <summary>Colour and depth.</summary>
    Color,

    /// <summary>Draws over what is there, in front of all of it.</summary>
    Depth,

    Nothing,
}

/// <summary>Draws what it sees to the window or to a texture, each frame while running.</summary>
[ForScripts]
public sealed partial class Camera : Component
{
    static readonly List<Camera> running = [];
    static readonly List<Camera> drawing = [];

    readonly DrawList list = new();

    /// <summary>Told after this camera has drawn.</summary>
    public event Action<Camera>? Drawn;

    /// <summary>The cameras that draw each frame, in no particular order.</summary>
    public static IReadOnlyList<Camera> All => running;

    /// <summary>The running camera on the object "Main Camera", if there is one.</summary>
    public static Camera? Main
    {
        get
        {
            foreach (var camera in running)
            {
                if (camera.Object.Name == "Main Camera")
                    return camera;
            }
            return null;
        }
    }

    /// <summary>Cameras draw from the lowest to the highest.</summary>
    public float Depth { get; set; }

    /// <summary>One bit for each layer that it sees.</summary>
    public int CullingMask { get; set; } = ~(1 << Layers.UI);

    public ClearMode Clear { get; set; }

    public Color Background { get; set; } = Color.Black;

    /// <summary>Null is the window.</summary>
    public Texture? Target { get; set; }

    /// <summary>Null for none.</summary>
    public Shadows? Shadows { get; set; }

    /// <summary>Draws now, whether running or not.</summary>
    public void Render()
    {
        if (PixelWidth == 0 || PixelHeight == 0 || Target is { Alive: false })
            return;
        FindSteps();
        if (steps.Count == 0)
            DrawTo(Output);
        else
            DrawInSteps();
        try
        {
            Drawn?.Invoke(this);
        }
        catch (Exception e)
        {
            Log.Error($"After the camera \"{Object.Name}\" has drawn", e);
        }
    }

    /// <summary>Draws now to this texture; the camera keeps its own target.</summary>
    public void RenderTo(Texture texture)
    {
        var usual = Target;
        Target = texture;
        try
        {
            Render();
        }
        finally
        {
            Target = usual;
        }
    }

    /// <summary>
    /// What this camera would draw of one object and all below it, whatever their layers and places: for pictures that
    /// others put together. Good until this camera draws or is asked again.
    /// </summary>
    public ReadOnlySpan<DrawItem> Collect(SceneObject root) => list.Fill(this, root);

    /// <summary>Called by the frame loop alone.</summary>
    internal static void DrawAll()
    {
        // Whoever is told that one has drawn may switch others on or off.
        drawing.Clear();
        foreach (var camera in running)
        {
            int place = drawing.Count;
            while (place > 0 && drawing[place - 1].Depth > camera.Depth)
                place--;
            drawing.Insert(place, camera);
        }
        BeginCanvas();
        foreach (var camera in drawing)
        {
            if (camera.Running)
                camera.Render();
        }
        EndCanvas();
    }

    protected override void OnEnabled() => running.Add(this);

    protected override void OnDisabled() => running.Remove(this);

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
