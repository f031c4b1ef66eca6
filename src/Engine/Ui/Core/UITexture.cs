using System.Numerics;
using Engine.Graphics;

namespace Engine.Ui;

/// <summary>What becomes of a native texture when nobody shows it any more.</summary>
public enum DestroyMethod
{
    /// <summary>It belongs to somebody else.</summary>
    None,

    Unload,
}

/// <summary>A picture that the UI can show: a whole native texture, or a part of one.</summary>
[ForScripts]
public sealed class UITexture
{
    readonly UITexture? whole;
    Texture? native;
    Vector2 scale = Vector2.One;

    /// <param name="scale">Pixels for each unit of the design.</param>
    public UITexture(Texture? native, DestroyMethod destroyMethod = DestroyMethod.None, Vector2? scale = null)
    {
        DestroyMethod = destroyMethod;
        this.scale = scale ?? Vector2.One;
        Take(native);
    }

    /// <param name="region">The part of it, in units of the design.</param>
    /// <param name="rotated">The part lies in the atlas turned clockwise by a quarter.</param>
    /// <param name="originalSize">The picture's size before its clear edges were cut off.</param>
    /// <param name="offset">Where the part lies in the original picture.</param>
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

    /// <summary>Shown where a picture is missing. Never reloaded.</summary>
    public static UITexture Empty { get; } = new(null);

    /// <summary>The texture over the whole native one; this one itself if it isn't a part.</summary>
    public UITexture Whole => whole ?? this;

    /// <summary>None once whoever it belongs to has disposed of it.</summary>
    public Texture? Native => Whole.native is { Alive: true } alive ? alive : null;

    public Rect Region { get; private set; }

    public bool Rotated { get; }

    public Vector2 Offset { get; }

    public Vector2 OriginalSize { get; private set; }

    public float Width => OriginalSize.X;

    public float Height => OriginalSize.Y;

    /// <summary>Where the drawn part lies in the original picture.</summary>
    public Rect Content { get; private set; }

    public DestroyMethod DestroyMethod { get; }

    /// <summary>How many objects show it or a part of it.</summary>
    public int RefCount { get; private set; }

    /// <summary>Values with which everything that shows the native texture is drawn.</summary>
    internal ShaderValues Values { get; } = new();

    /// <summary>Puts another native texture behind this one and all its parts.</summary>
    public void Reload(Texture? texture, Vector2? newScale = null)
    {
        if (whole != null || this == Empty)
            throw new InvalidOperationException("Only the texture over a whole native one can be reloaded");
        var oldSize = Native == null ? Vector2.Zero : OriginalSize;
        scale = newScale ?? scale;
        Take(texture);

        // The pictures of a video follow each other without any change of place.
        if (oldSize != OriginalSize)
            Stage.Instance.RefillMeshes();
    }

    /// <summary>Lets go of the native texture, and frees it if it is ours.</summary>
    public void Unload()
    {
        var all = Whole;
        if (all.native == null)
            return;
        if (all.DestroyMethod == DestroyMethod.Unload)
            all.native.Dispose();
        all.native = null;
        all.Values.Set(UIMaterials.MainTexture, (Texture?)null);
    }

    public void AddRef() => Whole.RefCount++;

    public void ReleaseRef() => Whole.RefCount--;

    void Take(Texture? texture)
    {
        native = texture;
        Values.Set(UIMaterials.MainTexture, texture);
        if (texture == null)
            return;
        OriginalSize = new Vector2(texture.Width, texture.Height) / scale;
        Region = Content = new Rect(0, 0, OriginalSize.X, OriginalSize.Y);
    }

    /// <summary>The native texture's coordinate of a point of the original picture.</summary>
    public Vector2 UvAt(Vector2 point)
    {
        var inside = point - Offset;
        if (Rotated)
            inside = new Vector2(Region.Width - inside.Y, inside.X);
        var at = (Region.Position + inside) / Whole.OriginalSize;
        return new Vector2(at.X, 1 - at.Y);
    }
}
