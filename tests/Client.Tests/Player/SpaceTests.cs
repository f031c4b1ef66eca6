/*
 * Replays a table of situations in which the player presses Space among things at given distances,
 * and compares what was used. The test replaces TargetPathfinding in Lua with a function that only
 * notes the target's id in a global, so choosing a thing starts no walk. PressSpace sets up one
 * row, plays the key frame by frame, turns the noted ids into names and removes the things again.
 * The rows share one stage and one client, so whatever a row changes must be set or undone in
 * PressSpace.
 */
using System.Globalization;
using System.Numerics;
using Engine.Display;
using Engine.Ui;
using Tovrin;
using static Game.Tests.ActionStage;

namespace Game.Tests;

/// <summary>What Space does, in one table. Whoever changes the rules adds the situation that they have in mind.</summary>
public sealed class SpaceTests
{
    const uint First = 90001;
    const uint Friend = 77;

    /// <summary>
    /// What is around the player, with the distances, and what Space uses, in this order. Usually, that is the nearest thing. "-" is nothing.
    /// </summary>
    static readonly (string When, string Around, string Used)[] situations =
    [
        ("", "", "-"),
        ("", "flint 4.8", "flint"),
        ("", "flint 5.3", "-"),
        ("", "hare 1, flint 2", "flint"),
        ("", "flint 1, chest 2", "flint"),
        ("", "chest 0.8, meat 2.3", "chest"),
        ("", "campfire 1, hunter 2", "campfire"),
        ("", "hunter 0.8, bench 2.3", "hunter"),
        ("", "tent 1, stone 4.8", "tent"),
        ("", "chest 1, fallen 2", "fallen"),
        ("", "chest 1, fallen 3", "chest"),
        ("full bag", "meat 1, chest 2", "chest"),
        ("full bag", "tent 1, stone 3", "tent"),
        ("full bag", "log 1, chest 2", "chest"),
        ("full bag", "twigs 1, chest 2", "twigs"),
        ("full bag", "meat 1", "meat"), // and the server explains why the player can't take it
        ("held", "flint 1, flint 2, flint 3", "flint flint flint"),
        ("held", "flint 1, mushroom 2, tent 1.5", "flint mushroom"),
        ("held", "flint 1, hunter 2", "flint"),
        ("held", "meat 1, flint 2, stone 3", "meat flint stone"),
        ("held", "flint 1, meat 2, mushroom 3", "flint meat mushroom"),
        ("held", "chest 1, flint 2", "chest"),
        ("held", "tent 1, flint 4", "tent"),
        ("held", "bench 1", "bench"),
        ("held", "fir 1, log 2, flint 2, fir 4", "fir log fir"),
        ("held, full bag", "rock 1, log 2, rock 4, chest 1", "rock rock log"), // the log only once, so that the server explains it
        ("held", "berrybush-full 1, log 2, fir 3", "berrybush-full log"),
        ("held before", "flint 2", "flint"),
        ("held before", "chest 1, flint 2", "flint"),
        ("held before running", "flint 2", "flint"),
        ("twice", "flint 1, chest 2", "flint"), // pressed once too often
        ("twice", "log 1, flint 2", "log flint"),
        ("twice", "rock 1, flint 2, log 3", "rock log"),
        ("twice", "chest 1, flint 2", "chest chest"),
        ("twice", "fir 1, fallen 3", "fir fallen"),
        ("slow, twice", "flint 1, chest 2", "flint"),
        ("again", "log 1, chest 2, log 3", "log chest"),
        ("again", "fir 1, flint 1.5, log 3", "fir flint"),
        ("taking", "log 1, stone 2", "stone"),
        ("taking, slow press", "log 1, stone 2", "stone"),
        ("taken", "stone 1, flint 2", "flint"), // while the press waits for the server
        ("tapped", "log 1, flint 2", "log flint"),
        ("tapped after a talk", "log 1, hunter 2", "-"), // The player doesn't know yet that it has ended.
        ("after a talk", "log 1, hunter 2", "log"), // The player has read it without a key.
        ("dark", "flint 1", "-"),
        ("torch", "tent 1, stone 3", "tent"),
        ("fight", "hunter 1", "-"),
        ("fight", "hunter 1, meat 2", "meat"),
    ];

    /// <summary>
    /// A name in the table above needs an entry here, or PressSpace throws. The action also decides
    /// whether a used thing disappears: picked, chopped and mined things do, those with Pickup only
    /// if the bag has room.
    /// </summary>
    static readonly Dictionary<string, Com_Actions> offers = new()
    {
        ["flint"] = Com_Actions.Pick, ["mushroom"] = Com_Actions.Pick, ["meat"] = Com_Actions.Pickup, ["stone"] = Com_Actions.Pickup,
        ["log"] = Com_Actions.Pickup, ["twigs"] = Com_Actions.Pickup, ["chest"] = Com_Actions.Rummage,
        ["campfire"] = Com_Actions.Rummage,
        ["hunter"] = Com_Actions.Npcaction, ["bench"] = Com_Actions.Sitdown, ["tent"] = Com_Actions.Sleepin, ["hare"] = Com_Actions.Attack,
        ["fallen"] = Com_Actions.Backtolife, ["fir"] = Com_Actions.Chop, ["rock"] = Com_Actions.Mine, ["berrybush-full"] = Com_Actions.Pick,
    };

    [Fact]
    public void Space_UsesTheNearestThingThatThePlayerCanUse() => FreshClient.Run(static () =>
    {
        using var stage = new ActionStage([.. offers.Values.Distinct()]);
        LuaInstance.luaEnv.Run("""
            uiMgr:OpenWindow('MainWnd')
            replace('InteractionManager', 'TargetPathfinding', function(_, command) used = command.TargetUnit end)
            """);
        GameApp.Instance.UnitManager.DestroyExceptSelf();
        Manager.MyTeammates.AddRange([GameApp.Instance.GameData.Self.SelfUserId, Friend]);
        // Whole rows are compared, so a failure shows the situation together with what was used.
        Assert.Equal(situations, situations.Select(situation => situation with { Used = PressSpace(stage, situation.When, situation.Around) }));
    });

    static string PressSpace(ActionStage stage, string when, string around)
    {
        Advance(1); // Otherwise, the press would continue the one before.
        Self.Skin!.Position = Vector3.UnitY * (Self.Skin.Position.Y + 0.001f); // The player has moved on.
        Self.Data!.FightState = when == "fight";
        Self.Data.Prop[Tovrin.ValueType.PropLightRadius] = when == "torch" ? 500 : 0;
        GameApp.Instance.GameData.CurLevelData.weatherData.DayType = when is "dark" or "torch" ? day_night_type.Night : day_night_type.Day;
        // Both slots of the bag are taken. The table relies on 20 logs leaving no room for
        // another, while 39 twigs still do.
        FillBag(stage, when.Contains("full bag") ? [("log", 20), ("twigs", 39)] : []);
        // This is also true for "held before", so the key stays down until the end in those rows
        // too.
        bool isHeld = when.StartsWith("held", StringComparison.Ordinal);
        var key = new Engine.Ui.InputEvent { Key = Key.Space };
        bool isHeldBefore = when.StartsWith("held before", StringComparison.Ordinal);
        if (isHeldBefore)
            Stage.Instance.Dispatch(UIEvent.KeyDown, key);
        if (when == "held before running")
            Move(Vector3.UnitZ);
        if (when == "tapped after a talk")
        {
            Stage.Instance.Dispatch(UIEvent.KeyDown, key);
            Stage.Instance.Dispatch(UIEvent.KeyUp, key);
        }
        var names = new Dictionary<uint, string>();
        // An empty Around gives no parts at all. Otherwise, it would give one empty part without a
        // distance, and the lookup of the distance would throw.
        foreach (string thing in around.Split(", ", StringSplitOptions.RemoveEmptyEntries))
            Add(thing.Split(' ')[0], float.Parse(thing.Split(' ')[1], CultureInfo.InvariantCulture));
        bool isTaking = when.StartsWith("taking", StringComparison.Ordinal);
        if (isTaking)
            ReportAction(Com_Actions.Pickup, First);
        Advance(0.2f);
        if (when.EndsWith("after a talk", StringComparison.Ordinal))
            GameEvents.FUIMsg_NPC_Talking_State_Change.Raise(new NpcTalkState(First, talking: false));
        if (!isHeldBefore)
            Stage.Instance.Dispatch(UIEvent.KeyDown, key);
        var used = new List<string>();
        // The frame of the second press. -2 stands for none, because with -1 the sum again + 1
        // would be 0 and release the key in the first frame.
        int again = when switch { "twice" => 8, "slow, twice" => 30, "again" => 32, _ => -2 };
        // The key goes up after 1, 8 or 24 frames of 0.03 seconds, so a slow press lasts 0.24
        // seconds, and the slow first one of two lasts 0.72.
        int release = when.EndsWith("slow press", StringComparison.Ordinal) ? 8 : when == "slow, twice" ? 24 : 1;
        bool isTapped = when.StartsWith("tapped", StringComparison.Ordinal);
        // Held and tapped rows run for 60 frames, or 1.8 seconds. Others end shortly after their
        // last step: "again" takes 32 + 4 = 36 frames, "taking" 12 + 4 = 16, and a plain press 0 +
        // 4 = 4.
        for (int i = 0; i < (isHeld || isTapped ? 60 : Math.Max(again, isTaking ? 12 : 0) + 4); i++)
        {
            if (i == again)
                Stage.Instance.Dispatch(UIEvent.KeyDown, key);
            // The player lets go, and the first thing disappears before the next frame, so the
            // press has to fall to another thing.
            if (when == "taken" && i == release)
            {
                Self.SetTimeOutOperationLock(0.01f);
                Stage.Instance.Dispatch(UIEvent.KeyUp, key);
                Remove(First);
            }
            else if ((i == release || i == again + 1) && !isHeld)
                Stage.Instance.Dispatch(UIEvent.KeyUp, key);
            // The key goes down in frames 8, 20, 32, 44 and 56 and up one frame later, which is a
            // tap every 0.36 seconds.
            if (isTapped && i % 12 is 8 or 9)
                Stage.Instance.Dispatch(i % 12 == 8 ? UIEvent.KeyDown : UIEvent.KeyUp, key);
            if (i == 12 && isTaking)
            {
                Remove(First);
                ReportAction(Com_Actions.Invalid, 0);
            }
            Advance(0.03f);
            // Reads the id and clears it in one step, so a use isn't counted in two frames. Nil
            // means that nothing was chosen in this frame.
            if (LuaInstance.luaEnv.Run("local id = used used = nil return id")[0] is not { } id)
                continue;
            used.Add(names[Convert.ToUInt32(id)]);
            // Plays the server's part. What is used up disappears, while a chest or a thing that
            // the full bag can't hold stays and can be used again.
            if (offers[used[^1]] is Com_Actions.Pick or Com_Actions.Chop or Com_Actions.Mine
                || offers[used[^1]] == Com_Actions.Pickup && GameApp.Instance.GameData.Self.BagData.HasRoomFor(used[^1]))
                Remove(Convert.ToUInt32(id));
        }
        // A key left down would reach into the next row, and so would a direction or a thing that
        // stays.
        if (isHeld)
            Stage.Instance.Dispatch(UIEvent.KeyUp, key);
        Move(Vector3.Zero);
        foreach (uint id in names.Keys)
            Remove(id);
        return used.Count == 0 ? "-" : string.Join(' ', used);

        void Add(string name, float distance)
        {
            // The id is taken before the name is added, so the first thing in a row gets First.
            // "taking" and "taken" rely on that.
            uint id = First + (uint)names.Count;
            names[id] = name;
            // The count is already 1 for the first thing, so the things lie at 2, 4 and 6 radians
            // and so on. The directions differ, while the distance from the origin stays as
            // written.
            var (sin, cos) = MathF.SinCos(names.Count * 2);
            string prefab = name switch { "hare" => "dockhare", "fallen" => "halvek", _ => name };
            stage.AddEntity(id, prefab, new Vector3(cos, 0, sin) * distance, offers[name]);
            if (name == "fallen")
                GameApp.Instance.UnitManager.GetUnitByObjId(id)!.Data!.UserId = Friend;
        }

        void ReportAction(Com_Actions action, uint target) => stage.SendFromServer(
            ServerMessageID.ServerActionState, new Server_Action_State { Actiontype = (int)action, Targetid = (int)target });

        void Remove(uint id) =>
            stage.SendFromServer(ServerMessageID.ServerCreatureDisappear, new Server_Creature_Disappear { ObjId = id, Reason = 1 });
    }

    static void FillBag(ActionStage stage, (string Prefab, int Count)[] stacks)
    {
        // This is sent without stacks too, because the empty bag has to replace the full one of an
        // earlier row.
        var bag = new Server_All_Bag_Ntf { OwnerObjid = (int)Self.Data!.UserObjId, Type = bag_type.Inventorybag, Maxsize = 2 };
        for (int i = 0; i < stacks.Length; i++)
        {
            bag.Info.Add(new Common_Item
            {
                ItemObjid = 51 + i, Type = bag_type.Inventorybag, Index = 1 + i, PrefabName = stacks[i].Prefab, Num = stacks[i].Count,
            });
        }
        stage.SendFromServer(ServerMessageID.ServerAllBagNtf, bag);
    }
}
