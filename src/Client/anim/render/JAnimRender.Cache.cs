/*
 * Shares finished meshes between renderers in a static cache, nested by appearance, animation
 * hash, then frame and facing. AddCache stores a frame and GetCache finds it; both renew the time
 * stamp of the whole appearance, so one frame in use keeps its others. UpdateCacheLife drops
 * appearances whose stamp is too old.
 */
using Engine;

namespace Game;

public sealed partial class JAnimRender
{
    public const float CACHE_KEEP_TIME = 10;

    static readonly Dictionary<JAnimCacheKey, JAnimCacheValue> meshCache = [];
    static readonly List<JAnimCacheKey> outdatedKeys = [];
    static float lastCacheUpdateTime;

    /// <summary>A frame that this or another renderer has already created.</summary>
    public static JAnimCacheFrame? GetCache(JAnimCacheKey key, string animation, int frame, int facing)
    {
        if (!meshCache.TryGetValue(key, out var value)
            || !value.anims.TryGetValue(UtilHash.Hash(animation), out var frames)
            || !frames.TryGetValue(CalcFrameIndex(frame, facing), out var found))
            return null;
        value.UpdateTime();
        return found;
    }

    public static void AddCache(JAnimCacheKey key, string animation, int frame, JAnimCacheFrame content, int facing)
    {
        // Stores a copy of the key, because a renderer's own key changes its hash code with the
        // appearance and the entry could no longer be found.
        if (!meshCache.TryGetValue(key, out var value))
            meshCache[new JAnimCacheKey(key)] = value = new JAnimCacheValue();
        uint hash = UtilHash.Hash(animation);
        if (!value.anims.TryGetValue(hash, out var frames))
            value.anims[hash] = frames = [];
        value.UpdateTime();
        frames[CalcFrameIndex(frame, facing)] = content;
    }

    /// <summary>
    /// Unique only while facing is 0 to 15: frame 3 with facing 2 gives 2 + 16 * 3 = 50.
    /// </summary>
    public static int CalcFrameIndex(int frame, int facing) => facing + 16 * frame;

    public static void ClearCache(JAnimCacheKey key) => meshCache.Remove(key);

    public static void ClearCache() => meshCache.Clear();

    /// <summary>Called each frame. Removes what hasn't been shown for a while.</summary>
    public static void UpdateCacheLife()
    {
        float now = (float)Clock.GameTime;
        if (lastCacheUpdateTime == 0)
            lastCacheUpdateTime = now;
        // Sweeps are at least 10 seconds apart, so an unused appearance can stay for about 20.
        if (now - lastCacheUpdateTime < CACHE_KEEP_TIME)
            return;
        lastCacheUpdateTime = now;
        foreach (var (key, value) in meshCache)
        {
            if (value.mLastUpdateTime < now - CACHE_KEEP_TIME)
                outdatedKeys.Add(key);
        }
        foreach (var key in outdatedKeys)
            meshCache.Remove(key);
        outdatedKeys.Clear();
    }
}
