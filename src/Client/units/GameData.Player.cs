/*
 * Creates the PlayerSelfData together with its GameData, so readers needn't wait for it.
 */
namespace Game;

public sealed partial class GameData
{
    public PlayerSelfData Self { get; } = new();
}
