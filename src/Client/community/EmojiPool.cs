using Engine.Ui;

namespace Game;

/// <summary>The small pictures that stand in the panel's texts, by the numbers that their tags name.</summary>
public sealed class EmojiPool
{
    readonly Dictionary<string, UITexture> sprites = [];
    readonly Stack<ImageDisplay> parked = [];

    public static EmojiPool Instance => Singletons.Get<EmojiPool>();

    /// <summary>Width and height of each picture.</summary>
    public float size { get; set; } = 20;

    /// <summary>How far each stands above the middle of its room.</summary>
    public float emojOffest { get; set; } = -3;

    /// <summary>How many were made.</summary>
    public int elementCount { get; private set; }

    public void SetSprite(string name, UITexture sprite) => sprites[name] = sprite;

    public UITexture? GetSprite(string name) => sprites.GetValueOrDefault(name);

    /// <summary>Texts that are written from now on have none.</summary>
    public void ClearSprites() => sprites.Clear();

    /// <returns>None for a name without a picture.</returns>
    internal ImageDisplay? Get(string name)
    {
        if (!sprites.TryGetValue(name, out var sprite))
            return null;
        if (!parked.TryPop(out var image))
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
        parked.Push(image);
    }

    /// <summary>The panel has closed, and with it go its pictures.</summary>
    internal void Clear()
    {
        ClearSprites();
        while (parked.TryPop(out var image))
            image.Dispose();
    }
}
