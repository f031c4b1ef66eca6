namespace Engine.Graphics;

/// <summary>All drawing of the client goes through here.</summary>
public interface IGpu : IDisposable
{
    /// <summary>Shader values that every material falls back to.</summary>
    ShaderValues Globals { get; }

    /// <param name="pixels">Rows from the top, four bytes a pixel and not multiplied with alpha; empty leaves it undefined.</param>
    Texture CreateTexture(int width, int height, TextureKind kind, TextureWrap wrap, bool smooth, ReadOnlySpan<byte> pixels);

    void Write(Texture texture, Box area, ReadOnlySpan<byte> pixels);

    /// <summary>Reads pixels back, rows from the top.</summary>
    /// <param name="texture">Null is the window.</param>
    void Read(Texture? texture, Box area, Span<byte> pixels);

    /// <exception cref="ShaderException">It doesn't compile.</exception>
    Shader CreateShader(string name, string vertex, string fragment);

    /// <summary>Draws the items in their order. Once for each camera.</summary>
    void Draw(in DrawPass pass, ReadOnlySpan<DrawItem> items);

    void Present();
}
