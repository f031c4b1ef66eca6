namespace Game;

/// <summary>For scripts: remembers which of several units is nearest to the player. It doesn't keep the unit alive.</summary>
[ForScripts]
public sealed class NearestPrefab
{
    readonly WeakReference<UnitBase?> nearest = new(null);

    public UnitBase? unit => nearest.TryGetTarget(out var found) ? found : null;

    /// <summary>The squared distance to the player.</summary>
    public float distance { get; private set; } = float.MaxValue;

    public void Reset()
    {
        nearest.SetTarget(null);
        distance = float.MaxValue;
    }

    public void RefreshDistance(UnitBase other)
    {
        if (other.SqrLengthWithHost >= distance)
            return;
        nearest.SetTarget(other);
        distance = other.SqrLengthWithHost;
    }
}
