using Engine;
using static Game.GNetReconnectManager;

namespace Game;

/// <summary>One attempt to open all connections again. It fails after three seconds without progress.</summary>
[NotReplaceable]
sealed class ReconnectAttempt
{
    const float Timeout = 3;

    /// <summary>Longer frames are a delay of the client, so they only count as this many seconds.</summary>
    const float MaxFrameTime = 0.5f;

    readonly GTCPConnectManager connections;
    int stepsDone;
    float timeWithoutProgress;

    public ReconnectAttempt(GTCPConnectManager connections)
    {
        this.connections = connections;
        CloseConnections();
        connections.ConnectAsyncLobby();
    }

    public EmReconnectFlag Result { get; private set; } = EmReconnectFlag.RECONNECT_BEGIN;

    public bool HasTimeLeft => timeWithoutProgress < Timeout;

    /// <summary>Called in each frame.</summary>
    public void Update()
    {
        timeWithoutProgress += Math.Min(Clock.UnscaledFrameTime, MaxFrameTime);
        if (connections.StepsDone > stepsDone)
            (stepsDone, timeWithoutProgress) = (connections.StepsDone, 0);
    }

    /// <summary>Called when the game server has accepted the player. The lobby may have failed before that.</summary>
    public void Succeed()
    {
        if (Result == EmReconnectFlag.RECONNECT_BEGIN)
            Result = EmReconnectFlag.RECONNECT_SUCCESS;
    }

    public void Fail() => Result = EmReconnectFlag.RECONNECT_FAIL;

    public void CloseConnections()
    {
        GNetManager.Instance.Destroy();
        connections.Reset();
        connections.CloseAllConnect();
    }
}
