namespace Game;

/// <summary>Dungeons that look like no others.</summary>
public enum DungeonTypeE
{
    UNKNOWN,
    BRAZMORRIA,
}
