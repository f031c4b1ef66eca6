namespace Game;

/// <summary>What test scenes and tests may put in the place of the game's own: <c>new GameApp { ... }</c>.</summary>
public sealed partial class GameApp
{
    /// <summary>The windows and their scripts.</summary>
    public FairyUtils FairyManager { get; init; } = new();

    public IWaitBox WaitBox { get => field ??= Game.WaitBox.Instance; init; }

    public ILoginSession LoginSession { get => field ??= ServerManager.Instance; init; }

    public UnitManager UnitManager { get; init; } = new();

    public TaskManager TaskManager { get; init; } = new();

    /// <summary>Makes a level; none when there is no level of that kind.</summary>
    public Func<LevelTypeE, ILevelManager?> NewLevel { get; init; } = Game.LevelManager.CreateLevel;

    public StoryManager StoryManager { get; init; } = new();
}
