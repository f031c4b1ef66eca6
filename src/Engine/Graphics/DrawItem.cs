using System.Numerics;

namespace Engine.Graphics;

/// <summary>One thing to draw: a range of a mesh with a material.</summary>
public struct DrawItem
{
    public Mesh Mesh;
    public int First;
    public int Count;
    public Material Material;

    /// <summary>Values of this slot alone; they win over the material's, and those over the global ones.</summary>
    public ShaderValues? Slot;

    public Matrix4x4 World;

    /// <summary>Nothing is drawn outside.</summary>
    public Box? Clip;

    /// <summary>It is also among the <see cref="DrawPass.Shadows"/>.</summary>
    public bool CastsShadow;
}

/// <summary>Where and how one list of items is drawn.</summary>
public struct DrawPass
{
    /// <summary>Null is the window.</summary>
    public Texture? Target;

    /// <summary>Empty is all of the target.</summary>
    public Box View;

    /// <summary>Null keeps what is there.</summary>
    public Color? ClearColor;

    public bool ClearDepth;

    /// <summary>From the world to the camera's space.</summary>
    public Matrix4x4 Camera;

    /// <summary>From the camera's space to the screen, depth 0 to 1.</summary>
    public Matrix4x4 Projection;

    /// <summary>
    /// Where the shadows of the items are drawn before the items themselves, and the material that lays them down: its vertex
    /// stage finds the matrix from the world to the screen at "_WorldToScreen" of the objects.
    /// </summary>
    public (Texture Target, Material Shade)? Shadows;

    /// <summary>For flat pictures: x and y are pixels from the view's top left, z grows away from the player.</summary>
    public static DrawPass Flat(Texture? target, Box view) => new()
    {
        Target = target,
        View = view,
        Camera = Matrix4x4.Identity,
        Projection = Matrix4x4.CreateOrthographicOffCenterLeftHanded(0, view.Width, view.Height, 0, -1000, 1000),
    };
}
