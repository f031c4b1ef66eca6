/*
 * Attaches one fixed BuildingData to GameData and a replaceable PlayerSelfBagManager to
 * PlayerSelfData.
 */
namespace Game;

public sealed partial class GameData
{
    public BuildingData RecipeData { get; } = new();
}

public sealed partial class PlayerSelfData
{
    public PlayerSelfBagManager BagData { get; set; } = new();
}
