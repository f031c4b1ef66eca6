using System.Numerics;
using Engine;

namespace Game;

public sealed partial class JAnimRender
{
    const int FrameRate = 30;

    /// <summary>The mesh is created again after this many steps, even if nothing has changed.</summary>
    const int StepsBetweenRefreshes = 30;

    // Beyond these distances from the player, the mesh only changes every second or third frame, or only while it is visible.
    const float Near = 5;
    const float Middle = 10;
    const float Far = 25;

    /// <summary>Whether the player's position was updated in this frame. The unit manager resets this flag.</summary>
    public static bool isSelfPosUpdate;

    /// <summary>False while a story moves the camera away from the player.</summary>
    public static bool enableRangeUpdate = true;

    static bool isPlayerPositionKnown;
    static Vector3 selfPos;

    /// <summary>Figures in windows have no distance to the player.</summary>
    bool IsInWindow => NoLight;

    double nextCacheUpdate;
    float timeSinceLastStep;
    int lastTimedFrame;
    int lastUpdateFrame;
    bool isOutdated;
    int stepsSinceRefresh = StepsBetweenRefreshes;

    /// <summary>The animation has ended: stop updating as soon as the last frame is visible with all its textures.</summary>
    bool delayDisable;

    public int mFrameIdx;

    /// <summary>How much of the animation has been shown, from 0 to 1.</summary>
    public float Progress => playAnim is { mFrames.Count: > 0 and var count } ? (float)mFrameIdx / count : 0;

    /// <summary>Called with the frame's index at each step.</summary>
    public Action<int>? WhenRefreshFrame { get; set; }

    public void EnableUpdate()
    {
        delayDisable = false;
        if (!Enabled)
            Enabled = true;
    }

    /// <summary>Creates the mesh again in the next frame.</summary>
    public void Invalidate()
    {
        isOutdated = true;
        EnableUpdate();
    }

    /// <summary>Shows the current animation now, or any other if it is missing.</summary>
    internal void ShowAtOnce()
    {
        LoadAssetsSync();
        TryAnyAnimation();
        DoUpdate();
    }

    /// <summary>Called each frame, and by callers that can't wait for the next one.</summary>
    public void DoUpdate()
    {
        if (assets.Count == 0)
            return;
        if (playAnims != null && playAnims.name != cacheKey.mAnimsName && cacheKey.mAnimsName.Length > 0)
            ReloadAnims();
        if (Clock.GameTime >= nextCacheUpdate)
            KeepFilesCached();
        CheckUpdate();
        if (animName.Length == 0 || BuildName.Length == 0)
            return;
        UpdateLogic();
        if (isOutdated && IsUpdateDue())
        {
            isOutdated = false;
            lastUpdateFrame = Clock.Frame;
            UpdateFrameAnim();
        }
        if (delayDisable && !isOutdated && IsAsyncShown)
            (delayDisable, Enabled) = (false, false);
    }

    protected override void OnFrame() => DoUpdate();

    /// <summary>Marks the files as used, so that the cache keeps them.</summary>
    void KeepFilesCached()
    {
        nextCacheUpdate = Clock.GameTime + 1;
        playAnims?.UpdateLife();
        foreach (string asset in assets)
            JAnimLoader.TryGetAnims(asset);
    }

    /// <summary>The cache has reused the animations' object for another asset, so they must be loaded again.</summary>
    void ReloadAnims()
    {
        bool async = BLoadAsync;
        BLoadAsync = false;
        ClearCache(cacheKey);
        ForgetAnims();
        UpdatePlay();
        BLoadAsync = async;
        Invalidate();
    }

    void CheckUpdate()
    {
        if (attachedSymbolsChanged)
            UpdateAttachSymbols();
        if (assetsToAdd.Count > 0)
            LoadAssetsSync();
        if (!isSelfPosUpdate && !IsInWindow)
            FindPlayer();
        if (IsAsyncLoading)
            return;
        UpdateAppearance();
    }

    static void FindPlayer()
    {
        var position = GameApp.bInitialed ? GameApp.Instance.UnitManager.PlayerPosition : null;
        isPlayerPositionKnown = isSelfPosUpdate = position != null;
        selfPos = position ?? selfPos;
    }

    bool IsUpdateDue()
    {
        // Don't delay a figure that isn't complete yet.
        if (IsInWindow || !isPlayerPositionKnown || !enableRangeUpdate || !mTextureLoaded)
            return true;
        float distance = Vector3.DistanceSquared(selfPos, Transform.Position);
        int interval = distance > Middle * Middle ? 3 : distance > Near * Near ? 2 : 1;
        return (distance <= Far * Far || meshRenderer is { Seen: true }) && Clock.Frame - lastUpdateFrame >= interval;
    }

    void UpdateLogic()
    {
        if (playAnim?.mName != animName)
            UpdatePlay();

        // A negative speed means that only the last frame is shown.
        if (mFrameSpeed < 0 && playAnim != null)
            (mFrameIdx, mFrameSpeed) = (playAnim.mFrames.Count - 1, 1);
        if (mFrameSpeed == 0)
            mFrameSpeed = 1;
        if (lastTimedFrame == Clock.Frame)
            return;
        lastTimedFrame = Clock.Frame;

        // Check for missing textures in each frame, even if the animation doesn't move.
        isOutdated |= !mTextureLoaded && playAnim != null && playBuild != null;
        float interval = 1 / (Math.Abs(mFrameSpeed) * FrameRate);
        timeSinceLastStep += Clock.FrameTime;

        // A rounding error must not make a frame last longer than it should.
        int steps = (int)(timeSinceLastStep / interval + 0.001f);
        if (steps == 0)
            return;
        timeSinceLastStep -= steps * interval;
        UpdateFrameIdx(steps);
    }

    void UpdateFrameIdx(int steps)
    {
        if (Pause || playAnim == null || playBuild == null)
            return;
        int before = mFrameIdx;
        mFrameIdx += steps;
        WhenRefreshFrame?.Invoke(mFrameIdx);
        int count = playAnim.mFrames.Count;
        if (percent is > 0 and < 1)
            count = (int)(percent * count);
        count = Math.Max(count, 2);
        if (mFrameIdx >= count - 1)
        {
            mFrameIdx = PlayLoop ? mFrameIdx % count : count - 1;

            // Some animations only show their last frame, and are complete as well.
            if (mFrameIdx != before || !PlayLoop && !mPlayComplete)
            {
                mPlayComplete = true;
                OnComplete();
            }

            // A callback may have started another animation.
            delayDisable = !PlayLoop && mFrameIdx >= count - 1 && mAttachSymbols.Count == 0;
        }
        if (mFrameIdx != before || mAttachSymbols.Count > 0)
            isOutdated = true;
        if (++stepsSinceRefresh >= StepsBetweenRefreshes)
        {
            stepsSinceRefresh = 0;
            isOutdated = true;
        }
    }
}
