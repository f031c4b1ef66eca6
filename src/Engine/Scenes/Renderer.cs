using System.Numerics;
using Engine.Graphics;

namespace Engine.Scenes;

/// <summary>The base of everything that cameras draw: a mesh with one material per slot.</summary>
[ForScripts]
public abstract class Renderer : Component
{
    static readonly List<Renderer> shown = [];
    static Material? plainMaterial;
    static int lastId;

    readonly List<ShaderValues?> values = [];
    SortingGroup? group;
    int groupVersion = -1;

    /// <summary>The index in <see cref="shown"/>.</summary>
    int index;

    /// <summary>Renderers with a higher value are drawn later, regardless of their position.</summary>
    public int SortingOrder { get; set; }

    /// <summary>
    /// One material per sub-mesh. Additional materials draw the same sub-meshes again, from the first one on. These copies are drawn
    /// before the normal ones.
    /// </summary>
    public List<Material?> Materials { get; set; } = [];

    /// <summary>The first material.</summary>
    public Material? Material
    {
        get => Materials.Count > 0 ? Materials[0] : null;
        set
        {
            if (Materials.Count == 0)
                Materials.Add(value);
            else
                Materials[0] = value;
        }
    }

    /// <summary>Whether the object casts a shadow, if the camera has <see cref="Shadows"/>.</summary>
    public bool CastsShadow { get; set; }

    /// <summary>The bounds in world coordinates. Null means unknown, so that the object is always drawn.</summary>
    public virtual Bounds? Bounds => null;

    internal static List<Renderer> Shown => shown;

    /// <summary>Unique. Keeps the order of renderers at the same position stable.</summary>
    internal int Id { get; } = ++lastId;

    /// <summary>The number of slots. A slot is an index in <see cref="Materials"/>.</summary>
    internal int SlotCount => Materials.Count == 0 && DefaultMaterial != null ? 1 : Materials.Count;

    internal SortingGroup? Group
    {
        get
        {
            if (SortingGroup.RunningCount == 0)
                return null;
            if (groupVersion != SortingGroup.Version)
            {
                groupVersion = SortingGroup.Version;
                group = FindGroup();
            }
            return group;
        }
    }

    protected static int MainTexture { get; } = ShaderValue.Id("_MainTex");

    /// <summary>The material for textures multiplied with vertex colours.</summary>
    protected static Material PlainMaterial => plainMaterial ??= new Material(Shaders.Find("Sprite"));

    /// <summary>Used if there are no <see cref="Materials"/>.</summary>
    protected virtual Material? DefaultMaterial => null;

    /// <summary>Returns the shader values of a slot. They override those of its material.</summary>
    public ShaderValues Values(int slot = 0)
    {
        while (values.Count <= slot)
            values.Add(null);
        return values[slot] ??= new ShaderValues();
    }

    /// <summary>Returns the mesh for a camera, or null to draw nothing.</summary>
    /// <param name="world">Transforms from the mesh to the world.</param>
    protected internal abstract Mesh? GetMesh(Camera camera, out Matrix4x4 world);

    internal Material? MaterialAt(int slot) => Materials.Count == 0 ? DefaultMaterial : Materials[slot];

    internal ShaderValues? ValuesAt(int slot) => slot < values.Count ? values[slot] : null;

    protected override void OnEnabled()
    {
        index = shown.Count;
        shown.Add(this);
    }

    protected override void OnDisabled()
    {
        // If OnEnabled of a subclass has failed, this renderer was never added.
        if (index >= shown.Count || shown[index] != this)
            return;

        // Fill the gap with the last renderer.
        var last = shown[^1];
        shown[index] = last;
        last.index = index;
        shown.RemoveAt(shown.Count - 1);
    }

    SortingGroup? FindGroup()
    {
        for (var t = Transform; t != null; t = t.Parent)
        {
            if (t.Object.Get<SortingGroup>() is { Running: true } found)
                return found;
        }
        return null;
    }
}
