using Tovrin;

namespace Game;

/// <summary>What is known about the level that the player is in. It outlives the level.</summary>
[ForScripts]
public sealed partial class LevelData
{
    /// <summary>The kind of world; scripts set it when a room is entered.</summary>
    public WorldType CurPlayModel { get; set; }

    /// <summary>The file of the map's ground.</summary>
    public string mapFilePath { get; set; } = "";

    /// <summary>The file of what stands on the map from the beginning.</summary>
    public string staticPrefabPath { get; set; } = "";
}
