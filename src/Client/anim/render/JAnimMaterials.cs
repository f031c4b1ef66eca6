using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>The colours and effects of a whole figure, and the shaders that draw them.</summary>
sealed class JAnimMaterials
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
    static Shader? depthShader;
    static Shader? hiddenShader;

    public Color ModelColor { get; set; } = Color.White;

    public Color AddColor { get; set; } = Color.Black;

    public float DissolveFactor { get; set; }

    public bool IsHighlighted { get; set; }

    public bool NoLight { get; set; }

    public bool IsXray { get; set; }

    public bool IsGround { get; set; }

    /// <summary>Draws the depth of translucent figures first, so that their parts don't shine through each other.</summary>
    static Shader? DepthShader => depthShader ??= ShaderConst.Instance.LoadShader("Tovrin/UnitShaderDepth");

    static Shader? HiddenShader => hiddenShader ??= ShaderConst.Instance.LoadShader("Tovrin/UnitShaderHidden");

    public void ResetColors()
    {
        ModelColor = Color.White;
        AddColor = Color.Black;
        DissolveFactor = 0;
        IsHighlighted = NoLight = false;
    }

    public void CopyFrom(JAnimMaterials other)
    {
        (ModelColor, AddColor, DissolveFactor) = (other.ModelColor, other.AddColor, other.DissolveFactor);
        (IsXray, IsGround) = (other.IsXray, other.IsGround);
    }

    /// <summary>Sets the materials of a new mesh, and its values for this renderer only, because the materials are shared.</summary>
    /// <param name="isStill">Whether the figure never moves.</param>
    public void Apply(MeshRenderer renderer, List<MeshColorIndex> parts, bool isStill)
    {
        // Flat figures are drawn before all others, and those with x-ray after them.
        renderer.SortingOrder = IsXray ? 1 : IsGround ? -1 : 0;
        ChooseMaterials(renderer.Materials, parts);
        bool isDrawnTwice = renderer.Materials.Count > parts.Count;
        foreach (var part in parts)
        {
            var values = renderer.Values(part.mIdx);
            values.Set(color, part.mColor.ToVector() * ModelColor.ToVector());
            SetEffects(values);
            values.Set(mainTexture, part.mTex);
            values.Set(highlightScale, IsHighlighted ? 0.5f : 0);
            values.Set(still, !NoLight && isStill ? 1 : 0);
            if (isDrawnTwice)
                renderer.Values(part.mIdx + parts.Count).Set(mainTexture, part.mTex);
        }
    }

    /// <summary>Sets what can change without a new mesh.</summary>
    public void ApplyEffects(MeshRenderer renderer, List<MeshColorIndex> parts)
    {
        foreach (var part in parts)
            SetEffects(renderer.Values(part.mIdx));
    }

    /// <summary>
    /// Chooses a material for each part of the mesh. Translucent figures have a second one that draws the part's depth first, and figures
    /// with x-ray one that draws what is covered.
    /// </summary>
    void ChooseMaterials(List<Material?> materials, List<MeshColorIndex> parts)
    {
        int count = parts.Count;

        // A symbol's own alpha only counts if it isn't negative.
        float own = count > 0 ? parts[0].mColor.A : 1;
        bool translucent = (own < 0 ? 1 : own) * ModelColor.A <= Opaque;
        var firstShader = translucent ? DepthShader : IsXray ? HiddenShader : null;
        var material = JAnimLoader.GetMaterial(ShaderFor(translucent));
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

    Shader? ShaderFor(bool translucent)
    {
        shaders ??= shaderNames.ToDictionary(static name => name, ShaderConst.Instance.LoadShader);
        return shaders[(IsXray, NoLight, translucent, IsHighlighted, IsGround) switch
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

    void SetEffects(ShaderValues values)
    {
        values.Set(addColor, AddColor);
        values.Set(dissolveFactor, DissolveFactor);
    }
}
