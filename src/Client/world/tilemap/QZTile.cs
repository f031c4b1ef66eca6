using Engine.Scenes;

namespace Game;

/// <summary>A tile image, shared by all cells that show it. All of them change when its sprite has loaded.</summary>
public sealed class QZTile
{
    public Sprite? sprite;
}
