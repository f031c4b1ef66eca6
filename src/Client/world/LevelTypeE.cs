namespace Game;

/// <summary>The kinds of levels.</summary>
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
    guide,
    interior,
    npcHome,
    number,
}
