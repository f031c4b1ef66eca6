/*
 * Checks which settings a player gets when several games share a computer. A PlayerSettings stands
 * for a running game, and disposing it closes that game. All these games run in one process and
 * share Folders, Preferences and the singletons, so the assertions see the state of whichever game
 * started or logged in last. That makes the nesting and order of the using blocks part of each
 * scenario.
 */
using Engine;
using Engine.Display;
using Engine.Graphics;
using Play;

namespace Game.Tests;

public sealed class PlayerSettingsTests
{
    static ServerManager Login => ServerManager.Instance;

    static PlayerSettings StartGame()
    {
        // The folder is static, so a new game would otherwise begin with the one of the player
        // before.
        Folders.Settings = null;
        return new PlayerSettings(Path.Combine(Folders.Persistent, "players"));
    }

    static void LogIn(string account)
    {
        // The folder is switched first, because the name is remembered in the settings in use. The
        // other way round, it would end up with the previous player.
        Login.UseSettingsOf(account);
        Login.SetLastUserNamePassword(account, "");
    }

    /// <summary>Ann and Bob play on the same computer. The next day, Bob's game starts first.</summary>
    [Fact]
    public void Settings_FollowThePlayerIntoAnotherGame() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        Headless.Until(() => GameApp.bInitialed);
        Preferences.Set("before", "1"); // on the login screen of a new computer
        using (var annsGame = StartGame())
        {
            LogIn("ann");
            LanguageManager.Instance.CurLanguage = GameLanguage.german;
            using (StartGame())
            {
                // Ann's settings are in use by the running game, so the second game can't offer
                // her name.
                Assert.Equal("", Login.GetLastUserName());
                LogIn("bob");
                // Bob must not inherit the German that Ann has just chosen.
                Assert.Equal(GameLanguage.english, LanguageManager.Instance.CurLanguage);
                LanguageManager.Instance.CurLanguage = GameLanguage.chinese_s;
                Preferences.Finish();
                // Ann leaves while Bob is still playing, so he is the last player. The outer using
                // disposes her game a second time, which must not change that.
                annsGame.Dispose();
            }
        }
        using (StartGame())
        {
            Assert.Equal("bob", Login.GetLastUserName());
            Preferences.Set("CurrResVersion", "0.0.6.0"); // the launcher has updated this game
            LogIn("ann");
            // The version belongs to the installed game, so it stays when the player changes,
            // while the language and "before" come from Ann's settings.
            Assert.Equal("0.0.6.0", Preferences.GetText("CurrResVersion"));
            Assert.Equal((GameLanguage.german, "1"), (LanguageManager.Instance.CurLanguage, Preferences.GetText("before")));
            using (StartGame())
            {
                Assert.Equal("bob", Login.GetLastUserName()); // Ann is playing
                Login.UseSettingsOf(""); // a guest
                Assert.Equal(("", GameLanguage.english), (Login.GetLastUserName(), LanguageManager.Instance.CurLanguage));
            }
        }
        // The outer game takes the settings of Ann, who left last. They are then in use, so the
        // inner game falls back to Bob's.
        using (StartGame())
        using (StartGame())
            Assert.Equal("bob", Login.GetLastUserName());
        using (StartGame())
            Assert.Equal("ann", Login.GetLastUserName()); // the last player who left
    });

    /// <summary>A game uses the last player's settings until somebody logs in, so two players can log in in each other's game.</summary>
    [Fact]
    public void PlayerWhoseSettingsWereInUseAtTheLogin_CanBeTheLastOne() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        Headless.Until(() => GameApp.bInitialed);
        using (StartGame())
        {
            LogIn("ann");
            // Remembers Ann's folder before Bob's login changes the static value.
            string ann = Folders.Settings;
            LogIn("bob");
            using (SafeFile.Lock(Path.Combine(ann, "player.lock"), TimeSpan.Zero)) // by another game
                LogIn("ann");
        }
        // Ann couldn't have her own folder at her last login, but she must still count as the last
        // player once the lock is gone.
        using (StartGame())
            Assert.Equal("ann", Login.GetLastUserName());
    });

    [Fact]
    public void NameInAnotherCase_HasTheSameSettings() => FreshClient.Run(static () =>
    {
        using var world = new TestWorld();
        using var settings = StartGame();
        var player = new LoginDriver();
        player.Enter("ann");
        LanguageManager.Instance.CurLanguage = GameLanguage.german;
        player.CallAndAwait("LogOut()", "login");
        player.Enter("Ann");
        // Both spellings lead to the same folder, but the name is remembered as it was typed last.
        Assert.Equal(("Ann", GameLanguage.german), (Login.GetLastUserName(), LanguageManager.Instance.CurLanguage));
    });

    /// <summary>The next day, another game is already running, so the guest's game has another folder.</summary>
    [Fact]
    public void Guest_HasTheSameAccountInAnotherGame() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        Headless.Until(() => GameApp.bInitialed);
        // Worked out once, because StartGame below changes Folders.Persistent.
        string first = Path.Combine(Folders.Persistent, "game");
        using (StartGame(first))
        {
            Login.UseSettingsOf("");
            Preferences.Set("account", "1");
        }
        using (StartGame(first + "-2"))
        {
            Login.UseSettingsOf("");
            // This game has another folder, so the value can only come from the shared folder of
            // players.
            Assert.Equal("1", Preferences.GetText("account"));
            using (StartGame(first))
            {
                Login.UseSettingsOf("");
                Assert.Equal("", Preferences.GetText("account")); // both play at the same time
            }
        }

        // Hides the class's method of the same name. Each game gets its own persistent folder, but
        // all keep their players below the first one, which is how they find each other's
        // settings.
        PlayerSettings StartGame(string folder)
        {
            (Folders.Persistent, Folders.Settings) = (folder, null);
            return new PlayerSettings(Path.Combine(first, "players"));
        }
    });

    [Fact]
    public void FirstAccountAfterAGuest_InheritsOnlyTheSettings() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        Headless.Until(() => GameApp.bInitialed);
        using var settings = StartGame();
        Login.UseSettingsOf("");
        // Belongs to the guest's account, whereas the language is an ordinary setting. Only the
        // language may pass to Ann.
        Preferences.Set("GuestToken", "secret");
        LanguageManager.Instance.CurLanguage = GameLanguage.german;
        LogIn("ann");
        Assert.Equal((GameLanguage.german, ""), (LanguageManager.Instance.CurLanguage, Preferences.GetText("GuestToken")));
    });

    /// <summary>A file has the name of the folder.</summary>
    [Fact]
    public void PlayerWhoseSettingsCannotBeSaved_CanLogIn() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        Headless.Until(() => GameApp.bInitialed);
        string players = Path.Combine(Folders.Persistent, "players");
        File.WriteAllText(players, "");
        using var settings = new PlayerSettings(players);
        LogIn("ann");
        Assert.Equal("ann", Login.GetLastUserName());
        // Makes the pending write happen now, so that its error is logged before the next line
        // looks for it.
        Preferences.Finish();
        Assert.Contains(Headless.Errors, static error => error.StartsWith("The preferences can't be written"));
    });

    [Fact]
    public void Window_OpensAsTheLastPlayerLeftIt() => FreshClient.Run(static () =>
    {
        Open();
        (Screen.FullScreen, Screen.Window.Maximized) = (true, true);
        // Set by hand in place of a login, so that the window's state is saved with a player.
        Folders.Settings = Path.Combine(Folders.Persistent, "players", "ann");
        WindowState.Save();
        // Opens a new window, so that the maximized state at the end comes from Restore and not
        // from the first window.
        Open();
        // A game that has just started has no player yet, so Restore must find the last player's
        // state without this folder.
        Folders.Settings = null;
        WindowState.Restore();
        Assert.Equal((true, true), (Screen.FullScreen, Screen.Window.Maximized));

        static void Open() => Screen.Open(new ScriptedWindow(1280, 720, new NullGpu()));
    });

    [Fact]
    public void LanguageThatNobodyHasChosen_IsNotSaved() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        Headless.Until(() => GameApp.bInitialed);
        // The language is read first, so this also shows that asking for the default doesn't store
        // it.
        Assert.Equal((GameLanguage.english, false), (LanguageManager.Instance.CurLanguage, Preferences.Has("GameLanguage")));
    });
}
