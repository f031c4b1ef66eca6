using Engine.Graphics;

namespace Engine.Ui;

public static class UIMaterials
{
    static readonly Dictionary<(Color Color, float Width), Material> outlines = [];

    /// <summary>For images and plain areas.</summary>
    public static Material Image { get; } = new(Shaders.Find("Sprite"));

    public static Material Text { get; } = new(Shaders.Find("Text"));

    /// <summary>For disabled images, without their colours.</summary>
    public static Material Gray { get; } = new(Shaders.Find("UI/Gray"));

    internal static int MainTexture { get; } = ShaderValue.Id("_MainTex");

    /// <summary>
    /// For images with an outline. Outlines that look the same share a material, so that they can be drawn together.
    /// </summary>
    /// <param name="width">In pixels of the image.</param>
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
