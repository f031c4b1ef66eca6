using System.Numerics;

namespace Game;

/// <summary>An effect that follows a unit. It ends when its lifetime is over or the unit is gone.</summary>
[ForScripts]
public sealed class EffectWithOwner : EffectBase
{
    Vector3 ownOffset;

    public override Vector3 Position
    {
        get => IsPlaced ? base.Position : OwnerUnit?.Skin is { } skin ? skin.Position + ownOffset : Vector3.Zero;
        set => base.Position = value;
    }

    protected override bool TurnsToCamera => true;

    public EffectWithOwner SetOffset(Vector3 offset)
    {
        ownOffset = offset;
        return this;
    }

    public override void Update()
    {
        if (OwnerUnit == null || LifeTime > 0 && Age > LifeTime)
            Destroy();
        base.Update();
    }
}
