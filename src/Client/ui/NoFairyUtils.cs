namespace Game;

/// <summary>No windows and no scripts: for programs that show or measure something else.</summary>
public sealed class NoFairyUtils : FairyUtils
{
    public override void BeforeInit() { }

    public override void Init() { }

    public override void Update() { }

    public override void Destroy() { }

    public override void SetQuality(int level) => mQuality = level;

    public override void ForceCloseAllWnds() { }
}
