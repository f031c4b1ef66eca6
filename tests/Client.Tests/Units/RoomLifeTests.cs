using System.Numerics;
using Engine.Graphics;
using SquaredUnits;
using Tovrin;
using static Game.Tests.Headless;
using static Game.Tests.PopulatedValley;

namespace Game.Tests;

/// <summary>What happens in the first room even if the player does nothing.</summary>
public sealed class RoomLifeTests
{
    /// <summary>In hundredths of a world unit per second. Fleeing hares are faster.</summary>
    const int HareWalkingSpeed = 210;

    [Fact]
    public void Valley_HasAShyHareAndAFireAtDusk() => FreshClient.Run(static () =>
    {
        // Dusk begins one second later.
        using var valley = new PopulatedValley(room: """{ "days": 479 }""");
        var phases = new List<day_night_type>();
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerDayChangeNtf,
            e => phases.Add(((Server_Day_Change_Ntf)e.Data!).DayOrNight));
        valley.Player.Enter();

        UnitBase? hare = null;
        PassTimeUntil(() => (hare = GameApp.Instance.UnitManager.UnitLst.FirstOrDefault(unit => unit.Data?.Prefab == "dockhare")) != null);
        uint hareId = hare!.Data!.UserObjId;
        PassTimeUntil(() => IsPlaying("idle_loop") || IsPlaying("eat_loop"));

        // The hare may walk away before the server receives the player's position, so the player follows it.
        bool flees = false;
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerPosSync,
            e => flees |= e.Data is Server_Pos_Sync { Speed: > HareWalkingSpeed } sync && sync.ObjId == hareId);
        PassTimeUntil(() =>
        {
            if (valley.DistanceTo(hare.Skin!.Position) > 2)
                valley.WalkTo(hare.Skin.Position + Vector3.UnitX / 2);
            return flees;
        });
        PassTimeUntil(() => IsPlaying("run_loop"));

        // The hare may stop briefly at an obstacle, so it must also be far enough away.
        PassTimeUntil(() => (IsPlaying("idle_loop") || IsPlaying("eat_loop")) && valley.DistanceTo(hare.Skin!.Position) > 3);
        var after = hare.Skin!.Position;
        Assert.InRange(valley.DistanceTo(after), 3, 20);
        var map = GameApp.Instance.LevelManager!.WorldMap!;
        Assert.True(WorldMapManager.GroundWalkable(map.GetGroundUnderFeet(after)));
        PassTimeUntil(() => phases.LastOrDefault() == day_night_type.Dusk);
        Assert.Equal([day_night_type.Day, day_night_type.Dusk], phases);
        PassTimeUntil(() => Lights().Any());
        var fire = Assert.Single(Lights());
        Assert.Equal(new LightSpot(new Color(1, 201 / 255f, 138 / 255f), 8.5f, 1.67f, 0.75f), fire.Light);
        Assert.Equal(day_night_type.Dusk, GameApp.Instance.GameData.CurLevelData.weatherData.DayType);

        // Far away, the client no longer knows the hare and the tree.
        uint tree = Nearest("fir", Com_Actions.Chop);
        valley.WalkTo(new Vector3(150, 0, 0));
        PassTimeUntil(() => GameApp.Instance.UnitManager.GetUnitByObjId(hareId) == null);
        PassTimeUntil(() => SquaredUnitManager.Instance.FindUnitMsg(tree) == null);
        Assert.NotEqual(tree, Nearest("fir", Com_Actions.Chop));

        static IEnumerable<ILightSource> Lights() =>
            GameApp.Instance.UnitManager.LightSources.Where(source => source.LightRange > 8);

        bool IsPlaying(string animation) => hare.Skin?.WexaAnimRender?.AnimName == animation;
    });

    /// <summary>
    /// The report that a friend has stopped arrives late. Until then, the friend must not run through things. The player's own fence only
    /// stops the player.
    /// </summary>
    [Fact]
    public void RunningFriend_StopsAtObstacles() => FreshClient.Run(static () =>
    {
        const float Tree = 14;
        SavedWorld.Write(Folder, ("Willowmere/roles/7002",
            """{ "account": "bob", "card": { "roleId": "7002", "name": "Bob" }, "room": "meadow", "x": 300, "z": 1000 }"""));
        using var valley = new PopulatedValley(
            new Vector2(0, 9), room: """{ "structures": [{ "kind": "fence", "x": 300, "z": 1100, "by": 7001 }] }""");
        valley.Player.Enter();
        using var bob = RemotePlayer.Enter(valley.Realm, valley.Realm.Players.Find(7002)!);
        PassTimeUntil(() => valley.EntityAt("fir", 3, Tree) != 0 && valley.EntityAt("fence", 3, 11) != 0);
        PassTimeUntil(() => GameApp.Instance.UnitManager.GetUnitByUserId(7002)?.Skin is { FirstLoadLock: false });
        var figure = GameApp.Instance.UnitManager.GetUnitByUserId(7002)!.Skin!;
        bob.Send(ClientMessageID.ClientRoleMove, new Client_Role_Move { X = 300, Z = 1000, Direction = 27000 });
        PassTimeUntil(() => figure.Position.Z > 12);
        for (int i = 0; i < 30; i++)
            FrameWithServer(0.05);
        Assert.InRange(figure.Position.Z, 12, Tree);
    });
}
