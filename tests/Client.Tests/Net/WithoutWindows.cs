namespace Game.Tests;

/// <summary>The game without its windows and their scripts.</summary>
class WithoutWindows : IGameParts
{
    IFairyUtils IGameParts.FairyUtils => NoFairyUtils.Instance;
}

/// <summary>All of the game.</summary>
sealed class WholeGame : IGameParts;
