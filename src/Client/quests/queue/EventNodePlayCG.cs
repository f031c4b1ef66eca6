namespace Game;

/// <summary>A film that fills the screen. Everything else is silent meanwhile.</summary>
public sealed class EventNodePlayCG : EventNodeBase
{
    /// <summary>To <see cref="SoundManager.AllVolumeMute"/>: no sound ends the silence.</summary>
    const string Silence = "";

    bool isEnd;
    bool isMute;

    /// <summary>Whether a part of the game waits for it, instead of a script.</summary>
    bool forGame;

    public override bool InitNode(object?[] args)
    {
        if (args is not [var name, var callBack])
            return false;
        (key, CallBack, forGame) = (Text(name), Function(callBack), callBack is Action);
        return true;
    }

    public override void StartAction()
    {
        SoundManager.Instance.AllVolumeMute(Silence);
        isMute = true;
        Open(UIWNDNAME.PlayCGWnd);
        GameEvents.GameMsgPlayCGStateEvent.Add(Hear);
        GameEvents.GameMsgPlayCGEnd.Add(HearEnd);
        GameEvents.TaskEvent_PlayCG.Raise(key);
    }

    public override bool EndRequire() => isEnd;

    public override void EndAction()
    {
        DestoryNode();
        GameEvents.GameMsgPlayCGEndRefreshUI.Raise(forGame);
        InvokeCallBack();
        base.EndAction();
    }

    public override void DestoryNode()
    {
        if (!isMute)
            return;
        isMute = false;
        SoundManager.Instance.AllVolumeResume(Silence);
        GameEvents.GameMsgPlayCGStateEvent.Remove(Hear);
        GameEvents.GameMsgPlayCGEnd.Remove(HearEnd);
        GameApp.Instance.EventManager.IsClearEventNodes = true;
    }

    void Hear(PlayCGState news)
    {
        const int over = 1;
        if (news.state == over && news.cgName == key)
            EndAction();
    }

    void HearEnd(string path) => isEnd |= Path.GetFileName(path) == key;
}

/// <summary>What the window that shows films says of one.</summary>
[ForScripts]
public record struct PlayCGState(string cgName, int state);
