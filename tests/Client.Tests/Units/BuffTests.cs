/*
 * Checks what the client makes of buff messages from the server: which buffs are listed, how
 * speed-ups of buildings are merged, and how long a buff's effect stays on the player. Each test
 * runs inside FreshClient.Run, starts the stage, fills its own table rows and then sends messages
 * through UnitStage.Receive. The rows come first because the messages refer to them by Statusid or
 * BuildingId. The results are read from BuffData or from EffectManager.
 */
using PallixResource;
using Tovrin;

namespace Game.Tests;

public sealed class BuffTests
{
    [Fact]
    public void Buff_IsListedUntilItEnds() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var rows = DBManager.Getinstance().GetResbuff_statusList().dictTable;
        // Row 1 has an entry in BuffPositionLst and row 2 has none, so the host's list below holds
        // one buff while the player's list holds two.
        rows[1L] = new Resbuff_status { ID = 1, EffectPriority = 5, Duration = 3000, BuffPositionLst = { 1 } };
        rows[2L] = new Resbuff_status { ID = 2, EffectPriority = 1 };
        var buffs = GameApp.Instance.GameData.BuffData;

        Add(guid: 10, kind: 1);
        Add(guid: 11, kind: 2);
        // The expected order is the reverse of arrival: buff 11 has priority 1 and buff 10 has
        // priority 5.
        Assert.Equal([11, 10], buffs.GetPlayerBuffs().Select(static buff => buff.buffguid));
        var shown = Assert.Single(buffs.GetHostUIBuffList()!);

        // The message says that 1500 of 3000 ms are left, and that the stack is 250 hundredths, which is rounded down.
        Assert.Equal((10, 0.5f, 2f), (shown.buffguid, shown.FillAmount, shown.buffStack));

        var longer = new Server_Update_Buff { Buff = new StatusBuffItem { Statusguid = 10, Statusid = 1, Lefetime = 3000 } };
        UnitStage.Receive(ServerMessageID.ServerUpdateBuff, longer);
        // The variable still holds the entry fetched before the update, so the message has to
        // change that object in place. Now 3000 of 3000 ms are left, which gives 1.
        Assert.Equal(1, shown.FillAmount, 3);

        Remove(guid: 10);
        Assert.Empty(buffs.GetHostUIBuffList()!);
        Assert.Single(buffs.GetPlayerBuffs());
    });

    [Fact]
    public void SpeedBuffs_OfTheSameBuildingTypeAreCombined() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var rows = DBManager.Getinstance().GetReshomeresourceList().dictTable;
        rows[1L] = new Reshomeresource { ID = 1, Prefab = "mill_small" };
        rows[2L] = new Reshomeresource { ID = 2, Prefab = "mill_large" };
        SpeedUp(building: 1, seconds: 60, used: 1);
        SpeedUp(building: 2, seconds: 90, used: 9);

        // The latest message counts. It reports 9 of 3 uses, so none are left.
        var buff = Assert.Single(GameApp.Instance.GameData.BuffData.GetHomeBuffs());
        // The counts are unsigned, so a plain 3 - 9 would wrap around to 4294967290. The expected
        // 0 requires a lower limit.
        Assert.Equal((90f, 0u), (buff.CurrentTime, buff.Times));

        static void SpeedUp(uint building, uint seconds, uint used) => UnitStage.Receive(
            ServerMessageID.ServerBuildingSpeedbuff,
            new Server_Building_Speedbuff { BuildingId = building, Duration = seconds, Usetimes = used, Alltimes = 3 });
    });

    /// <summary>Two buffs with the same effect share it until the second one ends.</summary>
    [Fact]
    public void BuffEffect_LastsAsLongAsTheBuff() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var rows = DBManager.Getinstance().GetResbuff_statusList().dictTable;
        rows[1L] = new Resbuff_status { ID = 1, EffectID = 21 };
        rows[2L] = new Resbuff_status { ID = 2, EffectID = 22 };
        Add(guid: 10, kind: 1);
        Add(guid: 11, kind: 1);
        Remove(guid: 10);
        // Buff 11 is of the same kind and still needs effect 21, so removing buff 10 must not end
        // it.
        Assert.Equal((true, false), VisibleEffects());
        // An update can change the kind of a buff while its guid stays the same. Effect 21 of the
        // old row then has to give way to effect 22 of the new one.
        UnitStage.Receive(ServerMessageID.ServerUpdateBuff,
            new Server_Update_Buff { Buff = new StatusBuffItem { Statusguid = 11, Statusid = 2 } });
        Assert.Equal((false, true), VisibleEffects());
        Remove(guid: 11);
        Assert.Equal((false, false), VisibleEffects());

        static (bool, bool) VisibleEffects() => (IsVisible(21), IsVisible(22));

        static bool IsVisible(int effect) => GameApp.Instance.EffectManager.GetEffectById(UnitStage.PlayerId, effect) != null;
    });

    static void Remove(int guid) => UnitStage.Receive(
        ServerMessageID.ServerRemoveBuff, new Server_Remove_Buff { ObjId = UnitStage.PlayerId, Statusguid = guid });

    static void Add(int guid, int kind)
    {
        var buff = new StatusBuffItem { Statusguid = guid, Statusid = kind, Lefetime = 1500, Stack = 250 };
        UnitStage.Receive(ServerMessageID.ServerAddBuff, new Server_Add_Buff { ObjId = UnitStage.PlayerId, Buff = buff });
    }
}
