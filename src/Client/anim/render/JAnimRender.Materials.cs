using Engine.Graphics;
using Engine.Scenes;

namespace Game;

public sealed partial class JAnimRender
{
    readonly JAnimMaterials materials = new();
    MeshRenderer? meshRenderer;
    bool castsShadow;

    /// <summary>Multiplied with the colours of all symbols. If alpha is 0.9 or less, the whole figure is translucent.</summary>
    public Color ModelColor
    {
        get => materials.ModelColor;
        set
        {
            if (IsSame(materials.ModelColor, value))
                return;
            materials.ModelColor = value;
            Invalidate();
        }
    }

    public Color AddColor
    {
        get => materials.AddColor;
        set
        {
            if (IsSame(materials.AddColor, value))
                return;
            materials.AddColor = value;
            ShowEffects();
        }
    }

    /// <summary>From 0 for fully visible to 1 for invisible.</summary>
    public float DissolveFactor
    {
        get => materials.DissolveFactor;
        set
        {
            if (materials.DissolveFactor == value)
                return;
            materials.DissolveFactor = value;
            ShowEffects();
        }
    }

    /// <summary>Highlights the figure from its next frame on.</summary>
    public bool BShowHightLight
    {
        get => materials.IsHighlighted;
        set => materials.IsHighlighted = value;
    }

    /// <summary>For windows: without the world's light and colours, and updated at any distance.</summary>
    public bool NoLight
    {
        get => materials.NoLight;
        set => materials.NoLight = value;
    }

    /// <summary>Whether the figure is visible through whatever covers it.</summary>
    public bool xrayOn
    {
        get => materials.IsXray;
        set => materials.IsXray = value;
    }

    /// <summary>Whether the figure lies flat on the ground.</summary>
    public bool isGround
    {
        get => materials.IsGround;
        set => materials.IsGround = value;
    }

    /// <summary>Set by <see cref="CastShadow"/>.</summary>
    internal bool CastsShadow
    {
        set
        {
            castsShadow = value;
            if (meshRenderer != null)
                meshRenderer.CastsShadow = value;
        }
    }

    void UpdateMeshData(Mesh mesh)
    {
        if (meshRenderer is not { Alive: true })
            meshRenderer = Object.GetOrAdd<MeshRenderer>();
        meshRenderer.Mesh = mesh;
        meshRenderer.MeshBounds = mBoundBox;
        meshRenderer.CastsShadow = castsShadow;
        materials.Apply(meshRenderer, MeshColorIndex, isStill: playAnim is { mFrames.Count: 1 });
    }

    void ShowEffects()
    {
        if (meshRenderer is { Alive: true })
            materials.ApplyEffects(meshRenderer, MeshColorIndex);
    }
}
