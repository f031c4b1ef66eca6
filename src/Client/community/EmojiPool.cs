using Engine.Ui;

namespace Game;

/// <summary>
/// The images within the texts of the community panel. Tags in the texts contain their names. Unused displays are kept.
/// </summary>
public sealed class EmojiPool
{
    readonly Dictionary<string, UITexture> sprites = [];
    readonly Stack<ImageDisplay> unused = [];

    public static EmojiPool Instance => Singletons.Get<EmojiPool>();

    /// <summary>The width and height of each image.</summary>
    public float size { get; set; } = 20;

    /// <summary>How far each image is moved up from the middle of its space.</summary>
    public float emojOffest { get; set; } = -3;

    /// <summary>How many displays were created.</summary>
    public int elementCount { get; private set; }

    public void SetSprite(string name, UITexture sprite) => sprites[name] = sprite;

    public UITexture? GetSprite(string name) => sprites.GetValueOrDefault(name);

    /// <summary>Texts that are set from now on show no images.</summary>
    public void ClearSprites() => sprites.Clear();

    /// <returns>Null for an unknown name.</returns>
    internal ImageDisplay? Get(string name)
    {
        if (!sprites.TryGetValue(name, out var sprite))
            return null;
        if (!unused.TryPop(out var image))
        {
            image = new ImageDisplay();
            elementCount++;
        }
        image.Texture = sprite;
        return image;
    }

    internal void Release(ImageDisplay image)
    {
        image.RemoveFromParent();
        image.Texture = null;
        unused.Push(image);
    }

    internal void Clear()
    {
        ClearSprites();
        while (unused.TryPop(out var image))
            image.Dispose();
    }
}
