namespace Game;

/// <summary>An effect at a fixed position.</summary>
[ForScripts]
public class EffectWithoutOwner : EffectBase
{
    protected override bool TurnsToCamera => true;

    public override void Start() => Load();

    public override void Update()
    {
        if (LifeTime > 0 && Age > LifeTime)
            Destroy();
        base.Update();
    }
}

/// <summary>An effect at the position where a unit has disappeared.</summary>
[ForScripts]
public sealed class EffectDisappear : EffectWithoutOwner
{
    public override EffectBase SetOwner(UnitBase? owner)
    {
        if (owner?.Skin is { } skin)
            Position = skin.Position;
        return this;
    }
}
