namespace Engine.Graphics;

/// <summary>All drawing of the client goes through here.</summary>
public interface IGpu : IDisposable
{
    /// <summary>As the driver says it, as is the next.</summary>
    string Name => "";

    string Version => "";

    /// <summary>It reads ASTC pictures as they are, whatever the size of their blocks.</summary>
    bool SupportsAstc => false;

    /// <summary>Shader values that every material falls back to.</summary>
    ShaderValues Globals { get; }

    /// <summary>Targets to use for a moment.</summary>
    TargetPool Targets { get; }

    /// <summary>Once it was disposed of, with its window. Its textures are gone then; meshes and materials live on.</summary>
    bool Closed { get; }

    /// <summary>How many textures there are, to find those that nobody let go.</summary>
    int TextureCount { get; }

    /// <summary>What all textures take, with their smaller copies.</summary>
    long TextureBytes { get; }

    /// <summary>How many calls to the driver drew the last frame: each costs as much as hundreds of triangles.</summary>
    int DrawCalls { get; }

    /// <param name="pixels">Rows from the top, not multiplied with alpha; empty leaves them undefined.</param>
    Texture CreateTexture(int width, int height, TextureKind kind, TextureWrap wrap, bool smooth, ReadOnlySpan<byte> pixels);

    /// <param name="area">Counted from the picture's top left.</param>
    void Write(Texture texture, Box area, ReadOnlySpan<byte> pixels);

    /// <summary>Reads pixels back, rows from the top, as many bytes a pixel as the texture has.</summary>
    /// <param name="texture">Null is the window.</param>
    void Read(Texture? texture, Box area, Span<byte> pixels);

    /// <summary>Compiles a shader before its first use, which would do it otherwise.</summary>
    /// <returns>False when it doesn't compile. The log says why, and what uses it is drawn in a glaring colour.</returns>
    bool Prepare(Shader shader);

    /// <summary>Draws the items in their order. Once for each camera.</summary>
    void Draw(in DrawPass pass, ReadOnlySpan<DrawItem> items);

    void Present();
}
