using System.Runtime.CompilerServices;

namespace Engine.Graphics.OpenGl;

/// <summary>
/// Neighbouring items drawn by one call, as they differ in nothing but their places, their pictures and their own values.
/// </summary>
struct GlBatch
{
    public const int MostPictures = 8;

    public GlProgram Program;

    /// <summary>The first of them; the others are drawn as it is.</summary>
    public DrawItem Item;

    /// <summary>Where its object's values begin; corners in the common buffers know theirs.</summary>
    public int Object;

    /// <summary>They lie in the common buffers, one after the other.</summary>
    public bool Copied;

    /// <summary>Others may join: it has no value alone that would be theirs too.</summary>
    public bool Open;

    /// <summary>Its indices, in the common buffers or in the item's own mesh.</summary>
    public int First;
    public int Count;

    public Pictures Textures;
    public int TextureCount;

    public readonly bool Takes(in DrawItem item) =>
        Open && Item.Material == item.Material && Item.Clip == item.Clip && Item.CastsShadow == item.CastsShadow;

    /// <summary>The number of a picture among those of the batch, or -1 when it has no room for another one.</summary>
    public int NumberOf(Texture? picture)
    {
        for (int i = 0; i < TextureCount; i++)
        {
            if (Textures[i] == picture)
                return i;
        }
        if (TextureCount == MostPictures)
            return -1;
        Textures[TextureCount] = picture;
        return TextureCount++;
    }

    [InlineArray(MostPictures)]
    public struct Pictures
    {
        Texture? first;
    }
}
