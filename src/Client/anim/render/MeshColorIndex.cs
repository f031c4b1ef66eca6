using Engine.Graphics;

namespace Game;

/// <summary>What neighbouring pictures of a mesh have in common, so that they are drawn together.</summary>
/// <param name="mIdx">Number of their sub-mesh and its slot.</param>
public readonly record struct MeshColorIndex(Texture2DItem Item, Color mColor, int mIdx)
{
    public Texture mTex => Item.texture;
}
