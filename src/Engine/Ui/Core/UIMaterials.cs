using Engine.Graphics;

namespace Engine.Ui;

/// <summary>The few materials that all windows are drawn with.</summary>
public static class UIMaterials
{
    static readonly Dictionary<(Color Color, float Width), Material> outlines = [];

    /// <summary>Pictures and plain areas.</summary>
    public static Material Image { get; } = new(Shaders.Find("Sprite"));

    public static Material Text { get; } = new(Shaders.Find("Text"));

    /// <summary>Pictures without their colour.</summary>
    public static Material Gray { get; } = new(Shaders.Find("UI/Gray"));

    internal static int MainTexture { get; } = ShaderValue.Number("_MainTex");

    /// <summary>
    /// Pictures with a rim around what isn't clear. One material for each rim, so that equal ones are drawn together.
    /// </summary>
    /// <param name="width">In pixels of the picture.</param>
    public static Material Outline(Color color, float width)
    {
        if (!outlines.TryGetValue((color, width), out var material))
        {
            outlines[(color, width)] = material = new Material(Shaders.Find("UI/ImageOutline"));
            material.Values.Set("_OutlineColor", color);
            material.Values.Set("_OutlineWidth", width);
        }
        return material;
    }
}
