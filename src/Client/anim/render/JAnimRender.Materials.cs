using Engine.Graphics;
using Engine.Scenes;

namespace Game;

public sealed partial class JAnimRender
{
    /// <summary>Above this alpha, the figure isn't drawn as translucent.</summary>
    const float Opaque = 0.9f;

    static readonly int mainTexture = ShaderValue.Id("_MainTex");
    static readonly int color = ShaderValue.Id("_Color");
    static readonly int addColor = ShaderValue.Id("_AddColor");
    static readonly int dissolveFactor = ShaderValue.Id("_DissolveFactor");
    static readonly int highlightScale = ShaderValue.Id("_HighlightScale");
    static readonly int still = ShaderValue.Id("_Still");

    static readonly string[] shaderNames =
    [
        "Tovrin/NewUnitShader", "Tovrin/NewUnitShaderAlpha", "Tovrin/UnitShaderLight", "Tovrin/NewUnitShaderNoLight",
        "Tovrin/NewUnitShaderGround", "Tovrin/NewUnitShaderXray", "Tovrin/NewUnitShaderXrayNoLight",
    ];

    static Dictionary<string, Shader?>? shaders;
    static Shader? renderDepthShader;
    static Shader? hiddenShader;

    /// <summary>For windows: without the world's light and colours, and updated at any distance.</summary>
    public bool NoLight;

    /// <summary>Whether the figure is visible through whatever covers it.</summary>
    public bool xrayOn;

    /// <summary>Whether the figure lies flat on the ground.</summary>
    public bool isGround;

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

    /// <summary>Draws the depth of translucent figures first, so that their parts don't shine through each other.</summary>
    public static Shader? RenderDepthShader => renderDepthShader ??= ShaderConst.Instance.LoadShader("Tovrin/UnitShaderDepth");

    static Shader? HiddenShader => hiddenShader ??= ShaderConst.Instance.LoadShader("Tovrin/UnitShaderHidden");

    public Shader? GetRenderShader(bool translucent)
    {
        shaders ??= shaderNames.ToDictionary(static name => name, ShaderConst.Instance.LoadShader);
        return shaders[(xrayOn, NoLight, translucent, BShowHightLight, isGround) switch
        {
            (true, true, _, _, _) => "Tovrin/NewUnitShaderXrayNoLight",
            (true, _, _, _, _) => "Tovrin/NewUnitShaderXray",
            (_, true, _, _, _) => "Tovrin/NewUnitShaderNoLight",
            (_, _, true, _, _) => "Tovrin/NewUnitShaderAlpha",
            (_, _, _, true, _) => "Tovrin/UnitShaderLight",
            (_, _, _, _, true) => "Tovrin/NewUnitShaderGround",
            _ => "Tovrin/NewUnitShader",
        }];
    }

    void UpdateMeshData(Mesh mesh)
    {
        if (meshRenderer is not { Alive: true })
            meshRenderer = Object.GetOrAdd<MeshRenderer>();
        meshRenderer.Mesh = mesh;
        meshRenderer.MeshBounds = mBoundBox;
        meshRenderer.CastsShadow = castsShadow;

        // Flat figures are drawn before all others, and those with x-ray after them.
        meshRenderer.SortingOrder = xrayOn ? 1 : isGround ? -1 : 0;
        ChooseMaterials(meshRenderer.Materials);
        WriteValues();
    }

    /// <summary>
    /// Chooses a material for each part of the mesh. Translucent figures have a second one that draws the part's depth first, and figures
    /// with x-ray one that draws what is covered.
    /// </summary>
    void ChooseMaterials(List<Material?> materials)
    {
        int count = MeshColorIndex.Count;

        // A symbol's own alpha only counts if it isn't negative.
        float own = count > 0 ? MeshColorIndex[0].mColor.A : 1;
        bool translucent = (own < 0 ? 1 : own) * modelColor.A <= Opaque;
        var firstShader = translucent ? RenderDepthShader : xrayOn ? HiddenShader : null;
        var material = JAnimLoader.GetMaterial(GetRenderShader(translucent));
        var firstMaterial = JAnimLoader.GetMaterial(firstShader);
        if (material == null || translucent && firstMaterial == null)
            return;
        int slots = firstMaterial == null ? count : 2 * count;
        if (materials.Count > slots)
            materials.RemoveRange(slots, materials.Count - slots);
        while (materials.Count < slots)
            materials.Add(null);
        for (int i = 0; i < slots; i++)
            materials[i] = i < count ? material : firstMaterial;
    }

    /// <summary>Sets colours and textures for this renderer only, because the materials are shared.</summary>
    void WriteValues()
    {
        if (meshRenderer is not { Alive: true })
            return;
        int count = MeshColorIndex.Count;
        bool isDrawnTwice = meshRenderer.Materials.Count > count;
        foreach (var entry in MeshColorIndex)
        {
            var values = meshRenderer.Values(entry.mIdx);
            values.Set(color, entry.mColor.ToVector() * modelColor.ToVector());
            SetEffects(values);
            values.Set(mainTexture, entry.mTex);
            values.Set(highlightScale, BShowHightLight ? 0.5f : 0);
            values.Set(still, !NoLight && playAnim is { mFrames.Count: 1 } ? 1 : 0);
            if (isDrawnTwice)
                meshRenderer.Values(entry.mIdx + count).Set(mainTexture, entry.mTex);
        }
    }

    /// <summary>Doesn't set the textures again: a figure at rest would disappear if the cache has dropped them.</summary>
    void WriteEffects()
    {
        if (meshRenderer is not { Alive: true })
            return;
        foreach (var entry in MeshColorIndex)
            SetEffects(meshRenderer.Values(entry.mIdx));
    }

    void SetEffects(ShaderValues values)
    {
        values.Set(addColor, shownAddColor);
        values.Set(dissolveFactor, dissolveAmount);
    }
}
