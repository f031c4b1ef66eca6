using System.Numerics;

namespace Engine.Graphics;

/// <summary>A draw call: a range of a mesh's indices with a material.</summary>
public struct DrawItem
{
    public Mesh Mesh;

    /// <summary>The first index of the mesh to draw.</summary>
    public int First;

    /// <summary>The number of indices.</summary>
    public int Count;

    public Material Material;

    /// <summary>
    /// Shader values for this item only. They override those of the material, which override the global ones.
    /// </summary>
    public ShaderValues? Values;

    public Matrix4x4 World;

    /// <summary>The area to which drawing is limited.</summary>
    public Box? Clip;

    /// <summary>Whether the item is also drawn to <see cref="DrawPass.Shadows"/>.</summary>
    public bool CastsShadow;

    /// <summary>Whether the item is drawn in front of everything before it, whatever its depth.</summary>
    public bool ClearsDepth;
}

/// <summary>The target and camera for a list of items.</summary>
public struct DrawPass
{
    /// <summary>Null means the window.</summary>
    public Texture? Target;

    /// <summary>Empty means the whole target.</summary>
    public Box View;

    /// <summary>Null keeps the previous content.</summary>
    public Color? ClearColor;

    public bool ClearDepth;

    /// <summary>Transforms from the world to the camera.</summary>
    public Matrix4x4 Camera;

    /// <summary>Transforms from the camera to the screen, with a depth from 0 to 1.</summary>
    public Matrix4x4 Projection;

    /// <summary>
    /// The texture for the items' shadows, and the material that draws them. Shadows are drawn before the items. The texture
    /// shows the same view as the target. In the material's vertex shader, "matrixAt(_WorldToScreen)" is the matrix that
    /// transforms from the world to this view.
    /// </summary>
    public (Texture Target, Material Shade)? Shadows;

    /// <summary>
    /// For 2D drawing. X and y are pixels from the top left corner of the view, and z grows away from the viewer.
    /// </summary>
    public static DrawPass Flat(Texture? target, Box view) => new()
    {
        Target = target,
        View = view,
        Camera = Matrix4x4.Identity,
        Projection = Matrix4x4.CreateOrthographicOffCenterLeftHanded(0, view.Width, view.Height, 0, -1000, 1000),
    };
}
