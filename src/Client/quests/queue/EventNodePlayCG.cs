namespace Game;

/// <summary>A full-screen video. All other sounds are muted.</summary>
public sealed class EventNodePlayCG : EventNodeBase
{
    /// <summary>The argument for <see cref="SoundManager.AllVolumeMute"/> that mutes all sounds.</summary>
    const string AllSounds = "";

    bool isEnd;
    bool isMuted;

    /// <summary>Whether the callback is from C#, not from a script.</summary>
    bool isNativeCallBack;

    public override bool InitNode(object?[] args)
    {
        if (args is not [var name, var callBack])
            return false;
        (key, CallBack, isNativeCallBack) = (Text(name), Function(callBack), callBack is Action);
        return true;
    }

    public override void StartAction()
    {
        SoundManager.Instance.AllVolumeMute(AllSounds);
        isMuted = true;
        Open(UIWNDNAME.PlayCGWnd);
        GameEvents.GameMsgPlayCGStateEvent.Add(OnStateChanged);
        GameEvents.GameMsgPlayCGEnd.Add(OnEnd);
        GameEvents.TaskEvent_PlayCG.Raise(key);
    }

    public override bool EndRequire() => isEnd;

    public override void EndAction()
    {
        DestoryNode();
        GameEvents.GameMsgPlayCGEndRefreshUI.Raise(isNativeCallBack);
        InvokeCallBack();
        base.EndAction();
    }

    public override void DestoryNode()
    {
        if (!isMuted)
            return;
        isMuted = false;
        SoundManager.Instance.AllVolumeResume(AllSounds);
        GameEvents.GameMsgPlayCGStateEvent.Remove(OnStateChanged);
        GameEvents.GameMsgPlayCGEnd.Remove(OnEnd);
        GameApp.Instance.EventManager.IsClearEventNodes = true;
    }

    void OnStateChanged(PlayCGState video)
    {
        const int ended = 1;
        if (video.state == ended && video.cgName == key)
            EndAction();
    }

    void OnEnd(string path) => isEnd |= Path.GetFileName(path) == key;
}

/// <summary>The state of a video, reported by the window that plays it.</summary>
[ForScripts]
public record struct PlayCGState(string cgName, int state);
