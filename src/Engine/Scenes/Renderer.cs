using System.Numerics;
using Engine.Graphics;

namespace Engine.Scenes;

/// <summary>Something that cameras draw: a mesh, with a material for each of its slots.</summary>
[ForScripts]
public abstract class Renderer : Component
{
    static readonly List<Renderer> shown = [];
    static Material? plain;
    static int lastNumber;

    readonly List<ShaderValues?> values = [];
    SortingGroup? group;
    int groupVersion = -1;
    int place;

    /// <summary>Renderers with a higher one are drawn later, wherever they stand.</summary>
    public int SortingOrder { get; set; }

    /// <summary>
    /// One for each sub-mesh. Further ones draw the sub-meshes again from the first one on, before the others.
    /// </summary>
    public List<Material?> Materials { get; set; } = [];

    /// <summary>The first of the <see cref="Materials"/>.</summary>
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

    /// <summary>Where a camera draws <see cref="Shadows"/>, it has one.</summary>
    public bool CastsShadow { get; set; }

    /// <summary>In the world; null when it isn't known, and all cameras count as seeing it.</summary>
    public virtual Bounds? Bounds => null;

    internal static List<Renderer> Shown => shown;

    /// <summary>Tells renderers at the same place apart, so that their order never changes.</summary>
    internal int Number { get; } = ++lastNumber;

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

    protected static int MainTexture { get; } = ShaderValue.Number("_MainTex");

    /// <summary>Pictures in the colours of their vertices.</summary>
    protected static Material PlainMaterial => plain ??= new Material(Shaders.Find("Sprite"));

    /// <summary>What it is drawn with as long as it was given no materials.</summary>
    protected virtual Material? DefaultMaterial => null;

    /// <summary>The values of one slot alone, which win over those of its material.</summary>
    public ShaderValues Values(int slot = 0)
    {
        while (values.Count <= slot)
            values.Add(null);
        return values[slot] ??= new ShaderValues();
    }

    /// <summary>The mesh as this camera sees it, or null for nothing.</summary>
    /// <param name="world">From the mesh's space to the world's.</param>
    protected internal abstract Mesh? Show(Camera camera, out Matrix4x4 world);

    internal Material? MaterialAt(int slot) => Materials.Count == 0 ? DefaultMaterial : Materials[slot];

    internal ShaderValues? ValuesAt(int slot) => slot < values.Count ? values[slot] : null;

    protected override void OnEnabled()
    {
        place = shown.Count;
        shown.Add(this);
    }

    protected override void OnDisabled()
    {
        // A subclass that failed before its base's turn never joined.
        if (place >= shown.Count || shown[place] != this)
            return;

        // The last one takes the free place.
        var last = shown[^1];
        shown[place] = last;
        last.place = place;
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
