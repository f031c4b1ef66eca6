namespace Engine.Graphics;

/// <summary>A shader with its values and blend mode.</summary>
[ForScripts]
public sealed class Material(Shader shader)
{
    public Shader Shader { get; set; } = shader;

    public DrawState State { get; set; } = shader.State;

    public ShaderValues Values { get; } = new();
}
