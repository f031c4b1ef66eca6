using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Engine.Ui;

/// <summary>Something drawn on the stage: a place, a look and a mesh that is filled when it changed.</summary>
[ForScripts]
public partial class DisplayObject : EventDispatcher, IDisposable
{
    Mesh? mesh;
    bool meshDirty = true;
    Rect meshBounds;
    UITexture? texture;
    Material? material;
    Matrix3x2 matrix;
    bool matrixKnown;
    SceneObject? sceneObject;
    Painting? painting;

    public DisplayObject() => Living++;

    /// <summary>Called when the mesh was drawn anew, and may change it.</summary>
    public event Action<Mesh>? MeshFilled;

    /// <summary>How many there are that nobody disposed of.</summary>
    public static int Living { get; private set; }

    public Container? Parent { get; internal set; }

    /// <summary>The UI object that this shows.</summary>
    public GObject? Owner { get; internal set; }

    public override EventDispatcher? BubblesTo => (EventDispatcher?)Owner ?? Parent;

    public bool OnStage { get; private set; }

    public bool Disposed { get; private set; }

    /// <summary>Where the unscaled, unturned object's top left corner is in its parent.</summary>
    public Vector2 Position { get; set => Place(ref field, value); }

    public Vector2 Scale { get; set => Place(ref field, value); } = Vector2.One;

    /// <summary>In degrees, clockwise.</summary>
    public float Rotation { get; set => Place(ref field, value); }

    /// <summary>The point it turns and grows around, as a share of its size.</summary>
    public Vector2 Pivot { get; set => Place(ref field, value); }

    public Vector2 Size
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            matrixKnown = false;
            Resized();
        }
    }

    public bool Visible
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            Parent?.ContentChanged();
            RefreshSceneObject();
        }
    } = true;

    public bool Touchable { get; set; } = true;

    public float Alpha { get; set => Restyle(ref field, value); } = 1;

    public bool Grayed { get; set => Restyle(ref field, value); }

    /// <summary>Multiplied with the colours of the mesh.</summary>
    public Color Color { get; set => Restyle(ref field, value); } = Color.White;

    /// <summary>What the mesh shows; while it is set, the texture counts as shown.</summary>
    public UITexture? Texture
    {
        get => texture;
        set
        {
            if (texture == value)
                return;
            texture?.ReleaseRef();
            texture = value;
            value?.AddRef();
            MarkMeshDirty();
        }
    }

    /// <summary>Null is the usual one for pictures.</summary>
    public Material? Material
    {
        get => material;
        set => Restyle(ref material, value);
    }

    /// <summary>
    /// The engine's object that stands for this one, for components that want to know whether it is shown. Made when
    /// first asked for.
    /// </summary>
    public SceneObject SceneObject
    {
        get
        {
            if (sceneObject == null)
            {
                sceneObject = new SceneObject(Owner?.Name ?? GetType().Name, Stage.CameraObject.Transform);
                sceneObject.Layer = Stage.CameraObject.Layer;
                RefreshSceneObject();
            }
            return sceneObject;
        }
    }

    /// <summary>From this object's space to its parent's.</summary>
    public ref readonly Matrix3x2 Matrix
    {
        get
        {
            if (!matrixKnown)
            {
                var pivot = Pivot * Size;
                matrix = Matrix3x2.CreateTranslation(-pivot) * Matrix3x2.CreateScale(Scale);
                if (Rotation != 0)
                    matrix *= Matrix3x2.CreateRotation(Rotation * MathF.PI / 180);
                matrix *= Matrix3x2.CreateTranslation(pivot + Position);
                matrixKnown = true;
            }
            return ref matrix;
        }
    }

    /// <summary>
    /// Draws its content apart from its parent's: moving it then rebuilds neither. For windows and what scrolls.
    /// </summary>
    public bool SplitOff
    {
        get => Group != null;
        set
        {
            if (value == SplitOff)
                return;
            Group?.Dispose();
            Group = value ? new DrawGroup(this) : null;
            Parent?.ContentChanged();
        }
    }

    internal DrawGroup? Group { get; private set; }

    /// <summary>Redraws the mesh before the next frame.</summary>
    public void MarkMeshDirty()
    {
        meshDirty = true;
        ContentChanged();
    }

    /// <summary>It, or something in it, looks different.</summary>
    public void ContentChanged()
    {
        for (var above = this; above != null; above = above.Parent)
        {
            if (above.Group != null)
            {
                above.Group.Dirty = true;
                break;
            }
        }
        Stage.Redraw();
    }

    /// <summary>From this object's space to the window's pixels.</summary>
    public Matrix3x2 ToScreen()
    {
        var result = Matrix;
        for (var above = Parent; above != null; above = above.Parent)
            result *= above.Matrix;
        return result;
    }

    /// <summary>From the window's pixels to this object's space.</summary>
    public Matrix3x2 FromScreen() => Matrix3x2.Invert(ToScreen(), out var inverse) ? inverse : default;

    public Vector2 LocalToGlobal(Vector2 point) => Vector2.Transform(point, ToScreen());

    public Vector2 GlobalToLocal(Vector2 point) => Vector2.Transform(point, FromScreen());

    public void RemoveFromParent() => Parent?.RemoveChild(this);

    public virtual void Dispose()
    {
        if (Disposed)
            return;
        Disposed = true;
        Living--;
        RemoveFromParent();
        RemoveListeners();
        Texture = null;
        mesh?.Dispose();
        painting?.Dispose();
        Group?.Dispose();
        sceneObject?.DestroyNow();
        GC.SuppressFinalize(this);
    }

    /// <summary>What the pointer meets at a point of this object's space.</summary>
    public virtual DisplayObject? HitTest(Vector2 point) => new Rect(0, 0, Size.X, Size.Y).Contains(point) ? this : null;

    /// <summary>Draws into the emptied mesh what the object shows, in its own space.</summary>
    protected virtual void FillMesh(Mesh into) { }

    protected virtual void Resized() => MarkMeshDirty();

    /// <summary>Hands over what is to be drawn.</summary>
    /// <param name="look">Colour and opacity of what lies above.</param>
    internal virtual void Gather(DrawGroup group, in Matrix3x2 toGroup, in Look look)
    {
        if (meshDirty)
        {
            mesh ??= new Mesh();
            mesh.Clear();
            FillMesh(mesh);
            MeshFilled?.Invoke(mesh);
            meshBounds = DrawGroup.BoundsOf(mesh);
            meshDirty = false;
        }
        if (mesh!.IndexCount == 0)
            return;
        var drawnWith = material ?? (look.Gray ? UIMaterials.Gray : UIMaterials.Image);
        group.Add(mesh, meshBounds, texture, drawnWith, toGroup, look.Tint);
    }

    /// <summary>Puts the scene object, if there is one, where unused ones stand.</summary>
    internal void ParkUnder(SceneObject place) => sceneObject?.Transform.SetParent(place.Transform, keepWorldPlace: false);

    internal virtual void RefillMesh()
    {
        meshDirty = true;
        ContentChanged();
    }

    internal virtual void SetOnStage(bool on)
    {
        if (OnStage == on)
            return;
        OnStage = on;
        RefreshSceneObject();
        Owner?.StageChanged(on);
        ((EventDispatcher?)Owner ?? this).Dispatch(on ? UIEvent.AddedToStage : UIEvent.RemovedFromStage);
    }

    /// <summary>Its place changed, but not what it shows.</summary>
    protected void Moved()
    {
        if (Group != null)
            Stage.Redraw();
        else
            Parent?.ContentChanged();
    }

    void Place<T>(ref T field, T value) where T : IEquatable<T>
    {
        if (field.Equals(value))
            return;
        field = value;
        matrixKnown = false;
        Moved();
    }

    void Restyle<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        Parent?.ContentChanged();
    }

    void RefreshSceneObject()
    {
        if (sceneObject != null)
            sceneObject.Active = OnStage && Visible;
    }
}

/// <summary>What objects take over from those that hold them.</summary>
readonly record struct Look(Color Tint, bool Gray)
{
    public static readonly Look Plain = new(Color.White, false);

    public Look With(DisplayObject below) => new(
        new Color(
            Tint.R * below.Color.R, Tint.G * below.Color.G, Tint.B * below.Color.B, Tint.A * below.Color.A * below.Alpha),
        Gray || below.Grayed);
}
