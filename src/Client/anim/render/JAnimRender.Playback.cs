namespace Game;

public sealed partial class JAnimRender
{
    /// <summary>The current animation file.</summary>
    JAnims? playAnims;

    /// <summary>The file that was requested last. If it doesn't contain an animation, requesting it again wouldn't help.</summary>
    string requestedFile = "";

    JAnim? playAnim;
    string animName = "";
    float percent;

    /// <summary>Whether to play any animation if the current one is missing.</summary>
    bool playAnyAnimation;

    public ActorFaceEnum PlayFace = ActorFaceEnum.FACING_DOWN;
    public bool PlayLoop;
    public bool Pause;

    /// <summary>1 is the normal speed of 30 frames per second.</summary>
    public float mFrameSpeed = 1;

    /// <summary>Whether the animation has ended, or a loop has completed its first round.</summary>
    public bool mPlayComplete;

    /// <summary>-1 if the figure faces left and is mirrored, because its images face right.</summary>
    public float PlayFaceScaleX { get; private set; } = 1;

    public string AnimName => animName;

    /// <summary>A new name can end with a facing, as "idle_up" does.</summary>
    public string AnimationName
    {
        get => animName;
        set
        {
            int suffix = value.LastIndexOf('_');
            if (value.Length == 0)
                Play("idle", ActorFaceEnum.FACING_DOWN);
            else if (suffix < 0)
                Play(value, ActorFaceEnum.FACING_DOWN);
            else if (Enum.TryParse("FACING" + value[suffix..].ToUpperInvariant(), out ActorFaceEnum face))
                Play(value[..suffix], face);
            else
                Play(value);
        }
    }

    /// <summary>How much of the animation is played, from 0 to 1. Both 0 and 1 mean all of it.</summary>
    public float Percent
    {
        get => percent;
        set
        {
            percent = value;
            if (value > 0)
                PlayLoop = false;
        }
    }

    public bool Play(string name, ActorFaceEnum face, bool isLoop)
    {
        WhenRefreshFrame?.Invoke(0);
        PlayLoop = isLoop;
        return Play(name, face);
    }

    public bool Play(string name) => Play(name, PlayFace);

    /// <returns>Whether the animation plays, or will as soon as it has loaded.</returns>
    public bool Play(string name, ActorFaceEnum face)
    {
        if (name.Length == 0)
            return false;
        PlayFace = face;
        mPlayComplete = false;
        if (name == animName)
        {
            if (percent <= 0.00001f)
                mFrameIdx = 0;
            EnableUpdate();
            return assetsToAdd.Count > 0 || IsAsyncLoading || playAnim != null;
        }
        animName = name;
        mFrameIdx = 0;
        UpdatePlay();
        Invalidate();
        return playAnim != null || IsAsyncLoading;
    }

    /// <returns>Whether the current animation has images for that facing.</returns>
    public bool UpdateFace(int face)
    {
        PlayFace = (ActorFaceEnum)Math.Min(face, (int)ActorFaceEnum.FACING_NONE);
        foreach (var attached in mAttachSymbols.Values)
        {
            foreach (var attachment in attached)
            {
                if (attachment.mUpdateFaceDir)
                    attachment.jRender?.UpdateFace(face);
            }
        }
        var before = (playAnim, PlayFaceScaleX);
        bool toLeft = PlayFace is ActorFaceEnum.FACING_LEFT or ActorFaceEnum.FACING_UPLEFT or ActorFaceEnum.FACING_DOWNLEFT;
        PlayFaceScaleX = toLeft ? -1 : 1;
        UpdatePlay();
        playAnim = GetAnim(anyFacing: true);
        if (before != (playAnim, PlayFaceScaleX))
            Invalidate();
        return GetAnim(anyFacing: false) != null;
    }

    /// <param name="anyFacing">Accept the animation with another facing if it doesn't have the current one.</param>
    public JAnim? GetAnim(bool anyFacing)
    {
        if (animName.Length == 0 || playAnims == null)
            return null;
        JAnim? similar = null;
        foreach (var anim in playAnims.mAnims)
        {
            if (!anim.mName.AsSpan().Trim().SequenceEqual(animName))
                continue;
            if ((anim.mFacingMask & 1 << (int)PlayFace) != 0)
                return anim;
            similar ??= anim;
        }
        return anyFacing ? similar : null;
    }

    /// <summary>
    /// Finds the current animation, and loads its file if necessary. Called again whenever a file has loaded, until nothing is missing.
    /// </summary>
    public void UpdatePlay()
    {
        EnableUpdate();
        if (IsAsyncLoading)
            return;
        bool isFound = playAnim?.mName == animName && (BankName.Length == 0 || playAnim.mRootSymbol == UtilHash.Hash(BankName));
        if (!isFound && !FindAnim() && playAnyAnimation)
            FindAnyAnim();
        playAnyAnimation &= isFileLoading;
    }

    /// <summary>Plays any animation if the current one doesn't exist.</summary>
    public void TryAnyAnimation()
    {
        playAnyAnimation = true;
        UpdatePlay();
        UseAnyBuild();
        Invalidate();
    }

    /// <returns>False if the animation doesn't exist.</returns>
    bool FindAnim()
    {
        playAnim = GetAnim(anyFacing: true);
        if (playAnim == null && FindFile() is { Length: > 0 } file && file != requestedFile)
            LoadAnims(file);
        return playAnim != null || isFileLoading;
    }

    void FindAnyAnim()
    {
        foreach (string name in animFilesByName.Keys)
        {
            animName = name;
            if (FindAnim())
                return;
        }
    }

    void LoadAnims(string file)
    {
        requestedFile = file;
        if (!BLoadAsync)
        {
            UseAnims(JAnimLoader.GetAnims(file));
            return;
        }
        UseAnims(JAnimLoader.GetAnimsAsync(file, AnimsRead, out string path));
        isFileLoading = playAnims == null;
        if (isFileLoading)
            loadingAssets.Add(path);
        else
            OnLoadAnimComplete();
    }

    void UseAnyBuild()
    {
        if (!builds.ContainsKey(BuildName) && builds.Count > 0)
            SetBuild(builds.First().Key);
    }

    /// <summary>The last file of the current bank with this animation, or the first of any bank.</summary>
    string FindFile()
    {
        string file = "";
        if (!animFilesByName.TryGetValue(animName, out var descriptions))
            return file;
        uint bank = UtilHash.Hash(BankName);
        foreach (var description in descriptions)
        {
            if (file.Length == 0 || description.mBank == bank)
                file = description.mAnimFile;
        }
        return file;
    }

    void UseAnims(JAnims? anims)
    {
        playAnims = anims;
        playAnim = GetAnim(anyFacing: true);
        cacheKey.SetAnims(anims?.name ?? "");
        isOutdated = true;
    }

    void ForgetAnims()
    {
        requestedFile = "";
        UseAnims(null);
    }

    void AnimsRead(string name, string path, int length)
    {
        if (JAnimLoader.TryGetAnims(name) == null && length > 0)
            JAnimLoader.GetAnimsAsyncCallback(name, path, length);
        loadingAssets.Remove(JAnimLoader.AnimPath(name));
        isFileLoading = false;
        UseAnims(JAnimLoader.TryGetAnims(name) ?? JAnimLoader.defAnims);
        UpdatePlay();
        OnLoadAnimComplete();
    }

    void CopyPlay(JAnimRender other)
    {
        playAnim = other.playAnim;
        playAnims = other.playAnims;
        requestedFile = other.requestedFile;
        mFrameIdx = other.mFrameIdx;
        animName = other.animName;
        PlayLoop = other.PlayLoop;
        PlayFace = other.PlayFace;
        PlayFaceScaleX = other.PlayFaceScaleX;
        Pause = other.Pause;
        percent = other.percent;
    }
}
