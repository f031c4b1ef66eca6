namespace Engine.Graphics;

/// <summary>The interface for all drawing.</summary>
public interface IGpu : IDisposable
{
    /// <summary>As reported by the driver.</summary>
    string Name => "";

    string Version => "";

    /// <summary>Whether the GPU supports ASTC textures with any block size.</summary>
    bool SupportsAstc => false;

    /// <summary>Shader values for all materials. Items and materials can override them.</summary>
    ShaderValues Globals { get; }

    /// <summary>Temporary targets.</summary>
    TargetPool Targets { get; }

    /// <summary>
    /// Whether the GPU and its window were closed. Textures are then lost, but meshes and materials stay usable.
    /// </summary>
    bool Closed { get; }

    /// <summary>The number of textures, to detect leaks.</summary>
    int TextureCount { get; }

    /// <summary>The memory of all textures, including mipmaps.</summary>
    long TextureBytes { get; }

    /// <summary>The number of draw calls in the last frame. Each of them costs as much as hundreds of triangles.</summary>
    int DrawCalls { get; }

    /// <param name="pixels">Rows from the top, without premultiplied alpha. If empty, the content is undefined.</param>
    Texture CreateTexture(int width, int height, TextureKind kind, TextureWrap wrap, bool smooth, ReadOnlySpan<byte> pixels);

    /// <param name="area">Relative to the top left corner.</param>
    void Write(Texture texture, Box area, ReadOnlySpan<byte> pixels);

    /// <summary>Reads pixels in rows from the top, in the format of the texture.</summary>
    /// <param name="texture">Null means the window.</param>
    void Read(Texture? texture, Box area, Span<byte> pixels);

    /// <summary>Compiles a shader in advance, to avoid a delay at its first use.</summary>
    /// <returns>False if the shader has errors. They are logged, and the shader is replaced by a conspicuous one.</returns>
    bool Prepare(Shader shader);

    /// <summary>Draws items in the given order. Called once per camera.</summary>
    void Draw(in DrawPass pass, ReadOnlySpan<DrawItem> items);

    void Present();
}
