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

    double mKeepAgain;
    float mLastUpdateTime;
    int mLastCalTimeFrame;
    int mLastUpdateFrame;
    bool mInvalidate;
    int forceInvalidateCount = StepsBetweenRefreshes;

    /// <summary>At its end: the update stops as soon as the last frame is shown with all textures.</summary>
    bool delayDisable;

    public int mFrameIdx;

    /// <summary>How much of the animation has been shown, from 0 to 1.</summary>
    public float Progress => mPlayAnim is { mFrames.Count: > 0 and var count } ? (float)mFrameIdx / count : 0;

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
        mInvalidate = true;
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
        if (mAssetList.Count == 0)
            return;
        if (mPlayAnims != null && mPlayAnims.name != mCacheKey.mAnimsName && mCacheKey.mAnimsName.Length > 0)
            ReloadAnims();
        if (Clock.GameTime >= mKeepAgain)
            KeepFiles();
        CheckUpdate();
        if (mAnimName.Length == 0 || BuildName.Length == 0)
            return;
        UpdateLogic();
        if (mInvalidate && IsTurn())
        {
            mInvalidate = false;
            mLastUpdateFrame = Clock.Frame;
            UpdateFrameAnim();
        }
        if (delayDisable && !mInvalidate && IsAsyncShown)
            (delayDisable, Enabled) = (false, false);
    }

    protected override void OnFrame() => DoUpdate();

    /// <summary>They are forgotten when nobody has used them for a while.</summary>
    void KeepFiles()
    {
        mKeepAgain = Clock.GameTime + 1;
        mPlayAnims?.UpdateLife();
        foreach (string asset in mAssetList)
            JAnimLoader.TryGetAnims(asset);
    }

    /// <summary>Its animations were given to another asset meanwhile.</summary>
    void ReloadAnims()
    {
        bool async = BLoadAsync;
        BLoadAsync = false;
        ClearCache(mCacheKey);
        mPlayAnims = null;
        LoadAnims("");
        mPlayAnim = null;
        BLoadAsync = async;
        Invalidate();
    }

    void CheckUpdate()
    {
        if (mAttachSymbolsUpdate)
            UpdateAttachSymbols();
        if (mUpdateAssets)
            LoadAssetsSync();
        if (!isSelfPosUpdate && !NoLight)
            FindPlayer();
        if (IsAsyncLoading)
            return;
        if (bUpdateSymbols)
            UpdateSymbols();
        if (mOverrideBuildUpdate)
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
        return (distance <= Far * Far || mMr is { Seen: true }) && Clock.Frame - mLastUpdateFrame >= pause;
    }

    void UpdateLogic()
    {
        if (mPlayAnim?.mName != mAnimName)
            UpdatePlay("");
        if (mFrameSpeed < 0 && mPlayAnim != null)
            (mFrameIdx, mFrameSpeed) = (mPlayAnim.mFrames.Count - 1, 1);
        if (mFrameSpeed == 0)
            mFrameSpeed = 1;
        if (mLastCalTimeFrame == Clock.Frame)
            return;
        mLastCalTimeFrame = Clock.Frame;

        // Textures that are still to come are looked for again in each frame, whether it moves or not.
        mInvalidate |= !mTextureLoaded && mPlayAnim != null && mPlayBuild != null;
        float interval = 1 / (Math.Abs(mFrameSpeed) * FrameRate);
        mLastUpdateTime += Clock.FrameTime;

        // Frames that last just as long must not fall short by a rounding error.
        int steps = (int)(mLastUpdateTime / interval + 0.001f);
        if (steps == 0)
            return;
        mLastUpdateTime -= steps * interval;
        UpdateFrameIdx(steps);
    }

    void UpdateFrameIdx(int steps)
    {
        if (Pause || mPlayAnim == null || mPlayBuild == null)
            return;
        int before = mFrameIdx;
        mFrameIdx += steps;
        WhenRefreshFrame?.Invoke(mFrameIdx);
        int count = mPlayAnim.mFrames.Count;
        if (mPercent is > 0 and < 1)
            count = (int)(mPercent * count);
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
            mInvalidate = true;
        if (++forceInvalidateCount >= StepsBetweenRefreshes)
        {
            forceInvalidateCount = 0;
            mInvalidate = true;
        }
    }
}
