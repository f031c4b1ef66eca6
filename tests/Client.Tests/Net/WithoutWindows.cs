namespace Game.Tests;

/// <summary>The game without its windows and their scripts.</summary>
class WithoutWindows : IGameParts
{
    readonly IFairyUtils windows = Recorder.Of<IFairyUtils>();

    IFairyUtils IGameParts.FairyUtils => windows;
}

/// <summary>All of the game.</summary>
sealed class WholeGame : IGameParts;
