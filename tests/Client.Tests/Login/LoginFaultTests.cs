/*
 * Breaks the login service, the lobby or a game server in several ways and checks where the login
 * script leads the player. TryAllFaults sets a fault, drops the connections and lets ContinueLogin
 * act until the login has succeeded or failed. Recover then restarts the servers and enters the
 * room, which shows that the fault left no damage and gives the next fault a known start.
 */
using System.Diagnostics;
using Servers;

namespace Game.Tests;

/// <summary>Wherever a server fails, the player ends up in the room, or at the login with an explanation.</summary>
public sealed class LoginFaultTests
{
    /// <summary>The servers' <see cref="Faults"/>, and "stopped" for a server that isn't running.</summary>
    static readonly string[] faults = ["stopped", "silent", "delay=20", "corrupt=1", "cut=200", "flood=2", "miscount", "deaf"];

    [Fact]
    public void FailingLoginService_LeadsBackToTheLogin() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var player = new LoginDriver();
        // "stopped" comes last, because a service that has been disposed of can't take another
        // fault. Recover starts it again.
        foreach (string fault in new[] { "silent", "corrupt=1", "cut=20", "stopped" })
        {
            if (fault == "stopped")
                world.Servers.Login.Dispose();
            else
                world.Servers.Login.Faults = Faults.Parse(fault);
            // A silent service never answers, so only the timeout ends this attempt. One second
            // keeps the test short.
            ServerManager.Instance.TimeOut = fault == "silent" ? TimeSpan.FromSeconds(1) : Headless.Patience;
            player.CallAndAwait("LogIn('ann', 'secret')", "connecting");
            player.Await("login");
            Assert.Contains(world.Servers.Login.Url, player.Message);
        }
        Recover(world, player);
    });

    [Fact]
    public void FailingLobby_LeadsToTheRoomOrTheLogin() =>
        FreshClient.Run(static () => TryAllFaults(world => world.Servers.Realms[0].Lobby));

    [Fact]
    public void FailingGameServer_LeadsToTheRoomOrTheLogin() =>
        FreshClient.Run(static () => TryAllFaults(world => world.Servers.Realms[0].Games[0]));

    [Fact]
    public void MissingNextRoom_LeadsToTheLogin() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        var player = new LoginDriver();
        player.Enter();
        // Stopped while the player is still in the first room, so the loss shows only when the
        // client tries to move on.
        world.Servers.Realms[0].Games[1].Dispose();
        player.CallAndAwait("ChangeRoom('harbour')", "entering");
        Headless.PassTimeUntil(() => player.Stage == "login");
        Assert.Equal(("login", LoginDriver.Text("login.lost")), (player.Stage, player.Message));
        Recover(world, player);
    });

    /// <summary>Tries each fault at the login, at the list of characters, and in the room.</summary>
    static void TryAllFaults(Func<TestWorld, MessageServer> findServer)
    {
        using var world = new TestWorld();
        var player = new LoginDriver();
        player.Enter();
        foreach (string fault in faults)
        {
            foreach (string stage in new[] { "login", "roles", "room" })
            {
                // Each situation starts in the room, where Enter or Recover has left the player.
                // The list of characters is one step back, and the login two.
                if (stage != "room")
                    player.CallAndAwait("LeaveRoom()", "roles");
                if (stage == "login")
                    player.CallAndAwait("LogOut()", "login");
                // Looked up each time, because Recover has restarted the servers since the last
                // situation.
                var server = findServer(world);
                if (fault == "stopped")
                    server.Dispose();
                else
                    server.Faults = Faults.Parse(fault);
                // Ends the connections made before the fault, so the client has to connect again
                // and meets it.
                foreach (var peer in server.Peers)
                    peer.Drop();
                ContinueLogin(player, $"{fault} in {stage}");
                Recover(world, player);
            }
        }
    }

    /// <summary>Acts like a player until the login has succeeded or failed.</summary>
    static void ContinueLogin(LoginDriver player, string situation)
    {
        string stages = player.Stage;
        long start = Stopwatch.GetTimestamp();
        if (stages == "login")
            player.Call("LogIn('ann', 'secret')");
        while (Stopwatch.GetElapsedTime(start) < Headless.Patience)
        {
            Headless.Frame(0.2);
            Thread.Sleep(1);
            // Keeps the way for the failure message, and adds a stage only when it differs from
            // the last one, as in "room reconnecting room".
            if (!stages.EndsWith(player.Stage))
                stages += " " + player.Stage;
            // The client may not have noticed the loss yet. While the way is still just "room",
            // being there is no success.
            bool neverLeftRoom = stages == "room";
            if (player.Stage == "servers")
                player.Call("ChooseServer(1)");
            else if (player.Stage == "roles")
                player.Call("EnterGame(flow.roles[1].role_id)");
            else if (player.Stage == "login" && player.Message != "" || player.Stage == "room" && !neverLeftRoom)
                return;
        }
        Assert.Fail($"{situation}: {stages}");
    }

    /// <summary>After the servers have restarted, the login must work again.</summary>
    static void Recover(TestWorld world, LoginDriver player)
    {
        // Wherever the last situation ended, Enter can start from the login.
        player.CallAndAwait("LogOut()", "login");
        world.Restart();
        player.Enter();
    }
}
