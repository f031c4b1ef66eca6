using Engine.Scripting;

namespace Game.Tests;

/// <summary>A player who logs in with the game's own login script, in a <see cref="Headless"/> client.</summary>
sealed class LoginDriver
{
    readonly LuaTable flow;

    public LoginDriver(GameApp? game = null)
    {
        ServerManager.Instance.TimeOut = Headless.Patience;
        Headless.Start(game ?? new GameApp());
        flow = (LuaTable)Lua.Run("flow = require 'LoginFlow'; flow.onStage = nil; return flow")[0]!;

        // The login window must not receive the keys that a test presses. The test passes the name directly to the script.
        Engine.Ui.Stage.Instance.Focus = null;
        Headless.Until(() => ServerManager.Instance.CurServer != null);
    }

    public string Stage => (string)flow["stage"]!;

    /// <summary>In the player's language.</summary>
    public string Message => LanguageManager.Instance.GetText((string)flow["message"]!);

    public long CharacterCount => Evaluate<long>("#flow.roles");

    static LuaEnv Lua => LuaInstance.luaEnv;

    /// <summary>The text in the player's language. Fails if it is missing.</summary>
    public static string Text(string key)
    {
        string text = LanguageManager.Instance.GetText(key);
        Assert.NotEqual(key, text);
        return text;
    }

    public void Call(string call) => Lua.Run("flow." + call);

    /// <summary>Calls the login script and waits for a stage of the login.</summary>
    public void CallAndAwait(string call, string stage)
    {
        Call(call);
        Await(stage);
    }

    public void Await(string stage) => Headless.Until(() => Stage == stage, $"{stage} after {Stage}", () => $"{Stage} ({Message})");

    /// <summary>Logs in and enters the room in which the character was last. Creates a character if there is none.</summary>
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

        // In the real game, the window closes too. It would cover the world.
        Lua.Run("if uiMgr then uiMgr:CloseWindow('LoginWnd', true, false) end");
        CallAndAwait("EnterGame(flow.roles[1].role_id)", "room");
    }

    static T Evaluate<T>(string expression) => (T)Lua.Run("return " + expression)[0]!;
}
