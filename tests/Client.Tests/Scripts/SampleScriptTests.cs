/*
 * Plays a newcomer's first login through the sample Lua scripts against servers that run locally.
 * The test points the client's preferences at these servers, starts the client and waits for the
 * server list before a script logs in, creates a role and enters the world. Run executes that
 * script as a task, because it has to wait for answers while frames go on.
 */
using Engine;
using Servers;

namespace Game.Tests;

/// <summary>The scripts of the sample world, against its servers.</summary>
public sealed class SampleScriptTests
{
    [Fact]
    public void ANewcomerLogsInMakesARoleAndEntersTheWorld() => FreshClient.Run(static () =>
    {
        using var world = new LocalWorld(Path.Combine(Folders.Persistent, "servers"));
        Preferences.Set("VrkServerListUrl", world.Login.Url + "/login/GameList");
        Preferences.Set("VrkLobbyServerUrl", world.Login.Url + "/login/Login");
        Preferences.Set("VrkServerQueueUrl", world.Login.Url + "/login/QueuePing");
        Headless.Start();
        Headless.Until(() => ServerManager.Instance.ServerLst?.data.servers.Count > 0);
        Run("""
            local Login = require 'Login'
            local refused, why = Login.LogIn('wren', '')
            assert(not refused and #why > 0)
            assert(Login.LogIn('wren', 'secret'))
            assert(Login.MustChooseServer())
            assert(Login.ChooseServer(2))
            local _, roles = assert(Login.EnterLobby())
            assert(#roles == 0)
            local _, role = assert(Login.CreateRole { name = 'Wren', mod_id = 2 })
            assert(role.name == 'Wren')
            assert(Login.EnterWorld(role))
            local _, answer = Task.Until 'Server_Enter_Game_Normal_Rsp'
            assert(answer.errorcode == 0)
            """);
        // The script chose server 2, which is the realm at index 1 here.
        Assert.Equal("Wren", Assert.Single(world.Realms[1].Players.RolesOf("wren")).Card.Name);
    });

    /// <summary>Runs a script as a task, until it is done.</summary>
    static void Run(string script)
    {
        // The variable done stays nil until xpcall returns, and problem then holds the traceback,
        // or nil after a success. As xpcall also passes on the script's own results, the script
        // must not return a value, nor end in a comment, which would hide the 'end' behind it.
        LuaInstance.luaEnv.Run($"""
            Task = require 'Task'
            Task.Start(function()
                done, problem = xpcall(function() {script} end, debug.traceback)
            end)
            """);
        Headless.Until(() => LuaInstance.luaEnv.Globals.Get<object>("done") != null);
        Assert.Null(LuaInstance.luaEnv.Globals.Get<object>("problem"));
    }
}
