namespace Engine.Graphics;

/// <summary>A shader with its values and the way it blends.</summary>
[ForScripts]
public sealed class Material(Shader shader)
{
    public Shader Shader { get; set; } = shader;

    public DrawState State { get; set; } = shader.State;

    public ShaderValues Values { get; } = new();
}
