using Engine.Graphics;

namespace Game;

/// <summary>The texture and colour of neighbouring images in a mesh, which are drawn together.</summary>
/// <param name="mIdx">The index of their sub-mesh and material slot.</param>
public readonly record struct MeshColorIndex(Texture2DItem Item, Color mColor, int mIdx)
{
    /// <summary>Stays the same when the cache drops the texture. Otherwise, figures at rest would lose their images.</summary>
    public Texture mTex { get; } = Item.texture;
}
