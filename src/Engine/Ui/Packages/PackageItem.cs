using System.Numerics;

namespace Engine.Ui;

/// <summary>The numbers stand in packages.</summary>
[ForScripts]
public enum PackageItemType
{
    Image = 0,
    MovieClip = 1,
    Sound = 2,
    Component = 3,
    Atlas = 4,
}

/// <summary>One thing in a package, by its name.</summary>
[ForScripts]
public sealed class PackageItem(UIPackage owner, string name, PackageItemType type)
{
    UINode? description;

    public UIPackage Owner { get; } = owner;

    /// <summary>Its name serves as its id.</summary>
    public string Id => Name;

    public string Name { get; } = name;

    public PackageItemType Type { get; } = type;

    public string Url => $"{UIPackage.Scheme}{Owner.Name}/{Name}";

    /// <summary>Name of the file beside the package, with its extension; empty for what lies in an atlas.</summary>
    public string File { get; internal init; } = "";

    /// <summary>In units of the design.</summary>
    public Vector2 Size { get; internal init; }

    /// <summary>What keeps its size when the picture is stretched.</summary>
    public Margin? Slice { get; internal init; }

    public bool Tiled { get; internal init; }

    /// <summary>Set once loaded; <see cref="UITexture.Empty"/> when that failed.</summary>
    public UITexture? Texture { get; set; }

    /// <summary>Pictures of a moving picture in their order.</summary>
    public IReadOnlyList<PackageItem> Frames { get; internal set; } = [];

    public float FrameTime { get; internal init; } = 0.1f;

    /// <summary>
    /// The item "NAME@BRANCH" if the package has one for the current <see cref="UIPackage.Branch"/>, else this one.
    /// </summary>
    public PackageItem Variant =>
        UIPackage.Branch.Length > 0 && Owner.GetItemByName($"{Name}@{UIPackage.Branch}") is { } other ? other : this;

    /// <summary>How a component is built.</summary>
    internal UINode Description => description ??= Unpack();

    internal Func<UINode>? Packed { get; init; }

    /// <summary>A damaged description is an error in the log and an empty component.</summary>
    UINode Unpack()
    {
        try
        {
            return Packed?.Invoke() ?? throw new InvalidOperationException("it is no component");
        }
        catch (Exception e)
        {
            Log.Error($"{Url} can't be made: {e.Message}");
            return new UINode("component", [], []);
        }
    }
}

/// <summary>Where a picture lies in its atlas, in units of the design.</summary>
/// <param name="Rotated">It lies there turned clockwise by a quarter.</param>
/// <param name="Offset">How much was cut off at the left and above.</param>
/// <param name="OriginalSize">Before that.</param>
public sealed record PackageSprite(PackageItem Atlas, Rect Area, bool Rotated, Vector2 Offset, Vector2 OriginalSize);
