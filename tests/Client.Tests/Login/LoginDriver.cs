using Engine.Scripting;

namespace Game.Tests;

/// <summary>Somebody at a client without windows, who goes where the game's own login script leads.</summary>
sealed class LoginDriver
{
    readonly LuaTable flow;

    public LoginDriver(GameApp? game = null)
    {
        ServerManager.Instance.TimeOut = Headless.Patience;
        Headless.Start(game ?? new GameApp());
        flow = (LuaTable)Lua.Run("flow = require 'LoginFlow'; flow.onStage = nil; return flow")[0]!;

        // The login window waits for a name, which is told to the script instead.
        Engine.Ui.Stage.Instance.Focus = null;
        Headless.Until(() => ServerManager.Instance.CurServer != null);
    }

    public string Stage => (string)flow["stage"]!;

    public string Message => (string)flow["message"]!;

    public long CharacterCount => Evaluate<long>("#flow.roles");

    static LuaEnv Lua => LuaInstance.luaEnv;

    /// <summary>In the player's language; a text that is missing fails the test.</summary>
    public static string Text(string key)
    {
        string text = LanguageManager.Instance.GetText(key);
        Assert.NotEqual(key, text);
        return text;
    }

    public void Call(string call) => Lua.Run("flow." + call);

    /// <summary>Decides something, and waits for what comes of it.</summary>
    public void CallAndAwait(string call, string stage)
    {
        Call(call);
        Await(stage);
    }

    public void Await(string stage) => Headless.Until(() => Stage == stage, $"{stage} after {Stage}", () => $"{Stage} ({Message})");

    /// <summary>All the way into the room, with a new role if there is none.</summary>
    public void Enter(string name = "ann", string password = "secret")
    {
        Call($"LogIn('{name}', '{password}')");
        Headless.Until(() => Stage is "servers" or "roles");
        if (Stage == "servers")
            CallAndAwait("ChooseServer(1)", "roles");
        if (CharacterCount == 0)
        {
            Call($"CreateRole({{ name = 'Role of {name}', mod_id = 2 }})");
            Headless.Until(() => CharacterCount == 1);
        }
        CallAndAwait("EnterGame(flow.roles[1].role_id)", "room");
    }

    static T Evaluate<T>(string expression) => (T)Lua.Run("return " + expression)[0]!;
}
