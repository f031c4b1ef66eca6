using Engine.Scenes;

namespace Game;

/// <summary>A piece of ground, shared by all cells that show it: they all change when its sprite arrives.</summary>
public sealed class QZTile
{
    public Sprite? sprite;
}
