namespace Game;

/// <summary>
/// The textures of a <see cref="JBuild"/> by index. Textures that were removed from the cache are empty, and are loaded again
/// when the figure is drawn.
/// </summary>
public sealed class JTexture
{
    readonly List<Texture2DItem?> textures = [];

    public int TextureCount => textures.Count;

    /// <summary>Null if the index is out of range.</summary>
    public Texture2DItem? GetTextureByIdx(int index) => index >= 0 && index < textures.Count ? textures[index] : null;

    public void SetTextureByIdx(int index, Texture2DItem? item)
    {
        SetTextureNum(Math.Max(index + 1, textures.Count));
        textures[index] = item;
    }

    public void SetTextureNum(int count)
    {
        while (textures.Count < count)
            textures.Add(null);
        textures.RemoveRange(count, textures.Count - count);
    }
}
