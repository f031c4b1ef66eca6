using Tovrin;

namespace Game;

/// <summary>What is known about the level that the player is in. It outlives the level.</summary>
public sealed partial class LevelData
{
    /// <summary>The kind of world; scripts set it when a room is entered.</summary>
    public WorldType CurPlayModel { get; set; }

    public string mapFilePath { get; set; } = "";

    public string staticPrefabPath { get; set; } = "";
}
