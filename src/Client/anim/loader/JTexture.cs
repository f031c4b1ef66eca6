namespace Game;

/// <summary>
/// The textures of one build by number. It doesn't keep them: one that its cache dropped is empty then, and is loaded again
/// when the build is drawn.
/// </summary>
public sealed class JTexture
{
    readonly List<Texture2DItem?> textures = [];

    public int TextureCount => textures.Count;

    /// <summary>None for a number that it doesn't have.</summary>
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
