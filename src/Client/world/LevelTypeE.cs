namespace Game;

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
    /// <summary>Not a type: the number of types.</summary>
    number,
}
