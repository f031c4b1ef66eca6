/*
 * Changes properties of a unit and checks the reaction: its animation, relation to the player,
 * color, sounds and events. Most tests call Start, which shows a unit with a known id, and then
 * reach it through Unit and Renderer. Setting a property through Change triggers the reaction by
 * itself, so no frames are needed between a change and its check. The last test uses the player's
 * own unit instead and follows the order of events.
 */
using Engine.Graphics;
using PallixResource;
using Tovrin;

namespace Game.Tests;

/// <summary>Reactions to changed properties.</summary>
public sealed class UnitChangeTests
{
    const uint Id = 9;

    /// <summary>
    /// Looked up on each use, so it needs Start first and reflects the unit that has this id at
    /// that moment.
    /// </summary>
    static UnitBase Unit => UnitStage.Units.GetUnitByObjId(Id)!;

    static JAnimRender Renderer => Unit.Skin!.WexaAnimRender!;

    [Fact]
    public void HeavyLoad_ChangesTheWalkAnimation() => FreshClient.Run(static () =>
    {
        Start();
        Unit.DoRunAction();
        Assert.Equal("run_loop", Renderer.AnimName);
        const int Normal = 0;
        const int HeavilyLoaded = 1;
        // The unit is already running, so the change of load has to replace the current animation
        // at once, without another call to DoRunAction.
        Change(ValueType.PropBodyState, HeavilyLoaded);
        Assert.Equal("heavy_walk", Renderer.AnimName);
        // The unit keeps this animation until it stops.
        Change(ValueType.PropBodyState, Normal);
        Assert.Equal("heavy_walk", Renderer.AnimName);
        Unit.DoIdleAction();
        Assert.Equal("idle_loop", Renderer.AnimName);

        // Ghosts have the same animation for walking and standing.
        Change(ValueType.PropGhostFlag, 1);
        Unit.DoRunAction();
        Assert.Equal("idle", Renderer.AnimName);
    });

    [Fact]
    public void CampInAFight_DeterminesEnemiesAndColors() => FreshClient.Run(static () =>
    {
        Start();
        var self = UnitStage.Units.Self!;
        (int Own, int Camp, int Flags, (bool SameCamp, bool EnemyPlayer, bool EnemySummon) Expected)[] cases =
        [
            (1, 2, (int)UnitCompFlag.Player, (false, true, false)),
            (1, 2, (int)UnitCompFlag.Monster, (false, false, true)),
            (1, 1, (int)UnitCompFlag.Player, (true, false, false)),
            (1, 0, (int)UnitCompFlag.Player, (false, false, false)), // Players without a camp are neutral.
        ];
        // The cases share both units. Each one overwrites the own camp, the other camp and the
        // flags before the check, so nothing is left from the previous case. With camps 1 and 2,
        // the flags alone decide between an enemy player and an enemy summon.
        foreach (var (own, camp, flags, expected) in cases)
        {
            self.Data!.Prop[ValueType.PropFightCamp] = own;
            Change(ValueType.PropFightCamp, camp);
            Change(ValueType.PropCompFlag, flags);
            Assert.Equal(expected, (self.IsSameCamp(Unit), self.IsEnemyPlayer(Unit), self.IsEnemySummon(Unit)));
        }
        // The constant is larger than int.MaxValue, so the cast must be unchecked. Its first and
        // last bytes are both FF, which gives opaque red whether red or alpha comes first. The
        // value 0 below means no tint, and not transparent black.
        Change(ValueType.PropColorCamp, unchecked((int)0xFF0000FF));
        Assert.Equal(new Color(1, 0, 0), Renderer.ModelColor);
        Change(ValueType.PropColorCamp, 0);
        Assert.Equal(Color.White, Renderer.ModelColor);
    });

    [Fact]
    public void StateChanges_PlaySounds() => FreshClient.Run(static () =>
    {
        Start();
        var states = DBManager.Getinstance().GetResprefab_state_audioList();
        foreach (var row in new[]
        {
            new Resprefab_state_audio { PrefabState = "dockhare#shut", Onexit = "common/tent_craft" },
            new Resprefab_state_audio { PrefabState = "dockhare#open", Onenter = "movement/run_grass", Timeline = "10#forest/forestAMB" },
        })
        {
            // The id depends on the current count, so the second row gets another key than the
            // first.
            states.dictTable[-1L - states.dictTable.Count] = row; // Negative ids are unused.
        }
        // Must follow the insertion of rows, so that the states can be found by prefab and state,
        // as in "dockhare#shut".
        states.FormatData();
        // The row for "shut" has a sound for leaving the state but none for entering it, so
        // everything stays silent. The change to "open" then plays the exit sound of one row and
        // the enter sound of the other.
        SetState("shut");
        Assert.Equal((0, 0, 0), Playing());
        SetState("open");
        Assert.Equal((1, 1, 0), Playing());
        // The timeline names frame 10, so frames 0 and 9 play nothing. Frame 10 is reported twice,
        // and the sound must still start once.
        foreach (int frame in new[] { 0, 9, 10, 10 })
            Unit.Skin!.WhenRefreshFrame(frame);
        Assert.Equal((1, 1, 1), Playing());

        static void SetState(string state) =>
            Unit.Data!.Prop.SetPropString(ValueType.PropStatename, state, bSendPropChangeMsg: true);

        static (int, int, int) Playing() =>
            (CountSounds("common/tent_craft"), CountSounds("movement/run_grass"), CountSounds("forest/forestAMB"));

        // With createNew set to false, counting doesn't add an entry itself. Null means that the
        // sound has not been played, and counts as 0.
        static int CountSounds(string sound) => SoundManager.Instance
            .GetEventInstanceLst(Unit.Skin!.PrefabRootObj, sound, createNew: false)?.Count ?? 0;
    });

    [Fact]
    public void PlayersPropertyChange_IsReportedWithItsReason() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var own = UnitStage.Units.Self!.Data!.Prop;
        var received = new List<string>();
        GameApp.Instance.AddEventListener(GameMessage.HeroPropChanged, _ => received.Add("hero"));
        // The listeners read the value and the reason while the event is running, so both must be
        // stored before the event is sent.
        foreach (var type in new[] { ValueType.PropHealthCurrent, ValueType.PropGhostFlag })
        {
            GameApp.Instance.AddOnePropChangeEventWithData(
                type, _ => received.Add($"{type} {own.GetPropUint(type, -1)} {own.CurReason}"), UnitStage.PlayerId);
        }
        var burnt = new Server_Prop_Change { Reason = 2, Prop = new Server_Prop { ObjId = UnitStage.PlayerId } };
        burnt.Prop.PropertyInt.Add(new Property_Info_int { Type = ValueType.PropHealthCurrent, Value = 50 });
        UnitStage.Units.OnPropChange(burnt);

        // The ghost flag is reported even if it stays the same. Numbers from 100 million unset it, so the default -1 is read.
        foreach (uint flag in new uint[] { 1, 1, 100_000_000 })
            UnitStage.Receive(ServerMessageID.ServerGhostFlagChange, new Server_Ghost_Flag_Change { GhostFlag = flag });
        // The health event comes before the general "hero" event and carries reason 2 from the
        // message. The ghost flag has reason 1 and raises no "hero" event, not even when its value
        // changes.
        Assert.Equal(
            ["PropHealthCurrent 50 2", "hero", "PropGhostFlag 1 1", "PropGhostFlag 1 1", "PropGhostFlag -1 1"], received);
    });

    static void Start()
    {
        UnitStage.Start();
        UnitStage.Show(UnitStage.Create(new Common_Creature { UserObjId = Id, Prefab = "dockhare", Prop = new() { ObjId = Id } }));
    }

    /// <summary>
    /// Writes through the indexer, which informs the unit. The unit must exist, so Start has to
    /// come first.
    /// </summary>
    static void Change(ValueType type, int value) => Unit.Data!.Prop[type] = value;
}
