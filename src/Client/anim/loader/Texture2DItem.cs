using Engine.Graphics;

namespace Game;

/// <summary>A texture with images of a figure, see <see cref="JBuild"/>.</summary>
public sealed class Texture2DItem : ObjectLifeCycle
{
    public Texture? mtexture;

    /// <summary>The texture, or the placeholder.</summary>
    public Texture texture => mtexture ?? JAnimLoader.TempTexture.mtexture!;

    /// <summary>Whether only the placeholder is available.</summary>
    public static bool IsEmpty(Texture2DItem? item) =>
        item?.mtexture is not { Alive: true } texture || texture == JAnimLoader.TempTexture.mtexture;

    public override void Reset() => mtexture = null;

    public override void Destroy() => mtexture = null;
}
