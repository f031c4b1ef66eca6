/*
 * Checks rules that depend on what a unit is: its config rows, visibility, light, interactions, a
 * sign in its hand and a portal's shadow. Tests prepare tables or units, change properties or send
 * server messages, and then compare the state that follows. Several keep a reference to a unit or
 * object after it was destroyed or put away, to show that it has no further effect. Local
 * functions repeat a step with other values, so the order of their calls is part of the test.
 */
using Engine.Scenes;
using Engine.Ui;
using PallixResource;
using Tovrin;

namespace Game.Tests;

public sealed class UnitKindTests
{
    [Fact]
    public void UnitData_FindsItsRowsAndTheSkillOfTheWeapon() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var tables = DBManager.Getinstance();
        tables.GetResprefab2templateList().dictTable[2001L] = new Resprefab2template { Name = "beast", Id = 2001 };
        tables.GetResweaponList().dictTable[1L] = new Resweapon { Name = "magic wand", SkillID = 7 };
        // The rows must be in place before the tables are formatted, because the prefab and the
        // weapon are then found by name: "beast" leads to id 2001, and "magic wand" to skill 7.
        tables.GetResprefab2templateList().FormatData();
        tables.GetResweaponList().FormatData();
        var kind = new Resattribute { Id = 2001 };
        var skill = new Resskill { ID = 7 };
        tables.GetResattributeList().dictTable[2001L] = kind;
        tables.GetResskillList().dictTable[7L] = skill;

        var data = new UnitData();
        // The item is in the equipment bag and has an equipment slot, so it counts as the weapon.
        // The unit finds its skill through the item's prefab name, the weapon row and the skill
        // row.
        data.BagContainer.SetInventoryData(new Server_All_Bag_Ntf
        {
            OwnerObjid = 8, Type = bag_type.Equipbag, Maxsize = 4,
            Info = { new Common_Item { ItemObjid = 1, Type = bag_type.Equipbag, Index = 1, EquipSlot = 1, PrefabName = "magic wand" } },
        });
        // There is no prefab yet and so no id to look up. This early miss must not prevent the row
        // from being found once the prefab is set.
        Assert.Null(data.Resattribute);
        data.SetCommonCreature(new Common_Creature { Prefab = "beast" }, bSendPropChangeMsg: false);
        Assert.Equal((2001u, kind, skill), (data.TemplateId, data.Resattribute, data.WeaponSkill));

        // If a prefab has no id, the unit keeps the id of its previous prefab. A missing row isn't looked up again.
        Assert.Null(data.Resstructure_template);
        // The row is added after the lookup above has failed. Since the id stays 2001, the
        // remembered miss still applies and the property remains null.
        tables.GetResstructure_templateList().dictTable[2001L] = new Resstructure_template { ID = 2001 };
        data.SetCommonCreature(new Common_Creature { Prefab = "dockhare" }, bSendPropChangeMsg: false);
        Assert.Equal((2001u, null), (data.TemplateId, data.Resstructure_template));
    });

    [Fact]
    public void InvisiblePlayer_IsOnlyVisibleToThemselves() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var other = UnitStage.Create(new Common_Creature { UserObjId = 9, Prefab = "dockhare", Prop = new() { ObjId = 9 } });
        Assert.Equal((true, true), AreSelfAndOtherShown(invisible: 0, hidden: 0));
        Assert.Equal((true, false), AreSelfAndOtherShown(invisible: 1, hidden: 0));
        Assert.Equal((false, false), AreSelfAndOtherShown(invisible: 1, hidden: 1));
        Assert.Equal((true, false), AreSelfAndOtherShown(invisible: 1, hidden: 0));
        Assert.Equal((true, true), AreSelfAndOtherShown(invisible: 0, hidden: 0));

        (bool, bool) AreSelfAndOtherShown(int invisible, int hidden)
        {
            // Both properties are written to both units on each call, so a call doesn't depend on
            // the values of the one before. The calls go back to earlier values to prove that a
            // hidden unit can be shown again.
            foreach (var unit in new[] { UnitStage.Units.Self!, other })
            {
                unit.Data!.Prop[ValueType.PropInvisableCamp] = invisible;
                unit.Data.Prop[ValueType.PropHide] = hidden;
            }
            return (UnitStage.Units.Self!.Skin!.Show, other.Skin!.Show);
        }
    });

    [Fact]
    public void LightAtNight_OnlyComesFromLamps() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var lamp = UnitStage.Create(new Common_Creature { UserObjId = 9, Prefab = "dockhare", Prop = new() { ObjId = 9 } });
        // The radius is in hundredths, so the lamp reaches 3 units.
        lamp.Data!.Prop[ValueType.PropLightRadius] = 300;
        var self = UnitStage.Units.Self!;
        self.Skin!.Position = new(3, 0, 0);
        // By day, everything is lit, even with an empty list of lamps.
        Assert.True(UnitConditionHelper.IsInLightRange(self, []));
        GameApp.Instance.GameData.CurLevelData.weatherData.DayType = day_night_type.Night;
        // At exactly 3 units the player is still in the light, so the limit is inclusive; 3.1 is
        // outside. LightItemLst must have picked up the lamp when its radius was set.
        Assert.True(UnitConditionHelper.IsInLightRange(self, UnitStage.Units.LightItemLst));
        self.Skin.Position = new(3.1f, 0, 0);
        Assert.False(UnitConditionHelper.IsInLightRange(self, [lamp]));
        self.Skin.Position = default;
        // The player is back within the radius, but a destroyed lamp must not give light, even if
        // a caller still has it in a list.
        UnitStage.Units.DestroyImmediately(lamp);
        Assert.False(UnitConditionHelper.IsInLightRange(self, [lamp]));
    });

    [Fact]
    public void LocalUnit_ReportsInteractionsUntilDestroyed() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var received = new List<string>();
        string[] events = [GameMessage.LevelMsg_OnOpenContainer, GameMessage.LevelMsg_OnCloseContainer];
        foreach (string name in events)
            GameApp.Instance.AddEventListener(name, e => received.Add($"{e.Type} {e.Data}"));
        GameApp.Instance.AddEventListener(GameMessage.MainWnd_onSetLockInfo,
            e => received.Add($"{((ClientLua_LockUnitMsg)e.Data!).lockType} {((ClientLua_LockUnitMsg)e.Data!).propNum}"));
        var data = ObjectPool<UnitData>.New();
        // The data and its properties need the same id: messages find the unit by it, and property
        // events are sent under it.
        uint id = data.UserObjId = data.Prop.ObjId = UnitStage.Units.CreateLocalUnitID();
        var unit = UnitStage.Units.CreateUnit<Interaction>(data, animation: "", loop: false, percent: 0, speed: 0);

        Act(game_action_type.GameActionOpen, UnitStage.PlayerId);
        Act(game_action_type.GameActionClose, UnitStage.PlayerId);
        // Neither picking nor an action by another unit (5) may be reported, so these two calls
        // must add nothing to the list.
        Act(game_action_type.GameActionPick, UnitStage.PlayerId);
        Act(game_action_type.GameActionOpen, by: 5);
        data.Prop[ValueType.PropNum] = 3;
        // The last event reports that a selected unit without health (2) now has a count of 3.
        Assert.Equal([$"{events[0]} {id}", $"{events[1]} {id}", "2 3"], received);

        UnitStage.Units.DestroyImmediately(unit);
        // The event is sent by hand under the old id. The count stays at 3, which shows that the
        // destroyed unit no longer listens.
        GameApp.Instance.DispatchOnePropChangeEvent(id, ValueType.PropNum, data: null);
        Assert.Equal((3, null), (received.Count, UnitStage.Units.GetUnitByObjId(id)));

        void Act(game_action_type action, uint by) => UnitStage.Receive(ServerMessageID.ServerActionStart,
            new Server_Action_Start { ActionType = action, ActionObjId = by, ActionTargetId = id });
    });

    [Fact]
    public void PlayerWithASign_ShowsTheChosenImage() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        // The images come from this package, so it must be loaded before the first sign is held.
        GameApp.Instance.FairyManager.AddPackage("Resources", "Resources");
        var unit = UnitStage.Create(new Common_Creature { UserObjId = 9, Prefab = "halvek", Prop = new() { ObjId = 9 } });
        Hold("axe");
        var sign = unit.Skin!.DrawObj!;
        var shown = sign.Get<SpriteRenderer>()!.Sprite!;
        // The sign hangs two levels below the prefab's root, so it moves with the unit.
        Assert.Same(unit.Skin.PrefabRootObj, sign.Transform.Parent!.Parent!.Object);
        // An unknown name leaves the previous image in place. A known one changes the sprite on
        // the same object, and the areas differ because each picture has its own part of a
        // texture.
        Hold("nothing of that name");
        Assert.Same(shown, sign.Get<SpriteRenderer>()!.Sprite);
        Hold("fish");
        Assert.Same(sign, unit.Skin.DrawObj);
        Assert.NotEqual(shown.Area, sign.Get<SpriteRenderer>()!.Sprite!.Area);

        // Whenever a component is disposed, the UI releases unused textures. The sign still uses this one.
        new GComponent().Dispose();
        Assert.True(sign.Get<SpriteRenderer>()!.Sprite!.Texture.Alive);
        // An empty name puts the sign away: the skin forgets the object, which becomes inactive.
        Hold("");
        Assert.Equal((null, false), (unit.Skin.DrawObj, sign.ActiveInScene));
        Hold("axe");
        // Now the unit is destroyed while it holds a sign. The object must be detached and
        // inactive but still alive, as pooled objects are used again.
        UnitStage.Units.DestroyImmediately(unit);
        Assert.Equal((true, false), (sign.Alive, sign.ActiveInScene));

        void Hold(string picture) =>
            unit.Data!.Prop.SetPropString(ValueType.PropDrawimage, picture, bSendPropChangeMsg: true);
    });

    [Fact]
    public void Portal_CreatesItsShadow() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        UnitStage.Create(new Common_Creature { UserObjId = 9, Prefab = "portal_person" });

        // The shadow takes the first two local ids, as a unit and as a user.
        var shadow = UnitStage.Units.GetUnitByObjId(UnitManager.LocalStartUnitID + 1)!.Data!;
        // The three units are the player, the portal and its shadow.
        Assert.Equal(3, UnitStage.Units.UnitLst.Count);
        Assert.Equal(("shadow_portal", UnitManager.LocalStartUnitID + 2, 9u), (shadow.Prefab, shadow.UserId, shadow.OwnerID));

        // If the server sends the portal again, it keeps its shadow.
        Headless.Frame(0.03);
        // Frames pass before and after the repeated message, so a second shadow or a late removal
        // of the first would change the count.
        UnitStage.Create(new Common_Creature { UserObjId = 9, Prefab = "portal_person" });
        Headless.Frame(0.03);
        Assert.Equal((3, 9u), (UnitStage.Units.UnitLst.Count, shadow.OwnerID));
    });
}
