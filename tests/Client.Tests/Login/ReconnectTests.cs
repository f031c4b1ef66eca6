/*
 * Tests how GNetReconnectManager restores lost connections, when it gives up, and how ping
 * measurements feed into that. Each test starts a Backend inside FreshClient.Run and enters the
 * game, and most then break something on the server side: peers are dropped, servers disposed of
 * or pongs withheld. Simulated frames let the client notice and react. The results are read from
 * IsReconnecting, IReconnectProgress and the names collected in Headless.Events, which some tests
 * clear first so that only later events count.
 */
using Servers;
using Progress = Game.GNetReconnectManager.EmReconnectProgress;

namespace Game.Tests;

/// <summary>What the client does by itself when it loses the connection.</summary>
public sealed class ReconnectTests
{
    [Fact]
    public void LostConnections_AreRestoredInTheRoom() => FreshClient.Run(static () =>
    {
        using var backend = new Backend();
        backend.EnterGame();
        Headless.Events.Clear();

        DropAll(backend.Game);
        DropAll(backend.LobbyServer);

        // The client notices both losses in the same frame.
        Headless.AwaitOthers(
            () => !backend.Manager.Connect!.Connected && !backend.Manager.LobbyConnect!.Connected,
            () => $"game {backend.Manager.Connect!.Connected}, lobby {backend.Manager.LobbyConnect!.Connected}");
        Headless.Until(() => backend.Reconnect.IReconnectProgress == Progress.RECONNECT_AUTO_SUCCESS);
        Assert.DoesNotContain(GameMessage.Game_Reconnect_Show_LoginWnd, Headless.Events);
        Assert.Contains(GameMessage.GameDisconnectStart, Headless.Events);
        Assert.Contains(GameMessage.Game_Reset_Connect, Headless.Events);

        // The game server has already accepted the token during the reconnect, so the character can enter the room.
        backend.Enter();
        // Automatic success does not end the reconnect by itself. The room has to be entered
        // first, and this call then closes the process.
        backend.Reconnect.ReconnectSuccessEnd();
        Assert.False(backend.Reconnect.IsReconnecting);
        // Exactly one peer per server shows that the dropped connections are gone and that no
        // connection was opened twice.
        Assert.Single(backend.Game.Peers);
        Assert.Single(backend.LobbyServer.Peers);
    });

    /// <summary>The client tries five times, then asks the player whether it should go on. After five such series, it gives up.</summary>
    [Fact]
    public void TwentyFiveFailedReconnects_LeadToTheLogin() => FreshClient.Run(static () =>
    {
        using var backend = new Backend();
        var titles = backend.Login.Titles;
        backend.EnterGame();
        Headless.Events.Clear();
        // Dropped peers could connect again. Without the servers, the attempts fail.
        backend.LobbyServer.Dispose();
        backend.Game.Dispose();
        Headless.Until(() => backend.Reconnect.IsReconnecting);
        for (int series = 1; series <= 5; series++)
        {
            titles.Clear();
            // At least one frame passes after ReconnectAgain before the progress is read. The loop
            // ends when the client waits for the player's answer or, after the last series, when
            // it stops reconnecting.
            do
                Headless.Frame(0.5);
            while (backend.Reconnect.IsReconnecting
                && backend.Reconnect.IReconnectProgress != Progress.RECONNECT_AUTO_FAIL_WAITTING);
            string title = LanguageManager.Instance.GetText("50353");
            Assert.Equal(Enumerable.Range(1, 5).Select(number => $"{title}({number}/5)"), titles);
            // The events are not cleared between the series, so the count grows as 1, 2, 3, 4 and
            // stays at 4: the fifth series leads to the login instead of another question.
            Assert.Equal(Math.Min(series, 4), Headless.Events.Count(name => name == GameMessage.ConnectMsg_DisConnect));
            Assert.Equal(series == 5, Headless.Events.Contains(GameMessage.Game_Reconnect_Show_LoginWnd));
            if (series < 5)
                backend.Reconnect.ReconnectAgain();
        }
        Assert.False(backend.Reconnect.IsReconnecting);
    });

    [Fact]
    public void KickedOrUnconnectedPlayer_IsNotReconnected() => FreshClient.Run(static () =>
    {
        using var backend = new Backend();
        // There is no connection yet, so there is nothing to restore and the call must not start a
        // reconnect.
        backend.Reconnect.OnBeginReconnectProgress();
        Assert.False(backend.Reconnect.IsReconnecting);
        backend.EnterGame();
        backend.Reconnect.mbKickByServer = true;
        DropAll(backend.Game);
        // This waits until the client has noticed the loss. Otherwise the next check could pass
        // merely because nothing had happened yet.
        Headless.Until(() => Headless.Events.Contains(GameMessage.ConnectMsg_Connect_Fail));
        Assert.False(backend.Reconnect.IsReconnecting);
    });

    [Fact]
    public void PlayerInTheLobby_StaysThereAfterAReconnect() => FreshClient.Run(static () =>
    {
        using var backend = new Backend();
        backend.EnterGame();

        // The player leaves the room for the list of characters.
        backend.Reconnect.HasConnectGameServer = false;
        backend.Manager.CloseGameConnect();
        DropAll(backend.LobbyServer);
        Headless.Until(() => Headless.Events.Contains(GameMessage.GameMsg_ShowToast));
        Assert.Contains(GameMessage.GameNeedEnterGameAgain, Headless.Events);
        Assert.False(backend.Reconnect.IsReconnecting);
        // Only the lobby connection is restored. The game connection, closed on purpose, stays
        // closed.
        Assert.Null(backend.Manager.Connect);
    });

    [Fact]
    public void ConnectionWithoutPongs_CountsAsLost() => FreshClient.Run(static () =>
    {
        using var backend = new Backend();
        backend.Game.Faults = Faults.Parse("deaf");
        backend.EnterGame();
        Headless.Events.Clear();

        // The connection counts as lost after 15 to 19 seconds.
        for (int second = 0; second < 15; second++)
            Headless.Frame(1);
        Assert.False(backend.Reconnect.IsReconnecting);
        for (int second = 0; second < 4; second++)
            Headless.Frame(1);
        Assert.True(backend.Reconnect.IsReconnecting);
        // The loss is reported once, although more frames may follow its discovery.
        Assert.Single(Headless.Events, GameMessage.GameDisconnectStart);
    });

    [Fact]
    public void Delay_IsTheAverageOfFiveMeasurements() => FreshClient.Run(static () =>
    {
        using var backend = new Backend();
        backend.EnterGame();

        // The delay is 0 here, because the client's time stands still.
        for (int i = 1; i <= 6; i++)
        {
            Headless.Events.Clear();
            backend.Manager.SendPing();
            Headless.Until(() => Headless.Events.Contains(GameMessage.GameSendPingToLua));
        }
        Assert.Equal(0, backend.Manager.GetGameDelay());
        // Six values are added, but only the last five count: (1 + 2 + 3 + 4 + 5) / 5 = 3. The 100
        // has dropped out, as have the zeros measured above.
        foreach (int delay in new[] { 100, 1, 2, 3, 4, 5 })
            backend.Manager.AddGameDelay(delay);
        Assert.Equal(3, backend.Manager.GetGameDelay());
    });

    [Fact]
    public void PongDuringALongFrame_StillCounts() => FreshClient.Run(static () =>
    {
        using var backend = new Backend();
        backend.EnterGame();
        long lastPong = backend.Manager.Connect!.PongTick;
        backend.Manager.SendPing();
        // The pong arrives before the client runs its next frame. That frame lasts 60 seconds, far
        // beyond the limit of 15 to 19 seconds, and must still take the pong into account.
        Headless.AwaitOthers(() => backend.Manager.Connect.PongTick > lastPong, () => $"connected: {backend.Manager.Connect.Connected}");
        Headless.Frame(60);
        Assert.False(backend.Reconnect.IsReconnecting);
        Assert.True(backend.Manager.IsGameServerConnected);
    });

    /// <summary>
    /// Ends the current connections but keeps the server running, so that clients can connect
    /// again.
    /// </summary>
    static void DropAll(MessageServer server)
    {
        foreach (var peer in server.Peers)
            peer.Drop();
    }
}
