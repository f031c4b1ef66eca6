using Tovrin;

namespace Game;

/// <summary>The state of the current level. The next level uses the same object.</summary>
[ForScripts]
public sealed partial class LevelData
{
    /// <summary>The type of world. Scripts set it when the player joins a room.</summary>
    public WorldType CurPlayModel { get; set; }

    /// <summary>The file with the ground of the map.</summary>
    public string mapFilePath { get; set; } = "";

    /// <summary>The file with the objects on the map.</summary>
    public string staticPrefabPath { get; set; } = "";
}
