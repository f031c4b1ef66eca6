using Engine.Audio;
using static Game.GNetReconnectManager;

namespace Game;

/// <summary>Five attempts to reconnect, with the box and the sound that the player notices meanwhile.</summary>
/// <param name="seriesFailed">How many series have failed since the connection was lost.</param>
[NotReplaceable]
sealed class ReconnectSeries(uint seriesFailed)
{
    const uint MaxAttempts = 5;
    const uint MaxSeries = 5;
    const int SeriesHasFailed = 2000002;
    const string WaitText = "50353";
    const string WaitingSound = "/new_QZ/UI/reconnect_to_loop";

    ReconnectAttempt? attempt;
    uint attemptsFailed;
    bool isBoxOpen;
    bool isSoundPlaying;

    public EmReconnectProgress Progress { get; set; }

    public uint SeriesFailed { get; private set; } = seriesFailed;

    /// <summary>Called in each frame.</summary>
    public void Update()
    {
        if (!isBoxOpen)
        {
            isBoxOpen = true;
            GameApp.Instance.WaitBox.Open();
            Progress = EmReconnectProgress.RECONNECT_AUTO;
            WriteLog("ShowModalWaitBox");
            GameEvents.GameDisconnectStart.Raise(); // Scripts may end the series.
        }
        if (Progress == EmReconnectProgress.RECONNECT_AUTO)
            StartAttempt();
        else if (Progress == EmReconnectProgress.RECONNECT_AUTO_WAITTING)
            CheckAttempt();
        else if (Progress == EmReconnectProgress.RECONNECT_AUTO_FAIL)
            OnAttemptFailed();
    }

    public void OnGameServerAccepted() => attempt?.Succeed();

    /// <summary>
    /// A connection can also fail after a successful attempt, while scripts enter the game again. The next attempt starts when the time
    /// of this one is over.
    /// </summary>
    public void OnConnectionFailed()
    {
        if (attempt == null)
            return;
        attempt.Fail();
        Progress = EmReconnectProgress.RECONNECT_AUTO_WAITTING;
    }

    public void End()
    {
        StopSound();
        Progress = EmReconnectProgress.RECONNECT_NONE;
    }

    void StartAttempt()
    {
        attempt = new ReconnectAttempt(GameApp.Instance.ConnectManager);
        if (!isSoundPlaying)
        {
            isSoundPlaying = true;
            SoundManager.Instance.PlaySfx(WaitingSound);
        }
        GameApp.Instance.WaitBox.SetTitle($"{LanguageManager.Instance.GetText(WaitText)}({attemptsFailed + 1}/{MaxAttempts})");
        Progress = EmReconnectProgress.RECONNECT_AUTO_WAITTING;
        WriteLog("ReconnectProgress set RECONNECT_AUTO_WAITTING");
    }

    void CheckAttempt()
    {
        if (attempt == null)
            return;
        attempt.Update();
        if (attempt.Result == EmReconnectFlag.RECONNECT_SUCCESS)
        {
            Progress = EmReconnectProgress.RECONNECT_AUTO_SUCCESS;
            StopSound();
            // In the log, "too" means that the attempt still had time left.
            WriteLog($"ReconnectProgress set RECONNECT_AUTO_SUCCESS{(attempt.HasTimeLeft ? " too" : "")}");
            return;
        }
        if (attempt.HasTimeLeft)
            return;
        // Here, "too" means that the time ran out without an error.
        WriteLog($"ReconnectProgress set RECONNECT_AUTO_FAIL{(attempt.Result == EmReconnectFlag.RECONNECT_FAIL ? "" : " too")}");
        Progress = EmReconnectProgress.RECONNECT_AUTO_FAIL;
        attempt.CloseConnections();
        attempt = null;
        attemptsFailed++;
        WriteLog($"mReconnectNum set {attemptsFailed}");
    }

    void OnAttemptFailed()
    {
        bool isLastSeries = SeriesFailed + 1 >= MaxSeries;
        if (attemptsFailed < MaxAttempts)
        {
            Progress = EmReconnectProgress.RECONNECT_AUTO;
            WriteLog($"Reconnect try again in {(isLastSeries ? "last" : "one")} progress");
            return;
        }
        if (isLastSeries)
        {
            GNetReconnectManager.Instance.ReconnectFail();
            GameEvents.Game_Reconnect_Show_LoginWnd.Raise();
            GameEvents.GameReconnectOnReturnLoginWnd.Raise();
            WriteLog("Reconnect fail in the end");
            return;
        }
        StopSound();
        SeriesFailed++;
        Progress = EmReconnectProgress.RECONNECT_AUTO_FAIL_WAITTING;
        WriteLog($"mProgressNum set {SeriesFailed}");
        GameEvents.ConnectMsg_DisConnect.Raise(SeriesHasFailed);
    }

    void StopSound()
    {
        if (!isSoundPlaying)
            return;
        isSoundPlaying = false;
        SoundManager.Instance.StopSfx(WaitingSound, StopMode.AllowFadeout);
    }
}
