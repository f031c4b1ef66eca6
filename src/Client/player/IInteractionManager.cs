using Tovrin;

namespace Game;

/// <summary>What the player can do with the units around him.</summary>
public interface IInteractionManager
{
    /// <summary>The unit that the player aims at; 0: none.</summary>
    uint LockedUnit { get; }

    /// <summary>The nearest unit with which that can be done.</summary>
    UnitBase? NearestActUnit(Com_Actions action);
}
