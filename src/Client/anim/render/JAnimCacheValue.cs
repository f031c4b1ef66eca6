using Engine;

namespace Game;

/// <summary>The frames of one appearance, by the hash of their animation and their index.</summary>
public sealed class JAnimCacheValue
{
    public readonly Dictionary<uint, Dictionary<int, JAnimCacheFrame>> anims = [];

    public float mLastUpdateTime { get; private set; }

    public void UpdateTime() => mLastUpdateTime = (float)Clock.GameTime;
}
