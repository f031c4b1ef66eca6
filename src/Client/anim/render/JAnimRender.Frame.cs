using System.Numerics;
using Engine;

namespace Game;

public sealed partial class JAnimRender
{
    const int FrameRate = 30;

    /// <summary>At the latest after so many steps the mesh is made anew.</summary>
    const int StepsBetweenRefreshes = 30;

    // Beyond these distances from the player a mesh changes only every second or third frame, or only while it is seen.
    const float Near = 5;
    const float Middle = 10;
    const float Far = 25;

    /// <summary>The player's place was taken in this frame; whoever updates the units clears it.</summary>
    public static bool isSelfPosUpdate;

    /// <summary>Cleared while a story moves the camera away from the player.</summary>
    public static bool enableRangeUpdate = true;

    static bool isGameAppValid;
    static Vector3 selfPos;

    double nextKeeping;
    float lastUpdateTime;
    int lastTimedFrame;
    int lastUpdateFrame;
    bool isOutdated;
    int forceInvalidateCount = StepsBetweenRefreshes;

    /// <summary>At its end: the update stops as soon as the last frame is shown with all textures.</summary>
    bool delayDisable;

    public int mFrameIdx;

    /// <summary>How much of the animation has been shown, from 0 to 1.</summary>
    public float Progress => playAnim is { mFrames.Count: > 0 and var count } ? (float)mFrameIdx / count : 0;

    /// <summary>Gets the frame's number at each step.</summary>
    public Action<int>? WhenRefreshFrame { get; set; }

    public void EnableUpdate()
    {
        delayDisable = false;
        if (!Enabled)
            Enabled = true;
    }

    /// <summary>Has the mesh made anew with the next frame.</summary>
    public void Invalidate()
    {
        isOutdated = true;
        EnableUpdate();
    }

    /// <summary>Shows it as it was set up, or anything else it has, without waiting for the next frame.</summary>
    internal void ShowAtOnce()
    {
        LoadAssetsSync();
        TryAnyAnimation();
        DoUpdate();
    }

    /// <summary>One frame; also called by whoever needs it up to date at once.</summary>
    public void DoUpdate()
    {
        if (assets.Count == 0)
            return;
        if (playAnims != null && playAnims.name != cacheKey.mAnimsName && cacheKey.mAnimsName.Length > 0)
            ReloadAnims();
        if (Clock.GameTime >= nextKeeping)
            KeepFiles();
        CheckUpdate();
        if (animName.Length == 0 || BuildName.Length == 0)
            return;
        UpdateLogic();
        if (isOutdated && IsTurn())
        {
            isOutdated = false;
            lastUpdateFrame = Clock.Frame;
            UpdateFrameAnim();
        }
        if (delayDisable && !isOutdated && IsAsyncShown)
            (delayDisable, Enabled) = (false, false);
    }

    protected override void OnFrame() => DoUpdate();

    /// <summary>They are forgotten when nobody has used them for a while.</summary>
    void KeepFiles()
    {
        nextKeeping = Clock.GameTime + 1;
        playAnims?.UpdateLife();
        foreach (string asset in assets)
            JAnimLoader.TryGetAnims(asset);
    }

    /// <summary>Its animations were given to another asset meanwhile.</summary>
    void ReloadAnims()
    {
        bool async = BLoadAsync;
        BLoadAsync = false;
        ClearCache(cacheKey);
        playAnims = null;
        LoadAnims("");
        playAnim = null;
        BLoadAsync = async;
        Invalidate();
    }

    void CheckUpdate()
    {
        if (attachedSymbolsChanged)
            UpdateAttachSymbols();
        if (assetsChanged)
            LoadAssetsSync();
        if (!isSelfPosUpdate && !NoLight)
            FindPlayer();
        if (IsAsyncLoading)
            return;
        if (bUpdateSymbols)
            UpdateSymbols();
        if (overridingBuildsChanged)
            UpdateOverrrideBuild();
    }

    static void FindPlayer()
    {
        var place = GameApp.bInitialed ? GameApp.Instance.UnitManager.PlayerPosition : null;
        isGameAppValid = isSelfPosUpdate = place != null;
        selfPos = place ?? selfPos;
    }

    bool IsTurn()
    {
        // Nobody is held back before he can be seen whole.
        if (NoLight || !isGameAppValid || !enableRangeUpdate || !mTextureLoaded)
            return true;
        float distance = Vector3.DistanceSquared(selfPos, Transform.Position);
        int pause = distance > Middle * Middle ? 3 : distance > Near * Near ? 2 : 1;
        return (distance <= Far * Far || meshRenderer is { Seen: true }) && Clock.Frame - lastUpdateFrame >= pause;
    }

    void UpdateLogic()
    {
        if (playAnim?.mName != animName)
            UpdatePlay("");
        if (mFrameSpeed < 0 && playAnim != null)
            (mFrameIdx, mFrameSpeed) = (playAnim.mFrames.Count - 1, 1);
        if (mFrameSpeed == 0)
            mFrameSpeed = 1;
        if (lastTimedFrame == Clock.Frame)
            return;
        lastTimedFrame = Clock.Frame;

        // Textures that are still to come are looked for again in each frame, whether it moves or not.
        isOutdated |= !mTextureLoaded && playAnim != null && playBuild != null;
        float interval = 1 / (Math.Abs(mFrameSpeed) * FrameRate);
        lastUpdateTime += Clock.FrameTime;

        // Frames that last just as long must not fall short by a rounding error.
        int steps = (int)(lastUpdateTime / interval + 0.001f);
        if (steps == 0)
            return;
        lastUpdateTime -= steps * interval;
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
            if (mFrameIdx != before)
            {
                mPlayComplete = true;
                OnComplete();
            }

            // A callback may have started another animation.
            delayDisable = !PlayLoop && mFrameIdx >= count - 1 && mAttachSymbols.Count == 0;
        }
        if (mFrameIdx != before || mAttachSymbols.Count > 0)
            isOutdated = true;
        if (++forceInvalidateCount >= StepsBetweenRefreshes)
        {
            forceInvalidateCount = 0;
            isOutdated = true;
        }
    }
}
