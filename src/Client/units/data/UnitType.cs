namespace Game;

/// <summary>The types of units on the server.</summary>
[ForScripts]
public enum UnitType
{
    Player = 1,
    Interaction = 2,
    Trigger = 3,
    Effect = 5,
    FrontMostEffect = 6,
    RogueLikeMonster = 7,
    VirtualUnit = 8,
}

/// <summary>Only distinguishes players from everything else.</summary>
[ForScripts]
public enum NewUnitType
{
    UnKnown,
    Player,
    Others,
}
