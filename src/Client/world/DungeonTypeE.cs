namespace Game;

/// <summary>The dungeons with a style of their own.</summary>
[ForScripts]
public enum DungeonTypeE
{
    UNKNOWN,
    BRAZMORRIA,
}
