using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Engine.Ui;

/// <summary>
/// An object on the stage, with a transform, a style and a mesh. The mesh is only filled again after a change.
/// </summary>
[ForScripts]
public partial class DisplayObject : EventDispatcher, IDisposable
{
    Mesh? mesh;
    bool meshDirty = true;
    Rect meshBounds;
    UITexture? texture;
    Material? material;
    Matrix3x2 matrix;
    bool matrixIsCurrent;
    SceneObject? sceneObject;
    Painting? painting;

    public DisplayObject() => Living++;

    /// <summary>Raised after the mesh was filled. Listeners can modify it.</summary>
    public event Action<Mesh>? MeshFilled;

    /// <summary>The number of objects that aren't disposed.</summary>
    public static int Living { get; private set; }

    public Container? Parent { get; internal set; }

    /// <summary>The UI object that this one displays.</summary>
    public GObject? Owner { get; internal set; }

    public override EventDispatcher? BubblesTo => (EventDispatcher?)Owner ?? Parent;

    public bool OnStage { get; private set; }

    public bool Disposed { get; private set; }

    /// <summary>The position of the top left corner in the parent, before scaling and rotation.</summary>
    public Vector2 Position { get; set => SetTransform(ref field, value); }

    public Vector2 Scale { get; set => SetTransform(ref field, value); } = Vector2.One;

    /// <summary>In degrees, clockwise.</summary>
    public float Rotation { get; set => SetTransform(ref field, value); }

    /// <summary>The centre of scaling and rotation, as a fraction of the size.</summary>
    public Vector2 Pivot { get; set => SetTransform(ref field, value); }

    public Vector2 Size
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            matrixIsCurrent = false;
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

    public float Alpha { get; set => SetStyle(ref field, value); } = 1;

    public bool Grayed { get; set => SetStyle(ref field, value); }

    /// <summary>Multiplied with the colours of the mesh.</summary>
    public Color Color { get; set => SetStyle(ref field, value); } = Color.White;

    /// <summary>Increases the texture's reference count while it is set.</summary>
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

    /// <summary>Null means the default material for images.</summary>
    public Material? Material
    {
        get => material;
        set => SetStyle(ref material, value);
    }

    /// <summary>
    /// A scene object that is active while this object is shown, for components that depend on it. Created on first use.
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

    /// <summary>Transforms from this object to its parent.</summary>
    public ref readonly Matrix3x2 Matrix
    {
        get
        {
            if (!matrixIsCurrent)
            {
                var pivot = Pivot * Size;
                matrix = Matrix3x2.CreateTranslation(-pivot) * Matrix3x2.CreateScale(Scale);
                if (Rotation != 0)
                    matrix *= Matrix3x2.CreateRotation(Rotation * MathF.PI / 180);
                matrix *= Matrix3x2.CreateTranslation(pivot + Position);
                matrixIsCurrent = true;
            }
            return ref matrix;
        }
    }

    /// <summary>
    /// Whether the object has its own draw calls. Moving it is then cheap, which suits windows and scrolling content.
    /// </summary>
    public bool HasOwnDrawCalls
    {
        get => Group != null;
        set
        {
            if (value == HasOwnDrawCalls)
                return;
            Group?.Dispose();
            Group = value ? new DrawGroup(this) : null;
            Parent?.ContentChanged();
        }
    }

    internal DrawGroup? Group { get; private set; }

    /// <summary>Fills the mesh again before the next frame.</summary>
    public void MarkMeshDirty()
    {
        meshDirty = true;
        ContentChanged();
    }

    /// <summary>Call this after a change in the look of this object or its children.</summary>
    public void ContentChanged()
    {
        for (var ancestor = this; ancestor != null; ancestor = ancestor.Parent)
        {
            if (ancestor.Group != null)
            {
                ancestor.Group.Dirty = true;
                break;
            }
        }
        Stage.Redraw();
    }

    /// <summary>Transforms from this object to the window's pixels.</summary>
    public Matrix3x2 ToScreen()
    {
        var result = Matrix;
        for (var ancestor = Parent; ancestor != null; ancestor = ancestor.Parent)
            result *= ancestor.Matrix;
        return result;
    }

    /// <summary>Transforms from the window's pixels to this object.</summary>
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

    /// <summary>Returns the object at a point in local coordinates, or null.</summary>
    public virtual DisplayObject? HitTest(Vector2 point) => new Rect(0, 0, Size.X, Size.Y).Contains(point) ? this : null;

    /// <summary>Fills the empty mesh, in local coordinates.</summary>
    protected virtual void FillMesh(Mesh into) { }

    protected virtual void Resized() => MarkMeshDirty();

    /// <summary>Adds the object's mesh to a draw group.</summary>
    /// <param name="look">The style inherited from the ancestors.</param>
    internal virtual void AddToGroup(DrawGroup group, in Matrix3x2 toGroup, in Look look)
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

    /// <summary>Moves the scene object, if there is one, to the parent of unused objects.</summary>
    internal void ParkUnder(SceneObject parent) => sceneObject?.Transform.SetParent(parent.Transform, keepWorldPlace: false);

    internal virtual void MarkAllMeshesDirty()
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

    /// <summary>Call this after a change that affects only the transform.</summary>
    protected void Moved()
    {
        if (Group != null)
            Stage.Redraw();
        else
            Parent?.ContentChanged();
    }

    void SetTransform<T>(ref T field, T value) where T : IEquatable<T>
    {
        if (field.Equals(value))
            return;
        field = value;
        matrixIsCurrent = false;
        Moved();
    }

    void SetStyle<T>(ref T field, T value)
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

/// <summary>The style that objects inherit from their ancestors.</summary>
readonly record struct Look(Color Tint, bool Gray)
{
    public static readonly Look Plain = new(Color.White, false);

    public Look With(DisplayObject below) => new(
        new Color(
            Tint.R * below.Color.R, Tint.G * below.Color.G, Tint.B * below.Color.B, Tint.A * below.Color.A * below.Alpha),
        Gray || below.Grayed);
}
