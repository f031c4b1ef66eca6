using System.Runtime.CompilerServices;

namespace Engine.Graphics.OpenGl;

/// <summary>
/// Consecutive items in a single draw call. They differ only in their transforms, textures and <see cref="GlProgram.OwnValues"/>.
/// </summary>
struct GlBatch
{
    public const int MaxTextures = 8;

    public GlProgram Program;

    /// <summary>The first item. The others have the same material and state.</summary>
    public DrawItem Item;

    /// <summary>
    /// The index of the item's first value in <see cref="GlObjects"/>. Only used for an item that isn't in the shared buffers, because
    /// each vertex in those has its own copy of the index.
    /// </summary>
    public int FirstValue;

    /// <summary>Whether the items are in the shared buffers.</summary>
    public bool Copied;

    /// <summary>
    /// Whether more items can be added. This is impossible if the first item overrides shader values that apply to the whole
    /// draw call.
    /// </summary>
    public bool Open;

    /// <summary>The range of indices, in the shared buffers or in the item's mesh.</summary>
    public int First;
    public int Count;

    public TextureArray Textures;
    public int TextureCount;

    public readonly bool CanAdd(in DrawItem item) =>
        Open && !item.ClearsDepth && Item.Material == item.Material && Item.Clip == item.Clip && Item.CastsShadow == item.CastsShadow;

    /// <summary>
    /// Returns the index of a texture in this batch, and adds it if necessary. Returns -1 if the batch is full.
    /// </summary>
    public int GetTextureIndex(Texture? texture)
    {
        for (int i = 0; i < TextureCount; i++)
        {
            if (Textures[i] == texture)
                return i;
        }
        if (TextureCount == MaxTextures)
            return -1;
        Textures[TextureCount] = texture;
        return TextureCount++;
    }

    [InlineArray(MaxTextures)]
    public struct TextureArray
    {
        Texture? first;
    }
}
