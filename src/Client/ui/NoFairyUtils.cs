namespace Game;

/// <summary>Runs the game without windows and scripts, for tests and benchmarks.</summary>
public sealed class NoFairyUtils : FairyUtils
{
    public override void BeforeInit() { }

    public override void Init() { }

    public override void Update() { }

    public override void Destroy() { }

    public override void SetQuality(int level) => mQuality = level;

    public override void ForceCloseAllWnds() { }
}
