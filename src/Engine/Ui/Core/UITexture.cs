using System.Numerics;
using Engine.Graphics;

namespace Engine.Ui;

/// <summary>What happens to a native texture when it is no longer shown.</summary>
public enum DestroyMethod
{
    /// <summary>The texture is owned by other code.</summary>
    None,

    Unload,
}

/// <summary>An image for the UI: a native texture or a part of it.</summary>
[ForScripts]
public sealed class UITexture
{
    readonly UITexture? whole;
    Texture? native;
    Vector2 scale = Vector2.One;

    /// <param name="scale">The number of pixels per design unit.</param>
    public UITexture(Texture? native, DestroyMethod destroyMethod = DestroyMethod.None, Vector2? scale = null)
    {
        DestroyMethod = destroyMethod;
        this.scale = scale ?? Vector2.One;
        SetNative(native);
    }

    /// <param name="region">The area in the atlas, in design units.</param>
    /// <param name="rotated">Whether the atlas contains the image rotated clockwise by 90 degrees.</param>
    /// <param name="originalSize">The image's size before its transparent borders were trimmed.</param>
    /// <param name="offset">The position of the trimmed area in the original image.</param>
    public UITexture(UITexture whole, Rect region, bool rotated = false, Vector2? originalSize = null, Vector2 offset = default)
    {
        this.whole = whole.Whole;
        Region = region;
        Rotated = rotated;
        Offset = offset;
        var size = rotated ? new Vector2(region.Height, region.Width) : region.Size;
        OriginalSize = originalSize ?? size;
        Content = new Rect(offset.X, offset.Y, size.X, size.Y);
    }

    /// <summary>The placeholder for missing images. It can't be reloaded.</summary>
    public static UITexture Empty { get; } = new(null);

    /// <summary>The texture that this one is a part of, or this one itself.</summary>
    public UITexture Whole => whole ?? this;

    /// <summary>Null once the texture was disposed.</summary>
    public Texture? Native => Whole.native is { Alive: true } alive ? alive : null;

    public Rect Region { get; private set; }

    public bool Rotated { get; }

    public Vector2 Offset { get; }

    public Vector2 OriginalSize { get; private set; }

    public float Width => OriginalSize.X;

    public float Height => OriginalSize.Y;

    /// <summary>The trimmed area within the original image.</summary>
    public Rect Content { get; private set; }

    public DestroyMethod DestroyMethod { get; }

    /// <summary>The number of objects that show this texture or a part of it.</summary>
    public int RefCount { get; private set; }

    /// <summary>The shader values for everything that shows this texture or a part of it.</summary>
    internal ShaderValues Values { get; } = new();

    /// <summary>Replaces the native texture. Parts of this texture then show the new one too.</summary>
    public void Reload(Texture? texture, Vector2? newScale = null)
    {
        if (whole != null || this == Empty)
            throw new InvalidOperationException("Only a texture that isn't part of another one can be reloaded");
        var oldSize = Native == null ? Vector2.Zero : OriginalSize;
        scale = newScale ?? scale;
        SetNative(texture);

        // Meshes depend only on the texture's size. It stays the same while a video is playing.
        if (oldSize != OriginalSize)
            Stage.Instance.RefillMeshes();
    }

    /// <summary>Releases the native texture, and disposes it if <see cref="DestroyMethod"/> says so.</summary>
    public void Unload()
    {
        var root = Whole;
        if (root.native == null)
            return;
        if (root.DestroyMethod == DestroyMethod.Unload)
            root.native.Dispose();
        root.native = null;
        root.Values.Set(UIMaterials.MainTexture, (Texture?)null);
    }

    public void AddRef() => Whole.RefCount++;

    public void ReleaseRef() => Whole.RefCount--;

    void SetNative(Texture? texture)
    {
        native = texture;
        Values.Set(UIMaterials.MainTexture, texture);
        if (texture == null)
            return;
        OriginalSize = new Vector2(texture.Width, texture.Height) / scale;
        Region = Content = new Rect(0, 0, OriginalSize.X, OriginalSize.Y);
    }

    /// <summary>Converts a point in the original image to texture coordinates.</summary>
    public Vector2 UvAt(Vector2 point)
    {
        var inside = point - Offset;
        if (Rotated)
            inside = new Vector2(Region.Width - inside.Y, inside.X);
        var at = (Region.Position + inside) / Whole.OriginalSize;
        return new Vector2(at.X, 1 - at.Y);
    }
}
