namespace Game;

/// <summary>The parts that tests and test scenes can replace with <c>new GameApp { ... }</c>.</summary>
public sealed partial class GameApp
{
    /// <summary>The windows and their scripts.</summary>
    public FairyUtils FairyManager { get; init; } = new();

    public IWaitBox WaitBox { get => field ??= Game.WaitBox.Instance; init; }

    public ILoginSession LoginSession { get => field ??= ServerManager.Instance.Session; init; }

    public UnitManager UnitManager { get; init; } = new();

    public TaskManager TaskManager { get; init; } = new();

    /// <summary>Creates a level; null if there is no level of that type.</summary>
    public Func<LevelTypeE, ILevelManager?> NewLevel { get; init; } = Game.LevelManager.CreateLevel;

    public StoryManager StoryManager { get; init; } = new();
}
