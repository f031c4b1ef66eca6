namespace Game;

/// <summary>What the server says a unit is.</summary>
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

/// <summary>The same in short.</summary>
[ForScripts]
public enum NewUnitType
{
    UnKnown,
    Player,
    Others,
}
