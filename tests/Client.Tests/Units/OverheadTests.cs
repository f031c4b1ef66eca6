/*
 * Checks name plates, health, buffs, speech bubbles and labels that Lua scripts place above units.
 * Most tests join a room, open MainWnd and send server messages, then read the children of that
 * window by the names of their package items. The window must be open before a plate can be looked
 * up. The last test needs no server or window: it registers its own label with LockWndHelper,
 * whose UpdatePos moves and hides whatever follows a unit.
 */
using System.Numerics;
using Engine;
using Engine.Scenes;
using Engine.Ui;
using Tovrin;

namespace Game.Tests;

/// <summary>What scripts show above units.</summary>
public sealed class OverheadTests
{
    [Fact]
    public void OtherPlayers_HaveNamePlates() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd')");
        // Bob is in the room only while this statement runs. Leaving it disposes him, and his
        // plate must then disappear.
        using (RemotePlayer.Enter(client.Realm, "Bob"))
            Await("Bob");
        Await("");

        // Compares the joined names of all plates, so "Bob" means exactly one plate and an empty
        // text means none. A second plate would give "Bob, " and more, and keep the test waiting.
        static void Await(string names) => Headless.Until(() =>
        {
            Headless.FrameWithServer(0.1);
            return string.Join(", ", ((LuaWindow)GRoot.Instance.GetChild("MainWnd")!).ContentPane!.Children
                .Where(static child => child.PackageItem?.Name == "NamePlate").Select(static child => child.Text)) == names;
        }, names);
    });

    [Fact]
    public void NamesOfNpcs_AreTranslated() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd')");
        client.SendFromServer((ServerMessageID.ServerCreatureAppear, new Server_Creature_Appear
        {
            Creature = new Common_Creature { UserObjId = 7001, Prefab = "hunter", NpcConfigid = 3, Prop = new Server_Prop { ObjId = 7001 } },
        }));
        Assert.Equal("Bram", Name());
        LanguageManager.Instance.CurLanguage = GameLanguage.chinese_s;
        // No new message is sent after the language changes, so the existing plate has to
        // translate itself. The expected text is also looked up after the change.
        Assert.Equal(LoginDriver.Text("Bram"), Name());

        // Single throws unless there is exactly one plate, so a duplicate fails the test too.
        static string? Name() => ((LuaWindow)GRoot.Instance.GetChild("MainWnd")!).ContentPane!.Children
            .Single(static child => child.PackageItem?.Name == "NamePlate").Text;
    });

    [Fact]
    public void BuffsOfOtherPlayers_AreShownAboveTheirNames() => FreshClient.Run(static () =>
    {
        const uint Other = 7001;
        const int Strong = 4;
        using var client = new ClientInRoom();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd')");
        // The player comes first in the same batch, because the buff refers to a unit that must
        // already exist.
        client.SendFromServer(client.Appearing(Other), (ServerMessageID.ServerAddBuff, new Server_Add_Buff
        {
            ObjId = Other, Buff = new StatusBuffItem { Statusguid = 1, Statusid = Strong, Lefetime = 5000 },
        }));
        Assert.Equal(1, CountIcons());
        // Removal names the Statusguid of this one buff, 1, and not its kind, 4.
        client.SendFromServer((ServerMessageID.ServerRemoveBuff, new Server_Remove_Buff { ObjId = Other, Statusguid = 1 }));
        Assert.Equal(0, CountIcons());
    });

    [Fact]
    public void SpeechBubbleOfAnotherPlayer_IsAboveTheName() => FreshClient.Run(static () =>
    {
        const uint Other = 7001;
        using var client = new ClientInRoom();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd')");
        client.SendFromServer(client.Appearing(Other));
        GameEvents.LevelMsg_OnTopMessage.Raise(new Server_Chat_Ntf { ObjId = Other, ChatContent = "Hello" });
        // Positions are computed here, so the plate and the bubble can be compared without waiting
        // for a frame.
        LockWndHelper.Instance.UpdatePos();

        var main = ((LuaWindow)GRoot.Instance.GetChild("MainWnd")!).ContentPane!;
        var plate = main.Children.Single(static child => child.PackageItem?.Name == "NamePlate");
        var bubble = main.Children.Single(static child => child.PackageItem?.Name == "Speech");
        // Y grows downwards, so the lower edge of the bubble must have a Y no greater than the
        // upper edge of the plate. Both are converted to global coordinates because each is local
        // to its own component. Touching is allowed.
        Assert.True(bubble.LocalToGlobal(new Vector2(0, bubble.Height)).Y <= plate.LocalToGlobal(Vector2.Zero).Y);
    });

    [Fact]
    public void EnemysPlate_ShowsItsNameHealthAndBuffs() => FreshClient.Run(static () =>
    {
        const uint Hare = 7001;
        using var client = new ClientInRoom();
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('MainWnd')");
        client.SendFromServer((ServerMessageID.ServerCreatureAppear, new Server_Creature_Appear
        {
            Creature = new Common_Creature { UserObjId = Hare, Prefab = "dockhare", Prop = Health(10) },
        }));
        Await("Dock hare", 10);
        // Changing the language before the next messages lets one wait check the new name and the
        // new health together.
        LanguageManager.Instance.CurLanguage = GameLanguage.german;
        var buff = new StatusBuffItem { Statusguid = 1, Statusid = 4, Lefetime = 5000 };
        client.SendFromServer(
            (ServerMessageID.ServerPropChange, new Server_Prop_Change { Prop = Health(4) }),
            (ServerMessageID.ServerAddBuff, new Server_Add_Buff { ObjId = Hare, Buff = buff }));
        Await("Ampferhase", 4);
        Assert.Equal(1, CountIcons());

        // Sends the maximum along with the current health, so 4 is shown out of 10. The
        // initializer adds to the message's existing list.
        static Server_Prop Health(int health) => new()
        {
            ObjId = Hare,
            PropertyInt =
            {
                new Property_Info_int { Type = ValueType.PropHealthCurrent, Value = health },
                new Property_Info_int { Type = ValueType.PropHealthMax, Value = 10 },
            },
        };

        static void Await(string name, double health) => Headless.Until(() =>
        {
            // The hare is locked again on every attempt, so the plate does not depend on an
            // earlier lock surviving the frames in between.
            GameApp.Instance.InteractionManager.CurrentLockObjectID = Hare;
            var main = ((LuaWindow)GRoot.Instance.GetChild("MainWnd")!).ContentPane!;
            // A missing plate means "not yet" here, so this uses FirstOrDefault; Single would end
            // the wait with an exception.
            return main.Children.FirstOrDefault(static child => child.PackageItem?.Name == "NamePlate") is GComponent plate
                && plate.Text == name && ((GProgressBar)plate.GetChild("health")!).Value == health;
        });
    });

    [Fact]
    public void Label_FollowsItsUnitWithinRange() => FreshClient.Run(static () =>
    {
        const uint Id = 7001;
        UnitStage.Start();
        Camera.Main!.Transform.Position = new Vector3(0, 10, -10);
        var hare = UnitStage.Create(new Common_Creature
        {
            UserObjId = Id, Prefab = "dockhare", Prop = new Server_Prop { ObjId = Id },
        });
        UnitStage.Show(hare);
        var label = new GTextField { Text = "a hare" };
        GRoot.Instance.AddChild(label);
        LockWndHelper.Instance.AddOne(Id, label);

        Assert.True(IsVisibleAt(5));
        // Valid only after IsVisibleAt(5), which has placed the label. GRoot coordinates of the
        // point above the head are expected.
        var nearby = label.XY;
        Assert.Equal(FairyUtils.WorldPos2FuiPos(hare.Skin!.HeadUpPosition), nearby);
        Assert.True(IsVisibleAt(19));
        Assert.NotEqual(nearby, label.XY);
        // Visible at 19 and hidden at 21, so the limit lies between them.
        Assert.False(IsVisibleAt(21));

        // After the unit has disappeared, its script controls the label again.
        UnitStage.Receive(ServerMessageID.ServerCreatureDisappear, new Server_Creature_Disappear { ObjId = Id, Reason = 1 });
        // The label was hidden at distance 21. If the helper still followed the unit, UpdatePos
        // could change this value again.
        label.Visible = true;
        LockWndHelper.Instance.UpdatePos();
        Assert.True(label.Visible);

        // Measures the distance from the player along X, not from the camera. The label is only
        // current after UpdatePos, so that call must precede the result.
        bool IsVisibleAt(float distance)
        {
            hare.Skin!.Position = UnitStage.Units.Self!.Skin!.Position + new Vector3(distance, 0, 0);
            Headless.Frame();
            LockWndHelper.Instance.UpdatePos();
            return label.Visible;
        }
    });

    /// <summary>The number of buffs on the only name plate.</summary>
    static int CountIcons()
    {
        // MainWnd must be open and show exactly one plate, otherwise this throws instead of
        // returning 0.
        var main = ((LuaWindow)GRoot.Instance.GetChild("MainWnd")!).ContentPane!;
        var plate = (GComponent)main.Children.Single(static child => child.PackageItem?.Name == "NamePlate");
        return ((GList)plate.GetChild("buffs")!).NumItems;
    }
}
