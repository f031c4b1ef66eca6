using System.Numerics;

namespace Engine.Ui;

/// <summary>Packages contain these numbers, so they must not change.</summary>
[ForScripts]
public enum PackageItemType
{
    Image = 0,
    MovieClip = 1,
    Sound = 2,
    Component = 3,
    Atlas = 4,
}

/// <summary>An asset in a UI package.</summary>
[ForScripts]
public sealed class PackageItem(UIPackage owner, string name, PackageItemType type)
{
    UINode? description;

    public UIPackage Owner { get; } = owner;

    /// <summary>The same as the name.</summary>
    public string Id => Name;

    public string Name { get; } = name;

    public PackageItemType Type { get; } = type;

    public string Url => $"{UIPackage.Scheme}{Owner.Name}/{Name}";

    /// <summary>The file next to the package, with its extension. Empty for items that are part of an atlas.</summary>
    public string File { get; internal init; } = "";

    /// <summary>In design units.</summary>
    public Vector2 Size { get; internal init; }

    /// <summary>The borders that aren't stretched.</summary>
    public Margin? Slice { get; internal init; }

    public bool Tiled { get; internal init; }

    /// <summary>Null before the texture is loaded, and <see cref="UITexture.Empty"/> if loading has failed.</summary>
    public UITexture? Texture { get; set; }

    /// <summary>The images of an animation.</summary>
    public IReadOnlyList<PackageItem> Frames { get; internal set; } = [];

    public float FrameTime { get; internal init; } = 0.1f;

    /// <summary>
    /// The item "NAME@BRANCH" for the current <see cref="UIPackage.Branch"/>, or this item if there is none.
    /// </summary>
    public PackageItem Variant =>
        UIPackage.Branch.Length > 0 && Owner.GetItemByName($"{Name}@{UIPackage.Branch}") is { } other ? other : this;

    internal UINode Description => description ??= ReadDescription();

    internal Func<UINode>? DescriptionReader { get; init; }

    /// <summary>If the description is damaged, this logs an error and returns an empty component.</summary>
    UINode ReadDescription()
    {
        try
        {
            return DescriptionReader?.Invoke() ?? throw new InvalidOperationException("it isn't a component");
        }
        catch (Exception e)
        {
            Log.Error($"{Url} can't be loaded: {e.Message}");
            return new UINode("component", [], []);
        }
    }
}

/// <summary>The location of an image in its atlas, in design units.</summary>
/// <param name="Rotated">Whether the atlas contains the image rotated clockwise by 90 degrees.</param>
/// <param name="Offset">The width of the transparent borders that were trimmed at the left and the top.</param>
/// <param name="OriginalSize">The size before trimming.</param>
public sealed record PackageSprite(PackageItem Atlas, Rect Area, bool Rotated, Vector2 Offset, Vector2 OriginalSize);
