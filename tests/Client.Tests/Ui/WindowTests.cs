/*
 * Tests the game's script windows as a whole: Lua opens them through uiMgr, C# sends input and
 * steps the time, and the result is read from controls, Lua globals or GRoot's children. Lua
 * globals such as received, used or target carry state from one script to the next within a test.
 * Press dispatches to the stage at once, while ClickAt and PressOnKeyboard queue input that a step
 * must process. Windows ignore input that comes too soon after they appear, so many tests step
 * first. Closing LoginWnd leaves the keys to the other windows.
 */
using System.Globalization;
using System.Numerics;
using Engine;
using Engine.Display;
using Engine.Scenes;
using Engine.Ui;
using Play;
using Tovrin;

namespace Game.Tests;

/// <summary>The windows of scripts in the complete game, without a screen.</summary>
public sealed class WindowTests
{
    /// <summary>A window that logs its events. It has no UI package of its own.</summary>
    const string Script = """
        received = ''
        function record(text) received = received .. text .. ' ' end
        peer = {
          OnInit = function() record 'init' end,
          OnShown = function() error 'stumbled' end,
          _OnHide = function() record 'hide' end,
          OnDestroy = function() record 'end' end,
          DoShowAnimation = function(window) record 'open' end,
        }
        window = CS.LuaWindow()
        window.Name = 'Bag' -- ignored, because it doesn't end with 'Wnd'
        window.Name = 'BagWnd'
        window.ContentPane = CS.UIPackage.CreateObject('Common', 'Tooltip')
        window:ConnectLua(peer)
        window:Show()

        CS.LuaEventHelper.Instance:Add('test', function() record 'event' end, window)
        CS.LuaEventHelper.Instance:Add(0, 5, function() record 'property' end, window) -- property 5 of any unit
        CS.LuaEventHelper.Instance:AddNet(999, function() record 'net' end, window)
        Net.Listen('Server_Time_Delay', function() record 'message' end, window)
        CS.LuaTimers.inst:Add(window, 0.5, 0, function() record 'tick' end)
        """;

    /// <summary>
    /// Is read from Lua again on each access. A test must first set the global, by Open or by a
    /// script of its own.
    /// </summary>
    static string Received => LuaInstance.luaEnv.Globals.Get<string>("received")!;

    /// <summary>
    /// The window that Script creates, so it exists only after Open.
    /// </summary>
    static LuaWindow Window => LuaInstance.luaEnv.Globals.Get<LuaWindow>("window")!;

    /// <summary>
    /// Script registers an event, a property, a net message, a server message and a timer, and
    /// names the window as the owner of each. Disposing the window has to end them all.
    /// </summary>
    [Fact]
    public void ClosedWindow_ReceivesNoMoreEvents() => FreshClient.Run(static () =>
    {
        Open();
        Assert.Equal("BagWnd", Window.Name);
        RaiseAllEvents();
        // The two steps of RaiseAllEvents, half a second each, give one tick of the timer.
        Assert.Equal("init open event property net tick ", Received);
        // No server sends this message here, so the test checks just its registration.
        Assert.True(LuaNetWorkManager.Instance.IsRegister((int)ServerMessageID.ServerTimeDelay));

        Stage.Paused = true;
        // A step while paused must not add a tick; the list below would show it.
        Tick();
        Stage.Paused = false;
        Window.Dispose();
        RaiseAllEvents();
        // Dispose adds "end" from OnDestroy, and the second round of events adds nothing.
        Assert.Equal("init open event property net tick end ", Received);
        Assert.False(LuaNetWorkManager.Instance.IsRegister((int)ServerMessageID.ServerTimeDelay));
    });

    /// <summary>The window for building is hidden while the player is dead.</summary>
    [Fact]
    public void HiddenWindow_IgnoresClicksInTheWorld() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // OnWorldEvent binds the handler to PhotoWnd, so it should depend on whether that window
        // is visible.
        LuaInstance.luaEnv.Run("""
            clicks = 0
            uiMgr:OpenWindow('PhotoWnd', false)
            uiMgr.open.PhotoWnd:OnWorldEvent('onClick', function() clicks = clicks + 1 end)
            """);
        var window = GRoot.Instance.GetChild("PhotoWnd")!;
        // The first click is counted. In the second round the window is hidden, and the count must
        // still be 1.
        foreach (bool isVisible in new[] { true, false })
        {
            window.Visible = isVisible;
            Stage.Instance.Dispatch(UIEvent.Click, new Engine.Ui.InputEvent { X = 600, Y = 300 });
            Assert.Equal(1L, LuaInstance.luaEnv.Run("return clicks")[0]);
        }
    });

    [Fact]
    public void Pause_StopsTimersButNotServerMessages() => FreshClient.Run(static () =>
    {
        using var server = new EchoServer();
        Open();

        // Without a character, the player would return to the login.
        ServerManager.Instance.SetGameServerRoleInfo(new Server_EnterGame_res { RoleId = 3, Url = "a:1", Token = "t" });
        var manager = GameApp.Instance.ConnectManager;
        (manager.serverIp, manager.Port) = ("127.0.0.1", server.Port);
        manager.ConnectAsync();
        // Peers[0] below exists only once the connection stands, hence the wait for the success
        // message.
        Headless.Until(() => Headless.Events.Contains(GameMessage.ConnectMsg_Connect_Success));
        Stage.Paused = true;
        server.Peers[0].Send(ServerMessageID.ServerTimeDelay, new Server_Time_Delay { Timestamp = 1 });
        Headless.Until(() => Received.Contains("message"));
        // Two steps would be enough for a tick, as the end of the test shows, but the pause holds
        // the timer back.
        Tick();
        Tick();
        Assert.Equal("init open message ", Received);
        Stage.Paused = false;
        Tick();
        Tick();
        Assert.Equal("init open message tick ", Received);
    });

    [Fact]
    public void ErrorInAWindowFunction_LeavesTheWindowOpen() => FreshClient.Run(static () =>
    {
        Open();

        // OnShown, which fails, is only called if the script has no DoShowAnimation.
        LuaInstance.luaEnv.Run("peer.DoShowAnimation = nil; window:ConnectLua(peer); window:HideImmediately(); window:Show()");
        Tick();
        // The Chinese text says that OnShown of the window BagWnd has failed. The error is logged
        // once and doesn't reach the caller.
        Assert.Contains("BagWnd窗口OnShown出错", Assert.Single(Headless.Errors));
        Assert.True(Window.IsShowing);
    });

    [Fact]
    public void WindowTexts_FollowTheLanguage() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // Opens windows with texts from several sources: a message, buttons, a setting's choice
        // and a cause of death that the script picks.
        LuaInstance.luaEnv.Run("""
            require('LoginFlow').LogOut 'login.lost'
            for _, name in ipairs { 'FallenWnd', 'SettingWnd', 'RoleWnd' } do uiMgr:OpenWindow(name) end
            uiMgr.open.FallenWnd:ShowCause 'hunger'
            """);
        var login = Pane("LoginWnd");
        login.GetChild("name")!.Text = "Wren";
        Assert.Equal(("Log in", "Connection lost. Please log in again.", "Resume", "High", "Back"), Shown());
        // A copied text must keep its link to the language, not only its words; the check for
        // "Weiterspielen" in the copy relies on this.
        var copy = new GTextField();
        copy.CopyTextFrom(Pane("SettingWnd").GetChild("stay")!);
        var languages = (GComboBox)login.GetChild("language")!;
        languages.SelectedIndex = 1;
        // The window reacts to the event, which is dispatched here as a player's choice would do.
        languages.Dispatch(UIEvent.Changed);
        Assert.Equal(("Anmelden", "Verbindung verloren. Bitte melde dich neu an.", "Weiterspielen", "Hoch", "Zurück"), Shown());
        Assert.Equal("Weiterspielen", copy.Text);
        Assert.Equal("Du bist verhungert.", Pane("FallenWnd").GetChild("cause")!.Text);
        // What the player typed isn't a text of the game, so the change of language leaves it
        // alone.
        Assert.Equal("Wren", login.GetChild("name")!.Text);

        // A replaced text no longer follows the language.
        login.GetChild("enter")!.Text = "Go";
        LanguageManager.Instance.CurLanguage = GameLanguage.english;
        Assert.Equal("Go", login.GetChild("enter")!.Text);

        // Finds a window by name among GRoot's children, so it must be open.
        static GComponent Pane(string window) => ((LuaWindow)GRoot.Instance.GetChild(window)!).ContentPane!;

        // Five texts of three windows in one tuple, so that both languages are compared in the
        // same way.
        static (string, string, string, string, string) Shown() => (
            Pane("LoginWnd").GetChild("enter")!.Text, Pane("LoginWnd").GetChild("message")!.Text,
            Pane("SettingWnd").GetChild("stay")!.Text, Pane("SettingWnd").GetChild("settings.quality.choice")!.Text,
            Pane("RoleWnd").GetChild("back")!.Text);
    });

    /// <summary>
    /// Bag and chest share one button, which must follow the last choice and vanish when the chosen
    /// item is gone.
    /// </summary>
    [Fact]
    public void BagButton_ActsOnTheItemSelectedLast() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // Item 1 lies in the bag and item 2 in the chest; {} is an empty slot.
        LuaInstance.luaEnv.Run("""
            bag = uiMgr:OpenWindow('BagWnd')
            local Things = require 'Items'
            things = {
              places = '', things = { { id = 1, bag = Things.bag, eaten = true }, {} },
              chest = { name = '', places = '', things = { { id = 2, bag = Things.chest }, {} } },
            }
            bag:Draw(things)
            """);
        // Nobody has chosen yet: Draw itself selects the item in the bag.
        Assert.Equal("Store 1", Chosen());
        LuaInstance.luaEnv.Run("bag:Choose('chestGoods', 1)");
        Assert.Equal("Take 2", Chosen());

        // Another page of the bag changes nothing in the chest.
        LuaInstance.luaEnv.Run("bag.view:GetController('goods').SelectedPage = 'food'");
        Assert.Equal("Take 2", Chosen());
        LuaInstance.luaEnv.Run("bag.view:GetController('goods').SelectedPage = 'all'");

        // After the item is gone, another click must not store a different one.
        LuaInstance.luaEnv.Run("things.chest.things[1] = {}; bag:Draw(things)");
        // The slot of item 2 is empty now. The button disappears instead of falling back to item
        // 1.
        Assert.Equal("", Chosen());
        LuaInstance.luaEnv.Run("bag:Choose('bag', 1)");
        Assert.Equal("Store 1", Chosen());
        // Item 3 takes the slot of the chosen item 1, so a selection by slot would offer to store
        // it.
        LuaInstance.luaEnv.Run("things.things = { { id = 3, eaten = true } }; bag:Draw(things)");
        Assert.Equal("", Chosen());

        // Returns the button's text and the item's id, such as "Store 1", or an empty string while
        // the button is invisible.
        static string Chosen() => (string)LuaInstance.luaEnv.Run("""
            local use = bag:Child 'use'
            return use.Visible and use.Text .. ' ' .. bag:SelectedItem().id or ''
            """)[0]!;
    });

    [Fact]
    public void UnopenedGifts_CountAsThingsInTheBag() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // One item and one box fill 2 of the 3 slots, although the box isn't in the list of Own.
        Assert.Equal("2 of 3 slots", LuaInstance.luaEnv.Run("""
            local Items = require 'Items'
            Items.Own = function() return { { id = 1, bag = Items.bag }, {}, {} } end
            Items.Boxes = function() return { { id = 2, box = 7 } } end
            return uiMgr:OpenWindow('BagWnd'):Child('places').Text
            """)[0]);
    });

    /// <summary>The player walks away from a chest. The bag that the player has opened later stays open.</summary>
    [Fact]
    public void WindowOfAChest_ClosesWithTheChest() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // Both calls raise the same event for chest 7. The window opened for chest 7 closes; the
        // one opened without a chest stays.
        Assert.Equal([false, true], LuaInstance.luaEnv.Run("""
            require('Items').Chest = function() return { name = '', places = '', things = {} } end
            local function isOpenAfterwards(chest)
              uiMgr:OpenWindow('BagWnd', false, chest)
              CS.GameApp.Instance:DispatchEvent('LevelMsg_OnCloseContainer', 7)
              return uiMgr:IsShowing 'BagWnd'
            end
            return isOpenAfterwards(7), isOpenAfterwards(nil)
            """));
    });

    /// <summary>Otherwise, players who choose a new talent could replace an old one by accident.</summary>
    [Fact]
    public void SecondClickOfADoubleClick_DoesNotAnswerTheNextQuestion() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // Taking the offer "new" opens the window for "old" at once, so the pointer is over the
        // next question's button when the second click comes.
        LuaInstance.luaEnv.Run("""
            done = ''
            local function ask(what, act)
              uiMgr:OpenWindow('OfferWnd', false, {
                title = '', text = '', offers = { { icon = 'axe', title = what, note = '', state = 'open' } }, take = { title = '', act = function(offer)
                  done = done .. offer.title .. ' '
                  if act then act() end
                end },
              }):Choose('offers', 1)
            end
            ask('new', function() ask 'old' end)
            """);
        // New windows ignore input at first, so the test waits before the first click.
        Headless.Step(1);
        // The clicks belong to two double clicks. The first one takes "new", and its second click
        // must not take "old"; the later one takes "old".
        foreach (var (clicks, done) in new[] { (1, "new "), (2, "new "), (1, "new old "), (2, "new old ") })
        {
            // Is looked up in each round, because act has opened the window anew.
            var take = (GObject)LuaInstance.luaEnv.Run("return uiMgr.open.OfferWnd:Child 'take'")[0]!;
            ClickAt(take.LocalToGlobal(take.Size / 2), clicks);
            Headless.Step(0.1);
            // Comparing the number of clicks with itself only makes a failure say which round it
            // was.
            Assert.Equal((clicks, done), (clicks, LuaInstance.luaEnv.Run("return done")[0]));
        }
    });

    /// <summary>Otherwise, a double click on "Craft" would use up all flints. But the buttons for the amount count each click.</summary>
    [Fact]
    public void DoubleClickOnAButton_CountsOnce() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // Make adds up the amounts instead of crafting, so made shows whether and with which
        // amount it was called.
        LuaInstance.luaEnv.Run("""
            made = 0
            require('Crafting').Make = function(_, amount) made = made + amount end
            wnd = uiMgr:OpenWindow 'CraftWnd'
            wnd:Draw { recipes = { {
              id = 1, name = '', icon = 'axe', kind = 'tools', state = 'ready', note = '', text = '', place = '', needs = {}, maxAmount = 9,
            } }, queue = {} }
            """);
        Headless.Step(1);
        // The state is made, amount and onlyReady. Three fast clicks on "more" raise the amount
        // from 1 to 4, one on "less" gives 3, and the next "make" adds 3 to the 1 made before.
        // Second clicks on "make" and "onlyReady" change nothing.
        foreach (var (button, clicks, state) in new[]
        {
            ("make", 1, "1 1 false"), ("make", 2, "1 1 false"), ("amount.more", 1, "1 2 false"), ("amount.more", 2, "1 3 false"),
            ("amount.more", 3, "1 4 false"), ("amount.less", 1, "1 3 false"), ("make", 1, "4 3 false"), ("make", 2, "4 3 false"),
            ("onlyReady", 1, "4 3 true"), ("onlyReady", 2, "4 3 true"),
        })
        {
            var part = (GObject)LuaInstance.luaEnv.Run($"return wnd:Child '{button}'")[0]!;
            ClickAt(part.LocalToGlobal(part.Size / 2), clicks);
            Headless.Step(0.1);
            var result = LuaInstance.luaEnv.Run("return ('%d %d %s'):format(made, wnd.amount, wnd:Child('onlyReady').Selected)")[0];
            Assert.Equal((button, clicks, state), (button, clicks, result));
        }
    });

    [Fact]
    public void EmojiMenu_LeavesOtherMenusWorking() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // Opens the emoji menu, puts another menu at the same button and closes the window.
        // Without an assertion, the test checks that this order runs without an exception.
        LuaInstance.luaEnv.Run("""
            local wnd = uiMgr:OpenWindow('FriendsWnd')
            wnd:Child 'emoji':FireClick()
            wnd:Menu(wnd:Child 'emoji', { { title = 'Talk', act = function() end } })
            uiMgr:CloseWindow('FriendsWnd', true)
            """);
    });

    /// <summary>The server can send the dungeons again while the window is open.</summary>
    [Fact]
    public void ChosenDifficulty_SurvivesAnUpdateOfTheDungeon() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // Level 2 must survive a second Draw of the same dungeons, while the choice of another
        // dungeon starts at level 1. Lua's integers arrive as long.
        Assert.Equal([2L, 1L], LuaInstance.luaEnv.Run("""
            local wnd, dungeons = uiMgr:OpenWindow('DungeonWnd'), {}
            for id = 1, 2 do
              dungeons[id] = {
                id = id, name = '', note = '', icon = 'axe', state = 'open', levels = { { name = 'Easy', level = 1 }, { name = 'Hard', level = 2 } },
              }
            end
            wnd:Draw(dungeons)
            wnd:Choose('levels', 2)
            wnd:Draw(dungeons)
            local level = wnd.level
            wnd:Choose('dungeons', 2)
            return level, wnd.level
            """));
    });

    /// <summary>Otherwise, the next click on "Craft" would make something else.</summary>
    [Fact]
    public void RecipeWhoseMaterialsRunOut_StaysSelected() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // The filter for ready recipes is on. If recipe 1 disappeared when it is "missing", recipe
        // 2 would be selected and the button enabled, so false proves that recipe 1 is still
        // selected.
        Assert.Equal([true, false], LuaInstance.luaEnv.Run("""
            local wnd = uiMgr:OpenWindow('CraftWnd')
            local function recipe(id, state)
              return { id = id, name = '', icon = 'axe', kind = 'tools', state = state, note = '', text = '', place = '', needs = {} }
            end
            local function canCraft(state)
              wnd:Draw { recipes = { recipe(1, state), recipe(2, 'ready') }, queue = {} }
              return wnd:Child('make').Enabled
            end
            wnd:Child('onlyReady').Selected = true
            return canCraft 'ready', canCraft 'missing'
            """));
    });

    /// <summary>The background of a modal window is a still image, in which the closing window would remain.</summary>
    [Fact]
    public void ClosingWindow_IsNotInTheBackgroundImage() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // The third argument of CloseWindow lets BagWnd fade out, so it still exists when the
        // modal window opens. It must be invisible by then, but CraftWnd must not.
        Assert.Equal([false, true], LuaInstance.luaEnv.Run("""
            local closing = uiMgr:OpenWindow('BagWnd')
            local other = uiMgr:OpenWindow('CraftWnd')
            uiMgr:CloseWindow('BagWnd', true, true)
            uiMgr:OpenWindow('SettingWnd', true)
            return closing.window.Visible, other.window.Visible
            """));
    });

    /// <summary>The system may ask the player first, so the login window is already open.</summary>
    [Fact]
    public void PasswordFoundLate_IsFilledIn() => FreshClient.Run(static () =>
    {
        // Has to be set before the start. The name is then known, but the password isn't.
        Preferences.Set("LastUserName", "Wren");
        Headless.Start(new GameApp());
        var password = ((LuaWindow)GRoot.Instance.GetChild("LoginWnd")!).ContentPane!.GetChild("password")!;
        Assert.Equal("", password.Text);
        ServerManager.Instance.SetLastUserNamePassword("Wren", "secret");
        // Announces the password to the window, which was filled in before it was known.
        GameEvents.SavedPasswordFound.Raise();
        Assert.Equal("secret", password.Text);
    });

    /// <summary>Players type a wrong password again, but not a correct one after a lost connection.</summary>
    [Fact]
    public void WrongPassword_IsRemoved() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        var password = ((LuaWindow)GRoot.Instance.GetChild("LoginWnd")!).ContentPane!.GetChild("password")!;
        password.Text = "secret";
        // A lost connection says nothing about the password, so it stays; the reason below removes
        // it.
        LuaInstance.luaEnv.Run("require('LoginFlow').LogOut 'login.lost'");
        Assert.Equal("secret", password.Text);
        LuaInstance.luaEnv.Run("require('LoginFlow').LogOut '10400001'");
        Assert.Equal("", password.Text);

        LuaInstance.luaEnv.Run("""
            local login = uiMgr.open.LoginWnd
            login:ShowForm 'new'
            for field, text in pairs { name = 'Wren', password = 'secret', again = 'secrte' } do login:Child(field .. '.title').Text = text end
            login:Submit()
            """);
        // "again" differs from "password", so Submit rejects the form and clears the password.
        Assert.Equal("", password.Text);
    });

    [Fact]
    public void SignUpPage_DoesNotContainTheSavedUserName() => FreshClient.Run(static () =>
    {
        ServerManager.Instance.SetLastUserNamePassword("Wren", "");
        Headless.Start(new GameApp());
        // A tuple is evaluated from left to right: the first page has the saved name, the page for
        // newcomers is empty, and going back restores the name.
        Assert.Equal(("Wren", "", "Wren"), (Name(), NameAfterClick("newcomer"), NameAfterClick("regular")));
        LuaInstance.luaEnv.Run("uiMgr.open.LoginWnd:Child('name').Text = 'Odo'");
        // A name that the player typed is different from the saved one and is carried over to the
        // sign-up page.
        Assert.Equal("Odo", NameAfterClick("newcomer"));

        static string NameAfterClick(string button)
        {
            LuaInstance.luaEnv.Run($"uiMgr.open.LoginWnd:Child('{button}'):Dispatch 'onClick'");
            return Name();
        }

        static string Name() => ((LuaWindow)GRoot.Instance.GetChild("LoginWnd")!).ContentPane!.GetChild("name")!.Text;
    });

    /// <summary>The list reopens, for example, when the chosen character can't enter the game.</summary>
    [Fact]
    public void ReopenedCharacterList_ShowsTheCharacter() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // Closes the list and opens it again within one script, so no frame passes in between.
        LuaInstance.luaEnv.Run("""
            require('LoginFlow').roles = { { role_id = 1, name = 'Wren', mod_id = 2 }, { role_id = 2, name = 'Odette', mod_id = 1 } }
            uiMgr:OpenWindow('RoleWnd', false, 'roles', '')
            uiMgr:CloseWindow('RoleWnd', true)
            uiMgr:OpenWindow('RoleWnd', false, 'roles', '')
            """);
        Headless.Frame();
        LuaInstance.luaEnv.Run("uiMgr.open.RoleWnd:Choose(1)");
        // The chosen character must have a living object in the scene, also after reopening.
        Assert.True(RoleBgAnimation.Instance.GetPlayer is { Alive: true });
    });

    [Fact]
    public void ButtonsInAWideWindow_StayBesideEachOther() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // Takes the place of a player who widens the game's window; the step lets the layout
        // follow.
        Screen.SetSize(2560, 1080);
        Tick();
        var login = ((LuaWindow)GRoot.Instance.GetChild("LoginWnd")!).ContentPane!;
        var (guest, newcomer, regular) = (login.GetChild("guest")!, login.GetChild("newcomer")!, login.GetChild("regular")!);
        // Visits "account" twice, so that the way back from "new" is checked as well.
        foreach (var (page, button) in new[] { ("account", newcomer), ("new", regular), ("account", newcomer) })
        {
            login.GetController("page")!.SelectedPage = page;
            // The gap between the right edge of the button and the left edge of "guest" is 8 on
            // both pages.
            Assert.Equal(8, guest.X - (button.X + button.Width));
        }
    });

    [Fact]
    public void InvitationInAWiderWindow_StaysAtTheEdge() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('InvitationWnd', false, { text = '', yes = '' })");
        float distance = DistanceFromEdge();
        Screen.SetSize(2560, 1080);
        Tick();
        Assert.Equal(distance, DistanceFromEdge());

        static float DistanceFromEdge()
        {
            var invitation = GRoot.Instance.GetChild("InvitationWnd")!;
            // The distance is between the right edges of the screen and the window.
            return GRoot.Instance.Width - invitation.X - invitation.Width;
        }
    });

    [Fact]
    public void QuitButton_AsksFirst() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // The entry is clicked by its position in the list "ways", so a new entry before it
        // changes this number.
        const int QuitIndex = 2;
        LuaInstance.luaEnv.Run($"uiMgr:OpenWindow('SettingWnd'):Child('ways'):GetChildAt({QuitIndex}):Dispatch 'onClick'");
        var question = ((LuaWindow)GRoot.Instance.GetChild("QuestionWnd")!).ContentPane!;
        Assert.Equal(
            ("Your progress is saved.", "Quit game"), (question.GetChild("question")!.Text, question.GetChild("yes")!.Text));

        // Another question is open when the player closes the game's window.
        string? title = question.GetChild("frame")!.Text;
        // Replaces title and text of the open question. The request to quit must then restore its
        // own title.
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('QuestionWnd', true, { title = 'Guild', text = 'Join?', yes = 'Yes' })");
        // Supplies the names that the warning lists before the player leaves.
        ServerManager.Guests = static () => "Mirabel, Odo";
        GameApp.Instance.DispatchEvent("QuitRequested");
        Assert.StartsWith("Still in your world: Mirabel, Odo.", question.GetChild("question")!.Text);
        Assert.Equal(title, question.GetChild("frame")!.Text);
    });

    [Fact]
    public void WindowAfterALostConnection_IsAlwaysOnTop() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        CheckMessage("");
        CheckMessage(""); // The login service has responded, and the game tries the new servers.
        // After this event, the same window has to show a message.
        GameEvents.ConnectMsg_DisConnect.Raise(0);
        CheckMessage("login.still_lost");

        static void CheckMessage(string text)
        {
            // Puts the waiting layer on top first, so that LostWnd has to come in front of it.
            GRoot.Instance.ShowModalWait();
            GameEvents.GameDisconnectStart.Raise();
            // The last child of GRoot is drawn on top.
            var top = Assert.IsType<LuaWindow>(GRoot.Instance.Children[^1]);
            Assert.Equal(("LostWnd", LanguageManager.Instance.GetText(text)), (top.Name, top.ContentPane!.GetChild("message")!.Text));
        }
    });

    [Fact]
    public void LoginAfterALostConnection_WorksWithEnter() => FreshClient.Run(static () =>
    {
        ServerManager.Instance.SetLastUserNamePassword("Wren", "secret");
        Headless.Start(new GameApp());
        // The chat has the focus, so the keys that follow count as typing.
        LuaInstance.luaEnv.Run("uiMgr:CloseWindow('LoginWnd', true) uiMgr:OpenWindow('MainWnd'):Child('chat.say'):RequestFocus()");
        PressOnKeyboard(Key.R);
        GameEvents.Game_Reconnect_Show_LoginWnd.Raise();
        // 0.7 seconds are enough to notice a window, but not for a player who was typing when it
        // appeared.
        Headless.Step(0.7);
        PressOnKeyboard(Key.Space); // The player is still typing.
        var message = ((LuaWindow)GRoot.Instance.GetChild("LoginWnd")!).ContentPane!.GetChild("message")!;
        Assert.Equal(LanguageManager.Instance.GetText("login.lost"), message.Text);
        // After a second without a key, Enter is meant for the login window.
        Headless.Step(1);
        PressOnKeyboard(Key.Enter);
        Assert.NotEqual(LanguageManager.Instance.GetText("login.lost"), message.Text); // The game is trying to log in.
    });

    /// <summary>The player goes on tapping Space and clicking in the world, because they haven't noticed yet what has happened.</summary>
    [Fact]
    public void PressForTheWorld_NeitherLogsInNorOut() => FreshClient.Run(static () =>
    {
        ServerManager.Instance.SetLastUserNamePassword("Wren", "secret");
        Headless.Start(new GameApp());
        LuaInstance.luaEnv.Run("uiMgr:CloseWindow('LoginWnd', true) uiMgr:OpenWindow 'MainWnd'");
        Headless.Step(1);
        LuaInstance.luaEnv.Run("require('LoginFlow').LogOut 'login.elsewhere'");
        // 0.2 seconds are too short to notice the window, so Space still belongs to the world.
        Headless.Step(0.2);
        PressOnKeyboard(Key.Space);
        Assert.Equal("login.elsewhere", LoginFlow("message")); // The game doesn't try to log in.
        Headless.Step(1);
        GameEvents.GameDisconnectStart.Raise();
        Headless.Step(0.2);
        var leave = ((LuaWindow)GRoot.Instance.GetChild("LostWnd")!).ContentPane!.GetChild("leave")!;
        // The same applies to a click on "leave" 0.2 seconds after LostWnd appeared.
        ClickAt(leave.LocalToGlobal(leave.Size / 2), clicks: 1);
        // Processes the queued click without letting time pass.
        Headless.Step(0);
        Assert.Equal("reconnecting", LoginFlow("stage"));

        // Reads a field of the Lua module, such as stage, without changing it.
        static object? LoginFlow(string value) => LuaInstance.luaEnv.Run($"return require('LoginFlow').{value}")[0];
    });

    [Fact]
    public void UnknownBuff_LeavesTheOthersVisible() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        var known = DBManager.Getinstance().GetResbuff_statusList().Rows.First(row => row.BUFFicon.Length > 0);
        // Has no Config, as a buff that the table doesn't know, and comes first, so an error here
        // would also cost the known one its icon.
        GameEvents.UIBuffPlayerAdd.Raise(new BuffUIData { buffguid = 1 });
        GameEvents.UIBuffPlayerAdd.Raise(new BuffUIData { buffguid = 2, Config = known });
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd')");
        var main = ((LuaWindow)GRoot.Instance.GetChild("MainWnd")!).ContentPane!;
        // Shows the known buff alone: the unknown one gets no icon.
        Assert.Single(((GList)main.GetChild("buffs")!).Children);

        // The same applies to the name plates of enemies.
        GameEvents.UIBuffAdd.Raise(new BuffUIData { UserObjId = 7, buffguid = 3 });
        GameEvents.UIBuffAdd.Raise(new BuffUIData { UserObjId = 7, buffguid = 4, Config = known });
        // ShowBuffs gets the id 7, which both events above name as the unit.
        Assert.Equal([true], LuaInstance.luaEnv.Run("""
            local plate = CS.UIPackage.CreateObject('MainWnd', 'NamePlate')
            require 'NamePlates'.ShowBuffs(plate, 7)
            return plate:GetChild('buffs').ChildCount == 1
            """));
    });

    [Fact]
    public void Key_GoesToTheTopWindowThatUsesIt() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // CraftWnd is opened last and lies in front, but has no handler for G from this test.
        LuaInstance.luaEnv.Run("""
            uiMgr:CloseWindow('LoginWnd', true)
            for _, name in ipairs { 'MainWnd', 'BagWnd', 'CraftWnd' } do uiMgr:OpenWindow(name) end
            received = ''
            uiMgr.open.MainWnd:OnKey('G', function() received = received .. 'main ' end)
            uiMgr.open.BagWnd:OnKey('G', function() received = received .. 'bag ' end)
            """);
        // BagWnd gets the key, as the topmost window with a handler; MainWnd behind it doesn't.
        Press(Key.G);
        Assert.Equal("MainWnd BagWnd", PressEscape());
        Assert.Equal("MainWnd", PressEscape());
        Press(Key.G);
        // Only MainWnd is left, which Escape doesn't close; it opens the settings instead.
        Assert.Equal("MainWnd SettingWnd", PressEscape());
        // Is received by nobody, because the settings are open, as the list below proves.
        Press(Key.G);
        Assert.Equal("MainWnd", PressEscape());
        // Three presses of G gave two calls. Each press sends two KeyDown events, so a held key
        // counts once.
        Assert.Equal("bag main ", Received);

        // Escape ignores the received items in front of the window.
        LuaInstance.luaEnv.Run("for _, name in ipairs { 'MailWnd', 'GetItemWnd' } do uiMgr:OpenWindow(name) end");
        // MailWnd is closed although GetItemWnd lies in front of it.
        Assert.Equal("MainWnd GetItemWnd", PressEscape());
        LuaInstance.luaEnv.Run("uiMgr:CloseWindow('GetItemWnd', true)");

        // The key that opened a window closes it, but only after the window was visible.
        Press(Key.J);
        Press(Key.J);
        Tick();
        Tick();
        // The second press came before the window was visible and must not have closed it.
        Assert.NotNull(GRoot.Instance.GetChild("TaskWnd"));
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('QuestionWnd', false, { text = 'Enter?', yes = 'Yes' })");
        Headless.Step(1);
        // Escape closes the question in front; TaskWnd stays.
        Assert.Equal("MainWnd TaskWnd", PressEscape());
        Press(Key.J);
        Tick();
        Tick();
        Assert.Null(GRoot.Instance.GetChild("TaskWnd"));

        // The same key closes the window if a click on its button opened it.
        LuaInstance.luaEnv.Run("uiMgr.open.MainWnd:Child 'tasks':FireClick()");
        Tick();
        Tick();
        Assert.NotNull(GRoot.Instance.GetChild("TaskWnd"));
        Press(Key.J);
        Tick();
        Tick();
        Assert.Null(GRoot.Instance.GetChild("TaskWnd"));

        // Behind another window, it comes to the front first.
        Press(Key.B);
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('CraftWnd')");
        Headless.Step(1);
        Press(Key.B);
        // BagWnd had come to the front, so Escape closes it and leaves CraftWnd. Without that,
        // CraftWnd would be the one to go.
        Assert.Equal("MainWnd CraftWnd", PressEscape());
    });

    [Fact]
    public void FastEscapes_CloseAllWindowsWithoutOpeningTheSettings() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        LuaInstance.luaEnv.Run("""
            uiMgr:CloseWindow('LoginWnd', true)
            for _, name in ipairs { 'MainWnd', 'TaskWnd', 'BagWnd', 'MailWnd' } do uiMgr:OpenWindow(name) end
            """);
        // top is the front window after Escape, or null if only MainWnd is left. The first presses
        // close MailWnd, BagWnd and TaskWnd. The fourth comes 0.1 seconds later and is ignored;
        // the one after 0.6 seconds opens the settings, the next closes them, and the last is
        // ignored again.
        foreach (var (pause, top) in new[]
        {
            (1, "BagWnd"), (0.1, "TaskWnd"), (0.1, null), (0.1, null), (0.6, "SettingWnd"), (0.1, null), (0.1, null),
        })
        {
            Headless.Step(pause);
            Press(Key.Escape);
            Assert.Equal((pause, top), (pause, LuaInstance.luaEnv.Run("local top = uiMgr:TopWindow() return top and top.name")[0]));
        }
    });

    /// <summary>
    /// Players need half a second to notice that something has appeared or ended. If they did it themselves, only a repetition of their press
    /// has to wait as long. Numbers are seconds. "Again" is the second click of a double click.
    /// </summary>
    [Fact]
    public void Press_IsForWhatThePlayerHasNoticed() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // The functions are the vocabulary of the cases below. use(what) makes a handler that
        // appends its word to used, so used shows who reacted and in which order. Functions that
        // open a window with something to click store it in target, where Click finds it. Look
        // adds the word for the window that is showing, or nothing.
        LuaInstance.luaEnv.Run("""
            uiMgr:CloseWindow('LoginWnd', true)
            local main = uiMgr:OpenWindow 'MainWnd'
            local function use(what) return function() used = used .. what end end
            function Ask(acceptsSpace)
              local question = { text = '', yes = '', acceptsSpace = acceptsSpace, act = use 'question' }
              target = uiMgr:OpenWindow('QuestionWnd', false, question):Child 'yes'
            end
            function Cancel() uiMgr:CloseWindow('QuestionWnd', true) end
            function Talk() target = uiMgr:OpenWindow('TalkerWnd', false):Child 'next' end
            function End() uiMgr:CloseWindow('TalkerWnd', true) end
            require('Wnd.PlayCGWnd').End = use 'skip'
            function Type() main:Child('chat.say'):RequestFocus() end
            function Choose()
              uiMgr:OpenWindow('AmountWnd', false, { title = '', most = 9, amount = 3 }):Child('amount.title'):RequestFocus()
            end
            function Confirm()
              uiMgr:OpenWindow('AmountWnd', false, { title = '', most = 9, amount = 3, act = Ask }):Child('yes'):RequestFocus()
            end
            function Invite()
              target = uiMgr:OpenWindow('InvitationWnd', false, { text = '', yes = '', answer = use 'joined' }):Child 'yes'
            end
            function Trade()
              local offers = { { icon = 'axe', title = '', note = '', state = 'open' } }
              local values = { title = '', text = '', take = { title = '', act = use 'bought' }, offers = offers }
              target = uiMgr:OpenWindow('OfferWnd', false, values):Child('offers'):GetChildAt(0)
            end
            function Quests() uiMgr:OpenWindow('TaskWnd', false):OnKey('R', use 'other') end
            function Film() target = uiMgr:OpenWindow('PlayCGWnd', false):Child 'skip' end
            function Reward() target = uiMgr:OpenWindow('SignInActivityWnd', false):Child 'take' end
            function Story()
              local story = uiMgr:OpenWindow('StoryWnd', false)
              target = story:Child 'skip'
              story:PlayEffect(CS.StoryUIFuncTypeE.BlackBorderIn, 0.1)
            end
            function Resume() uiMgr.open.StoryWnd:PlayEffect(CS.StoryUIFuncTypeE.UIShow, 0) end
            CS.GameApp.Instance:AddEventListener('Story_Msg_Skip_Story', use 'skip')
            function Fall() uiMgr:OpenWindow('FallenWnd', false) end
            function Rise() uiMgr:CloseWindow('FallenWnd', true) end
            CS.GameApp.Instance:AddEventListener('FUIMsg_CommonSubmitWnd_NPCSubmitTaskTalk', use 'given')
            function Keep() uiMgr:OpenWindow('CommonSubmitWnd', false):Child('no'):RequestFocus() end
            require('Team').Create = use 'team'
            function Gather()
              local team = uiMgr:OpenWindow('TeamWnd', false)
              team:Show { me = 'alone' }
              target = team:Child 'found'
            end
            require('Items').Chest = function() return { name = '', places = '', things = {} } end
            function Chest() uiMgr:OpenWindow('BagWnd', false, 7) end
            function Look()
              used = used .. (uiMgr:IsShowing 'BagWnd' and 'bag' or uiMgr:IsShowing 'TeamWnd' and 'team window'
                or uiMgr:IsShowing 'QuestionWnd' and 'journey' or uiMgr:IsShowing 'SettingWnd' and 'settings'
                or uiMgr:IsShowing 'GuideWnd' and 'text' or uiMgr:IsShowing 'SignInActivityWnd' and 'reward' or '')
            end
            main:Child('home').Visible = true
            function Explain()
              require('Guide').Point(main, 'home', 'This is the way home.', use 'known')
              target = CS.GRoot.Instance:GetChild 'Explanation':GetChild 'words'
            end
            function Arrive() uiMgr:OpenWindow 'GuideWnd' end
            main:OnKey('Space', use 'world')
            main:OnKey('R', use 'other')
            main:OnKey('K', function()
              used = used .. 'note'
              require('Notices').Show 'No'
            end)
            for _, key in ipairs { 'G', 'Enter' } do main:OnKey(key, function() Ask(true) end) end
            main:OnWorldEvent('onTouchBegin', use 'ground')
            CS.GameApp.Instance:AddEventListener('LevelMsg_LeftStick', function(event)
              if event.Data.X > 0 then used = used .. 'step' end
            end)
            """);
        // Outlives the steps, because the second click of a double click hits the same point, even
        // if its target is gone.
        var position = Vector2.Zero;
        // Each case lists steps and the words they must leave in used. In the first, the question
        // opens at 0 seconds; Space at 0.2 and the click at 0.4 come too early, and Space at 0.6
        // answers. In "Talk() 0.6 Click 0.2 Click 0.1 Again", the first click ends the talk. The
        // player did this, so the click 0.2 seconds later already counts for the ground, and so
        // does its repetition: "groundground".
        foreach (var (steps, used) in new[]
        {
            ("Ask(true) 0.2 Space 0.2 Click 0.2 Space", "question"),
            ("Ask(true) 0.2 Click 0.4 Click", "question"),
            ("Ask(true) 0.3 Click 0.3 Again", "question"),
            ("Ask(false) 0.6 Space", ""),
            ("Gather() 0.2 Click 0.6 Click", "team"),
            ("Film() 0.2 Click 0.6 Click", "skip"),
            ("Reward() 0.2 Click Look() 0.6 Click Look()", "reward"),
            ("Story() 0.2 Escape 0.2 Click Look()", ""),
            ("Story() 1 Resume() 0.2 Escape Look() 0.4 Escape Look()", "settings"),
            ("Story() 0.6 Click Escape", "skipskip"),
            ("Trade() 1 Trade() 0.2 Click Enter", "bought"), // The first purchase has updated the offers.
            ("Film() 0.6 R 0.6 Space", ""),
            ("Type() R 0.4 Talk() 0.6 R 0.6 Space 1.1 Space", "world"),
            ("Type() R 0.1 Talk() 0.1 D 1.1 D", "step"), // The first D belongs to the text.
            ("Type() R 0.1 Enter 0.1 R", "other"),
            ("Choose() 0.6 Digit2 Tab Escape 0.3 R 0.3 R", "otherother"),
            ("Type() R 0.1 Ask(true) 1 Tab 0.1 Tab 0.1 Enter", "question"),
            ("Type() R 0.1 Ask(true) 0.1 R 0.5 Space 0.5 Enter 0.8 R 0.5 Space", ""), // typing on
            ("Type() R 0.1 Ask(true) 0.5 R 0.2 Enter 0.3 Space", ""), // after the end of the message
            ("Type() R 0.1 Ask(true) 1 Space", "question"),
            ("Type() R 0.1 Ask(true) 0.7 Space 0.3 Space 0.3 Space 0.5 Space", "question"), // The player notices that Space does nothing.
            ("Type() R 0.1 Ask(true) 0.6 Click", "question"),
            ("Quests() 0.6 Enter 0.5 R 0.5 E 0.5 R 1.1 R", "other"), // There is no chat in this window.
            ("G 0.6 Tab 0.1 Enter 0.6 R", "other"),
            ("Keep() 0.6 Enter", ""),
            ("Space 0.3 Ask(true) 0.3 Space 0.3 Space 0.3 Space", "worldquestion"),
            ("G 0.1 Space 0.4 Space", "question"),
            ("Enter 0.4 Enter 0.4 Enter", "question"),
            ("Confirm() 0.1 Enter 0.1 Click", "question"),
            ("Invite() 0.1 Click 0.1 R 0.5 Click", "groundotherjoined"),
            ("K 0.2 K", "notenote"),
            ("B 0.3 B Look() 0.3 B Look() 0.3 B Look()", "bag"), // opened, closed, ignored, opened
            ("T 0.3 T Look() 0.3 T Look() 0.3 T Look()", "team window"),
            ("T 1 W 0.2 A 0.2 T Look()", ""), // The player tries to walk before they close the window.
            ("H 0.3 Look() H Look()", "journey"),
            ("Explain() 0.1 Click 0.6 Click 0.1 Again", "groundknown"),
            ("Explain() 0.6 Escape 0.1 Escape Look()", "known"),
            ("Arrive() 0.3 0.3 0.3 Escape 0.1 Escape Look()", ""),
            ("Arrive() 0.2 Escape Look()", "settings"),
            ("Type() R Escape 0.1 Escape Look()", ""),
            ("G 0.1 Escape 0.2 Space", "world"),
            ("Quests() 0.6 Enter 0.3 Escape 0.2 R", "other"),
            ("Talk() 0.6 Enter 0.3 Space 0.1 R", "other"),
            ("Talk() 0.6 Space 0.3 Space 0.3 Space", "world"),
            ("Talk() 0.6 Space 0.2 R", "other"),
            ("Talk() 0.6 Click 0.2 Again 0.2 R", "other"),
            ("Talk() 0.6 Click 0.2 Click", "ground"),
            ("Talk() 0.6 Click 0.2 Click 0.1 Again", "groundground"),
            ("Talk() 0.6 End() 0.2 R 0.2 Click 0.2 R", "other"),
            ("Space 0.1 Chest() 0.3 Space 0.3 Look() Space Look()", "worldbag"),
            ("Fall() 1 Space 0.2 Rise() 0.2 Space 0.2 Space 0.2 Space", "world"),
            ("R 0.2 Fall() 0.2 R 0.2 R 0.2 Rise() 0.2 R 0.2 R 0.2 R", "otherother"),
            ("R 0.2 Ask(true) 0.2 R 0.2 Cancel() 0.2 R 0.2 R 0.2 R", "otherother"),
            ("Space 0.2 Talk() 0.1 Ask(true) 0.1 End() 0.2 Space 0.2 Space 0.2 Space", "worldquestion"),
        })
        {
            // Removes what the previous case left open. MainWnd stays, because its handlers are
            // registered once for all cases.
            LuaInstance.luaEnv.Run("""
                for _, name in ipairs {
                  'QuestionWnd', 'TalkerWnd', 'BagWnd', 'TeamWnd', 'PlayCGWnd', 'InvitationWnd', 'OfferWnd', 'SettingWnd', 'GuideWnd',
                  'TaskWnd', 'SignInActivityWnd', 'StoryWnd',
                } do uiMgr:CloseWindow(name, true) end
                used = ''
                """);
            // A second without input makes sure that no press of the previous case affects this
            // one.
            Headless.Step(1);
            // Steps are split at spaces, so a Lua call among them must not contain one.
            foreach (string step in steps.Split(' '))
            {
                // The order matters: Enum.TryParse also accepts digits, so the pause "1" would
                // become a key if numbers weren't tried first. Click and Again aren't keys, and
                // what is left runs as Lua.
                if (double.TryParse(step, CultureInfo.InvariantCulture, out double seconds))
                    Headless.Step(seconds);
                else if (Enum.TryParse(step, out Key key))
                    PressOnKeyboard(key);
                else if (step is "Click" or "Again")
                    Click(clicks: step == "Again" ? 2 : 1);
                else
                    LuaInstance.luaEnv.Run(step);
            }
            // Includes the steps, so that a failure names its case.
            Assert.Equal((steps, used), (steps, LuaInstance.luaEnv.Run("return used")[0]));
        }

        void Click(int clicks)
        {
            var target = (GObject)LuaInstance.luaEnv.Run("return target")[0]!;
            // Again keeps the point of the click before it, and so does a click whose target was
            // disposed with its window.
            if (clicks == 1 && !target.Disposed)
                position = target.LocalToGlobal(target.Size / 2);
            ClickAt(position, clicks);
            // Handles the queued input at once, so the pauses in the steps stay exact.
            Headless.Step(0);
        }
    });

    [Fact]
    public void TextAboutAPlace_WaitsWhileThePlayerUsesSomethingElse() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        LuaInstance.luaEnv.Run("""
            uiMgr:CloseWindow('LoginWnd', true)
            main = uiMgr:OpenWindow 'MainWnd'
            guide = uiMgr:OpenWindow 'GuideWnd'
            """);
        // Each window or menu hides the text, and closing the window brings the text back. The
        // last step leaves a menu open, which is closed after the loop.
        foreach (var (step, isShown) in new[]
        {
            ("", true), ("uiMgr:OpenWindow 'TaskWnd'", false), ("uiMgr:CloseWindow('TaskWnd', true)", true),
            ("uiMgr:OpenWindow 'TalkerWnd'", false), ("uiMgr:CloseWindow('TalkerWnd', true)", true),
            ("main:Menu(nil, { { title = '' } })", false),
        })
        {
            LuaInstance.luaEnv.Run(step);
            Headless.Step(0.2);
            // Alpha must be 1 as well, since a text that is still fading counts as not shown.
            Assert.Equal((step, isShown), (step, LuaInstance.luaEnv.Run("return guide.window.Visible and guide.window.Alpha == 1")[0]));
        }
        LuaInstance.luaEnv.Run("CS.GRoot.Instance:HidePopup()");
        // Gives the text half a second in small steps, after which a click on it counts.
        for (int i = 0; i < 5; i++)
            Headless.Step(0.1);
        // The point lies inside the window, 20 units from its upper left corner.
        ClickAt(GRoot.Instance.GetChild("GuideWnd")!.LocalToGlobal(new Vector2(20, 20)), clicks: 1);
        Headless.Step(0);
        Assert.Equal(false, LuaInstance.luaEnv.Run("return uiMgr:IsShowing 'GuideWnd'")[0]);
    });

    /// <summary>Otherwise, it would take a click that players mean for a fight or their house.</summary>
    [Fact]
    public void DailyGift_WaitsUntilThePlayerIsFree() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow 'MainWnd' player = CS.GameApp.Instance.UnitManager.Self.Data");
        // The server asks for the gift window once; the client has to remember this until the
        // player is free.
        client.SendFromServer((ServerMessageID.ServerActivitySignInInfo, new Server_Activity_SignIn_Info { OpenWindow = true }));
        // The steps pass from one obstacle to the next: the fight, the fallen player, hidden
        // windows, a text about a place. The player is thus busy throughout, and the window may
        // open only after the last step.
        foreach (var (step, isShown) in new[]
        {
            ("player.FightState = true", false),
            ("player.FightState = false uiMgr:OpenWindow 'FallenWnd'", false),
            ("uiMgr:CloseWindow('FallenWnd', true) uiMgr:HideWndsExcept 'PlaceWnd'", false),
            ("uiMgr:ResumeWnds 'PlaceWnd' uiMgr:OpenWindow 'GuideWnd'", false),
            ("uiMgr:CloseWindow('GuideWnd', true)", true),
        })
        {
            LuaInstance.luaEnv.Run(step);
            // 12 times 0.3 seconds give a window that opens with a delay the time to appear.
            for (int i = 0; i < 12; i++)
            {
                Headless.Step(0.3);
                Headless.FrameWithServer(0);
            }
            Assert.Equal((step, isShown), (step, LuaInstance.luaEnv.Run("return uiMgr:IsShowing 'SignInActivityWnd'")[0]));
        }
    });

    /// <summary>The time to read it doesn't depend on how many frames a computer draws.</summary>
    [Fact]
    public void TextAboutAPlace_ClosesByEscapeOrAfterReading() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // Shows two texts at once: GuideWnd, and the explanation of Guide.Point in front.
        LuaInstance.luaEnv.Run("""
            uiMgr:CloseWindow('LoginWnd', true)
            main = uiMgr:OpenWindow 'MainWnd'
            main:Child('home').Visible = true
            uiMgr:OpenWindow 'GuideWnd'
            require('Guide').Point(main, 'home', 'This is the way home.', function() end)
            """);
        Tick();
        Tick();
        Assert.Equal("MainWnd GuideWnd", PressEscape()); // The explanation hides the text, and closes first.
        Tick();
        // With the explanation gone, the second Escape closes GuideWnd itself.
        Assert.Equal("MainWnd", PressEscape());
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow 'GuideWnd'");
        // 30 steps of 0.3 seconds make 9 seconds in few steps, so the window has to measure time
        // and not frames.
        for (int i = 0; i < 30; i++)
            Headless.Step(0.3);
        Assert.Null(GRoot.Instance.GetChild("GuideWnd"));
    });

    [Fact]
    public void TextsThatInform_DoNotCoverEachOther() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        LuaInstance.luaEnv.Run("""
            uiMgr:CloseWindow('LoginWnd', true)
            main = uiMgr:OpenWindow 'MainWnd'
            main:Child('home').Visible = true
            function announce() require 'News' { title = 'A roof', note = 'Quest completed' } end
            function explain() require('Guide').Point(main, 'home', 'This is the way home.', function() end) end
            """);
        // The news waits for the chapter's window, and the explanation waits for the news. A note
        // may appear together with the explanation, but the second news has to wait for both.
        foreach (var (step, visible) in new[]
        {
            ("uiMgr:OpenWindow 'ChapterSettlementWnd' announce()", "ChapterSettlementWnd"),
            ("uiMgr:CloseWindow('ChapterSettlementWnd', true)", "TaskTipsWnd"),
            ("explain()", "TaskTipsWnd"),
            ("uiMgr:CloseWindow('TaskTipsWnd', true) uiMgr:OpenWindow('NoteWnd', true, 'Logs (2/6)')", "Explanation NoteWnd"),
            ("announce()", "Explanation NoteWnd"),
        })
        {
            LuaInstance.luaEnv.Run(step);
            Tick();
            // MainWnd and ModalLayer aren't texts, so they are left out. The names come in the
            // order of drawing.
            var parts = GRoot.Instance.Children.Where(static part => part.Visible && part.Name is not ("MainWnd" or "ModalLayer"));
            Assert.Equal(visible, string.Join(' ', parts.Select(static part => part.Name)));
        }
        var note = GRoot.Instance.GetChild("NoteWnd")!;
        var explanation = ((GComponent)GRoot.Instance.GetChild("Explanation")!).GetChild("words")!;
        // The words begin at or below the lower edge of the note.
        Assert.True(explanation.Y >= note.Y + note.Height);
    });

    [Fact]
    public void ReceivedItems_DoNotCoverTheLetterThatTheyCameWith() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        LuaInstance.luaEnv.Run("mail = uiMgr:OpenWindow 'MailWnd' uiMgr:OpenWindow 'GetItemWnd'");
        Headless.Step(1);
        var items = GRoot.Instance.GetChild("GetItemWnd")!;
        var subject = (GObject)LuaInstance.luaEnv.Run("return mail:Child 'subject'")[0]!;
        // The lower edge of the items has to be above the letter's subject. LocalToGlobal makes
        // both values comparable, as the subject lies inside another window.
        Assert.InRange(items.Y + items.Height, 0, subject.LocalToGlobal(Vector2.Zero).Y);
    });

    /// <summary>They cover the ground and the doors of dungeons.</summary>
    [Fact]
    public void PartsThatOnlyInform_TakeNoClicks() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // Gives the boss, the cast and the chat something to show, and counts clicks that reach
        // the world behind them.
        LuaInstance.luaEnv.Run("""
            uiMgr:CloseWindow('LoginWnd', true)
            main, clicks = uiMgr:OpenWindow 'MainWnd', 0
            local lines = {}
            for index = 1, 20 do lines[index] = { text = 'Hello' } end
            main:Draw { boss = { title = '', health = { 1, 2 } }, cast = { name = '', done = { 1, 2 } }, chat = lines }
            main:OnWorldEvent('onClick', function() clicks = clicks + 1 end)
            """);
        Headless.Step(1);
        foreach (string name in new[] { "boss", "cast", "chat.lines" })
        {
            // Resets the count for each part, so that one click must give 1.
            var part = (GObject)LuaInstance.luaEnv.Run($"clicks = 0 return main:Child '{name}'")[0]!;
            ClickAt(part.LocalToGlobal(part.Size / 2), clicks: 1);
            Headless.Step(0);
            Assert.Equal((name, 1L), (name, LuaInstance.luaEnv.Run("return clicks")[0]));
        }
    });

    [Fact]
    public void EnterAndSpace_PressTheMainButton() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // Both functions only record their argument, so received tells which button was pressed
        // and nothing is sent.
        LuaInstance.luaEnv.Run("""
            uiMgr:CloseWindow('LoginWnd', true)
            uiMgr:OpenWindow 'MainWnd'
            received = ''
            require('Net').Send = function(message) received = message end
            require('LoginFlow').ChangeRoom = function(room) received = room end
            """);
        // Enter and Space must have the same effect in both windows: a request to be revived in
        // one, the room "meadow" in the other.
        foreach (var (window, effect) in new[] { ("FallenWnd", "Client_Reborn_Role_Req"), ("ResultWnd", "meadow") })
        {
            LuaInstance.luaEnv.Run($"uiMgr:OpenWindow '{window}'");
            foreach (var key in new[] { Key.Enter, Key.Space })
            {
                LuaInstance.luaEnv.Run("received = ''");
                // Lets the window be noticed, and separates Space from the press of Enter before
                // it.
                Headless.Step(1);
                Press(key);
                Assert.Equal((window, key, effect), (window, key, Received));
            }
        }
    });

    /// <summary>
    /// Otherwise, players who tap Space in a fight would miss the help, and so would those who open the chat to ask for it. The friend may have
    /// fallen, too.
    /// </summary>
    [Fact]
    public void FallenPlayerBesideAFriend_OnlyRespawnsWithAClick() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var friend = UnitStage.Create(new() { UserObjId = 77, Prefab = "player", Prop = new() { ObjId = 77 } });
        // A friend of type Player blocks the keys, alive or as a ghost. The same unit as Others
        // doesn't, so the request is sent.
        foreach (var (type, isGhost, isSent) in new[]
        {
            (NewUnitType.Player, 0, false), (NewUnitType.Player, 1, false), (NewUnitType.Others, 0, true),
        })
        {
            friend.Data!.NewType = type;
            friend.Data.Prop[Tovrin.ValueType.PropGhostFlag] = isGhost;
            // The window is opened anew after the unit has changed.
            LuaInstance.luaEnv.Run("""
                uiMgr:CloseWindow('FallenWnd', true)
                uiMgr:OpenWindow 'FallenWnd'
                isSent = false
                require('Net').Send = function() isSent = true end
                """);
            Headless.Step(1);
            Press(Key.Enter);
            Press(Key.Space);
            Assert.Equal((type, isGhost, isSent), (type, isGhost, LuaInstance.luaEnv.Run("return isSent")[0]));
        }
    });

    [Fact]
    public void ClickInAModalWindow_DoesNotCoverAnInvitation() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        LuaInstance.luaEnv.Run("""
            uiMgr:CloseWindow('LoginWnd', true)
            for _, name in ipairs { 'MainWnd', 'MailWnd' } do uiMgr:OpenWindow(name) end
            uiMgr:OpenWindow('InvitationWnd', false, { text = 'Ann invites you', yes = 'Join', answer = function() end })
            """);
        var window = (Window)GRoot.Instance.GetChild("MailWnd")!;
        // Clicking a window would bring it to the front, here in front of the invitation.
        ClickAt(window.LocalToGlobal(window.Size / 2), clicks: 1);
        Headless.Step(0.1);
        // The last child lies on top.
        Assert.Equal("InvitationWnd", GRoot.Instance.GetChildAt(GRoot.Instance.ChildCount - 1).Name);
    });

    /// <summary>The player may open the map on the way to a chest.</summary>
    [Fact]
    public void ArrivalAtAChest_LeavesTheMapVisible() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // The request to the server about the chest still goes out; only BagWnd stays closed,
        // because MapWnd is open.
        Assert.Equal(["Client_Play_Action_Req", false], LuaInstance.luaEnv.Run("""
            for _, name in ipairs { 'MainWnd', 'MapWnd' } do uiMgr:OpenWindow(name) end
            local sent
            require('Net').Send = function(message) sent = message end
            CS.GameApp.Instance:DispatchEvent('LevelMsg_OnOpenContainer', 7)
            return sent, uiMgr:IsShowing 'BagWnd'
            """));
    });

    [Fact]
    public void CharacterAfterAFallenOne_EntersWithoutTheSoundOfARevival() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // Death must be heard once. The response to EnterGame between the two reports stands for a
        // change of character, after which being alive is no revival. Only names that begin with
        // "music/" are recorded, so other sounds don't matter.
        Assert.Equal(["music/death "], LuaInstance.luaEnv.Run("""
            local played = ''
            replace('SoundManager', 'Play', function(_, _, _, sound)
              if sound:find '^music/' then played = played .. sound .. ' ' end
            end)
            local function report(isAlive) CS.GameApp.Instance:DispatchEvent('LevelMsg_ON_PLAYER_DIE_REBORN', isAlive) end
            report(false)
            Net.OnAck(CS.ServerMessageID.ServerEnterGameRes, require 'pb'.encode('Server_EnterGame_res', { err_code = 1 }))
            report(true)
            return played
            """));
    });

    /// <summary>A story and a conversation both hide other windows, and the conversation ends first.</summary>
    [Fact]
    public void WindowHiddenTwice_ReturnsAfterBothResume() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // Both HideWndsExcept and TalkerWnd hide MainWnd. When the conversation ends, the story
        // still hides it; ResumeWnds lifts the last reason.
        Assert.Equal([false, false, true], LuaInstance.luaEnv.Run("""
            for _, name in ipairs { 'MainWnd', 'StoryWnd' } do uiMgr:OpenWindow(name) end
            local function isSeen() return uiMgr.open.MainWnd.window.Visible end
            uiMgr:HideWndsExcept('StoryWnd', 'TalkerWnd')
            uiMgr:OpenWindow('TalkerWnd')
            local during = isSeen()
            uiMgr:CloseWindow('TalkerWnd', true)
            local after = isSeen()
            uiMgr:ResumeWnds 'StoryWnd'
            return during, after, isSeen()
            """));
    });

    [Fact]
    public void HiddenWindow_IsVisibleWhenOpenedAgain() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // The results in order: the conversation hides the first note, opening the note again
        // shows it, MainWnd is hidden during the second conversation, and it returns afterwards.
        // KillAll completes the fading of the first TalkerWnd, whose end must not show MainWnd too
        // early.
        Assert.Equal([false, true, false, true], LuaInstance.luaEnv.Run("""
            uiMgr:OpenWindow 'MainWnd'
            uiMgr:OpenWindow('NoteWnd', true, 'One')
            uiMgr:OpenWindow 'TalkerWnd'
            local before = uiMgr.open.NoteWnd.window.Visible
            uiMgr:OpenWindow('NoteWnd', true, 'Two')

            -- The next conversation begins while the window of the last one fades out.
            uiMgr:CloseWindow('TalkerWnd', true, true)
            uiMgr:OpenWindow 'TalkerWnd'
            CS.GTween.KillAll(uiMgr.fading.TalkerWnd.window, true)
            local during = uiMgr.open.MainWnd.window.Visible
            uiMgr:CloseWindow('TalkerWnd', true)
            return before, uiMgr.open.NoteWnd.window.Visible, during, uiMgr.open.MainWnd.window.Visible
            """));
    });

    [Fact]
    public void AfterTheRespawn_OnlyWindowsOpenedByTheGameReturn() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // The question is hidden while FallenWnd is open and returns afterwards. BagWnd and
        // FriendsWnd are closed by the death and stay closed.
        Assert.Equal([false, false, false, true], LuaInstance.luaEnv.Run("""
            for _, name in ipairs { 'MainWnd', 'BagWnd', 'FriendsWnd' } do uiMgr:OpenWindow(name) end
            uiMgr:OpenWindow('QuestionWnd', false, { text = 'Enter?', yes = 'Yes' })
            uiMgr:OpenWindow 'FallenWnd' -- the player dies
            local during = uiMgr.open.QuestionWnd.window.Visible
            uiMgr:CloseWindow('FallenWnd', true)
            return during, uiMgr:IsShowing 'BagWnd', uiMgr:IsShowing 'FriendsWnd', uiMgr.open.QuestionWnd.window.Visible
            """));
    });

    /// <summary>Only counts replace each other. The game repeats the last count when a quest is complete.</summary>
    [Fact]
    public void Notes_ShowEachPlayerAndEachCountOnce() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // "树枝" means twigs; its 4 replaces its 3, and (4/4) replaces (3/4) and appears once. The
        // numbers in the names of players aren't counts, so those notes stay side by side, in
        // Chinese too.
        Assert.Equal("Player1 left, Player2 left, 小明1走了, 小明2走了, 树枝：4, Twigs (4/4)", LuaInstance.luaEnv.Run("""
            for _, text in ipairs {
              'Player1 left', 'Player2 left', '小明1走了', '小明2走了', '树枝：3', '树枝：4', 'Twigs (3/4)', 'Twigs (4/4)', 'Twigs (4/4)',
            } do
              uiMgr:OpenWindow('NoteWnd', true, text)
            end
            return table.concat(uiMgr.open.NoteWnd.texts, ', ')
            """)[0]);
    });

    [Fact]
    public void NoteWithANewCount_StaysReadable() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        foreach (string text in new[] { "Twigs (3/4)", "Twigs (4/4)" })
        {
            LuaInstance.luaEnv.Run($"uiMgr:OpenWindow('NoteWnd', true, '{text}')");
            // Five steps are 2.5 seconds. The second text replaces the count of the first, so it
            // is checked 5 seconds after the first one appeared and must have got its own time.
            for (int i = 0; i < 5; i++)
                Tick();
            Assert.Equal(true, LuaInstance.luaEnv.Run("return uiMgr:IsShowing 'NoteWnd'")[0]);
        }
    });

    /// <summary>The servers repeat the progress of quests whenever the player enters a room.</summary>
    [Fact]
    public void NewsDuringALoadingScreen_AppearsAfterwards() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow 'LoadingWnd' require('LoginFlow').stage = 'entering'");
        // The first text is a count, which is dropped during loading. The second is news and must
        // be kept.
        foreach (string text in new[] { "Logs (2/6)", "The bread is done." })
            GameEvents.GameMsg_ShowToast.Raise(text);
        Tick();
        // Nothing may appear in front of the loading screen.
        Assert.Null(GRoot.Instance.GetChild("NoteWnd"));
        LuaInstance.luaEnv.Run("uiMgr:CloseWindow('LoadingWnd', true)");
        Tick();
        Assert.Equal("The bread is done.", LuaInstance.luaEnv.Run("return table.concat(uiMgr.open.NoteWnd.texts, ', ')")[0]);
    });

    /// <summary>A list with hundreds of players would otherwise be drawn again for each of them.</summary>
    [Fact]
    public void RepeatedDelayedCall_RunsOnce() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // count is the same function in each call; this lets After recognize the repetition.
        LuaInstance.luaEnv.Run("""
            calls = 0
            local function count() calls = calls + 1 end
            function schedule()
              for _ = 1, 3 do uiMgr.open.LoginWnd:After(0, count) end
            end
            """);
        // The second round shows that the function can be scheduled again once it has run.
        for (int calls = 1; calls <= 2; calls++)
        {
            LuaInstance.luaEnv.Run("schedule()");
            Tick();
            Tick();
            Assert.Equal((long)calls, LuaInstance.luaEnv.Run("return calls")[0]);
        }
    });

    [Fact]
    public void RejectedRoomChange_TellsThePlayer() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // The reason given to onStage must reach the player as a note.
        Assert.Equal("Closed", LuaInstance.luaEnv.Run("""
            uiMgr:OpenWindow 'MainWnd'
            require('LoginFlow').onStage('room', 'Closed')
            return uiMgr.open.NoteWnd:Child('text').Text
            """)[0]);
    });

    [Fact]
    public void KeysForTheCommunityPanel_DoNotReachWindows() => FreshClient.Run(static () =>
    {
        PlatformManager.Platform = static () => new LocalPlatform().Open();
        Headless.Start(new GameApp());
        LuaInstance.luaEnv.Run("uiMgr:CloseWindow('LoginWnd', true) uiMgr:OpenWindow('MainWnd')");
        Headless.Until(SDKManager.Instance.IsReady);
        PlatformManager.Instance.SetCommunityUserData(
            new() { ["openid"] = "1", ["name"] = "Wren", ["gameToken"] = "", ["portrait"] = "", ["channelID"] = "" });
        PlatformManager.Instance.ShowCommunity();
        Assert.True(PlatformManager.Instance.CommunityIsOpen);
        // Escape closes the panel and goes no further: the settings don't open.
        Assert.Equal("MainWnd", PressEscape());
        Assert.False(PlatformManager.Instance.CommunityIsOpen);
        // With the panel closed, the same key opens the settings again, and the next press closes
        // them.
        Assert.Equal("MainWnd SettingWnd", PressEscape());
        Assert.Equal("MainWnd", PressEscape());

        // Players may press the key once too often.
        Press(Key.N);
        Assert.True(PlatformManager.Instance.CommunityIsOpen);
        Press(Key.Escape);
        Headless.Step(0.1);
        // 0.1 seconds after the panel closed, Escape is ignored instead of opening the settings.
        Assert.Equal("MainWnd", PressEscape());
    });

    [Fact]
    public void ReopenedCharacterWindow_KeepsItsScene() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('RoleWnd')");
        // The old window is still fading when the new one opens, so there are two for a moment.
        LuaInstance.luaEnv.Run("uiMgr:CloseWindow('RoleWnd', true, true) uiMgr:OpenWindow('RoleWnd')");
        Tick();
        Tick();
        Assert.Single(GRoot.Instance.Children, child => child.Name == "RoleWnd");
        // The end of the old window must not destroy the scene, which now belongs to the new one.
        Assert.True(RoleBgAnimation.Instance.bgAnimationGO!.Alive);
        LuaInstance.luaEnv.Run("uiMgr:CloseWindow('RoleWnd', true)");
        Tick();
        // Without a window that uses it, the scene is destroyed.
        Assert.False(RoleBgAnimation.Instance.bgAnimationGO.Alive);
    });

    [Fact]
    public void ClosingTheLastWindowOfAPackage_UnloadsItsImages() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('LoadingWnd')");
        // LoginWnd and LoadingWnd both take their images from the package "Login"; LoginWnd is
        // open since the start.
        var atlas = UIPackage.GetByName("Login")!.Items.First(item => item.Type == PackageItemType.Atlas);
        Headless.Until(() => atlas.Texture?.Native != null);
        LuaInstance.luaEnv.Run("uiMgr:CloseWindow('LoadingWnd', true)");
        // LoginWnd still uses the images.
        Assert.NotNull(atlas.Texture!.Native);
        LuaInstance.luaEnv.Run("uiMgr:CloseWindow('LoginWnd', true)");
        // The last user is gone, so the native texture is released, while the Texture object
        // remains.
        Assert.Null(atlas.Texture.Native);
    });

    [Fact]
    public void SharedImages_AreUnloadedWithTheirLastUser() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        GameApp.Instance.FairyManager.AddPackage("Resources", "Resources");
        var atlas = UIPackage.GetByName("Resources")!.Items.First(item => item.Type == PackageItemType.Atlas);
        var first = Show();
        var second = Show();
        // Images are loaded later than the components that show them, so the test has to wait.
        Headless.Until(() => atlas.Texture?.Native != null);
        first.Dispose();
        Assert.NotNull(atlas.Texture!.Native);
        second.Dispose();
        // Unloading must wait for the second component, as both show the same atlas.
        Assert.Null(atlas.Texture.Native);
        Show();
        // A new user makes the images load again.
        Headless.Until(() => atlas.Texture.Native != null);

        static GComponent Show()
        {
            var shown = new GComponent();
            shown.AddChild(UIPackage.CreateObject("Resources", "axe")!);
            GRoot.Instance.AddChild(shown);
            return shown;
        }
    });

    [Fact]
    public void ModalWindow_BlursTheWorld() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // The helper depends on the main camera, so it is null until one exists.
        Assert.Null(GameApp.Instance.FairyManager.sceneBlurHelper);
        new SceneObject("Main Camera").Add<Camera>();
        var blur = GameApp.Instance.FairyManager.sceneBlurHelper!;
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('SettingWnd', true)");
        Tick();
        Assert.True(blur.Enabled);
        // The camera has to go on drawing, or there would be nothing to blur.
        Assert.NotEqual(0, Camera.Main!.CullingMask);
        // The blurred picture has an eighth of the screen's width.
        Assert.Equal(Screen.Width / 8, SceneBlurHelper.screenRT!.Width);
        // Hiding the modal window takes blur and background away; resuming brings both back.
        foreach (var (change, isSeen) in new[] { ("HideWndsExcept", false), ("ResumeWnds", true) })
        {
            LuaInstance.luaEnv.Run($"uiMgr:{change}('FallenWnd')");
            Tick();
            Assert.Equal((isSeen, isSeen), (blur.Enabled, GRoot.Instance.ModalBackground!.Parent != null));
        }
        LuaInstance.luaEnv.Run("uiMgr:CloseWindow('SettingWnd', true)");
        Assert.False(blur.Enabled);
        Assert.Null(GRoot.Instance.ModalBackground!.Parent);
    });

    static void Open()
    {
        Headless.Start(new GameApp());
        LuaInstance.luaEnv.Run(Script);
    }

    /// <summary>
    /// Raises what Script listens to, apart from the server message. The ids match: 999 for the net
    /// message, and property 5 of unit 7, which the listener for any unit receives. The two steps
    /// are for the timer.
    /// </summary>
    static void RaiseAllEvents()
    {
        GameApp.Instance.DispatchEvent("test");
        GameApp.Instance.DispatchOnePropChangeEvent(objId: 7, (ValueType)5, data: null);
        GNetManager.Instance.DispatchNetMsg(999, null);
        Tick();
        Tick();
    }

    /// <summary>
    /// Returns the names of the windows that are left, from back to front, separated by spaces. The
    /// two steps, one second together, let closing windows end.
    /// </summary>
    static string PressEscape()
    {
        Press(Key.Escape);
        Tick();
        Tick();
        return string.Join(' ', GRoot.Instance.Children.OfType<LuaWindow>().Select(window => window.Name));
    }

    /// <summary>
    /// Only queues the press and the release; the caller has to step before they take effect.
    /// clicks is 2 for the second click of a double click.
    /// </summary>
    internal static void ClickAt(Vector2 position, int clicks)
    {
        foreach (var kind in new[] { InputKind.PointerDown, InputKind.PointerUp })
            ((ScriptedWindow)Screen.Window).Enqueue(new(kind, position.X, position.Y, Code: 1, Clicks: clicks));
    }

    /// <summary>Simulates a key that is held down for a while.</summary>
    internal static void Press(Key key)
    {
        // The second KeyDown is the repetition that a held key produces. The events go straight to
        // the stage, without a step, so two calls in a row fall into the same frame.
        var input = new Engine.Ui.InputEvent { Key = key };
        Stage.Instance.Dispatch(UIEvent.KeyDown, input);
        Stage.Instance.Dispatch(UIEvent.KeyDown, input);
        Stage.Instance.Dispatch(UIEvent.KeyUp, input);
    }

    /// <summary>Unlike <see cref="Press"/>, this also types, and moves the focus.</summary>
    internal static void PressOnKeyboard(Key key)
    {
        foreach (var kind in new[] { InputKind.KeyDown, InputKind.KeyUp })
            ((ScriptedWindow)Screen.Window).Enqueue(new(kind, Code: (int)key));
        // Processes the input at once, without letting time pass.
        Headless.Step(0);
    }

    static void Tick()
    {
        // Half a second is also the interval of Script's timer.
        Headless.Step(0.5);
    }
}
