namespace Game;

/// <summary>The types of levels. <see cref="LevelManager.sLevelManagerLst"/> contains the class for each.</summary>
[ForScripts]
public enum LevelTypeE
{
    empty,
    sandBox,
    roguelike,
    home,
    common,
    dungeon,
    roguelikeCamp,
    /// <summary>The tutorial.</summary>
    guide,
    /// <summary>A room inside a house.</summary>
    interior,
    npcHome,
    /// <summary>Not a type: the number of types.</summary>
    number,
}
