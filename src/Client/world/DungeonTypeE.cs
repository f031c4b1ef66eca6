namespace Game;

/// <summary>Dungeons that look like no others.</summary>
[ForScripts]
public enum DungeonTypeE
{
    UNKNOWN,
    BRAZMORRIA,
}
