/*
 * Gives each GameData its own UIBuffData, created with it and without a setter.
 */
namespace Game;

public sealed partial class GameData
{
    public UIBuffData BuffData { get; } = new();
}
