using System.Diagnostics;
using System.Numerics;
using System.Runtime.CompilerServices;
using Engine;
using Engine.Graphics;
using Play;
using Servers;
using SquaredUnits;
using Tovrin;

namespace Game.Tests;

/// <summary>What somebody sees in the first room that nobody has asked for.</summary>
public sealed class RoomLifeTests
{
    /// <summary>Hundredths of a step a second; whoever flees is faster.</summary>
    const int WalkOfAHare = 210;

    [Fact]
    public void AHareFleesRestsAndIsLeftBehindWhileTheSunSets() => FreshClient.Run(static () =>
    {
        string world = Path.Combine(Folders.Persistent, "world");
        string hours = Directory.CreateDirectory(Path.Combine(world, "Willowmere", "hours")).FullName;
        File.WriteAllText(Path.Combine(hours, "meadow.json"), """{ "seconds": 479 }""");
        new AccountBook(Path.Combine(world, "accounts")).SignUp("ann", "secret");
        using var servers = new LocalWorld(world, new ClientsTime(), PackedMaps.Read);
        LoginServices.Public = servers.Login.Url;
        var player = new Player();
        var phases = new List<day_night_type>();
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerDayChangeNtf,
            e => phases.Add(((Server_Day_Change_Ntf)e.Data!).DayOrNight));
        player.Enter();
        var role = servers.Realms[0].Players.RolesOf("ann")[0];

        UnitBase? hare = null;
        Watch(() => (hare = GameApp.Instance.UnitManager.UnitLst.FirstOrDefault(unit => unit.Data?.Prefab == "dockhare")) != null);
        uint number = hare!.Data!.UserObjId;
        Watch(() => Does("idle_loop") || Does("eat_loop"));

        // It may have gone for a walk by the time the server hears where the player is, who then goes after it.
        bool flees = false;
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerPosSync,
            e => flees |= e.Data is Server_Pos_Sync { Speed: > WalkOfAHare } sync && sync.ObjId == number);
        var playerPlace = Vector3.Zero;
        Watch(() =>
        {
            if (Vector3.Distance(playerPlace, hare.Skin!.Position) > 2)
                Go(hare.Skin.Position + Vector3.UnitX / 2);
            return flees;
        });
        Watch(() => Does("run_loop"));
        Watch(() => Does("idle_loop") || Does("eat_loop"));
        var after = hare.Skin!.Position;
        Assert.InRange(Vector3.Distance(playerPlace, after), 3, 20);
        var map = GameApp.Instance.LevelManager!.WorldMap!;
        Assert.True(WorldMapManager.GroundWalkable(map.GetGroundUnderFeet(after)));
        Watch(() => phases.LastOrDefault() == day_night_type.Dusk);
        Assert.Equal([day_night_type.Day, day_night_type.Dusk], phases);
        Watch(() => Lights().Any());
        var fire = Assert.Single(Lights());
        Assert.Equal(new LightSpot(new Color(1, 201 / 255f, 138 / 255f), 8.5f, 1.67f, 0.75f), fire.Light);
        Assert.Equal(day_night_type.Dusk, GameApp.Instance.GameData.CurLevelData.weatherData.DayType);

        uint tree = NearestTree();
        Go(new Vector3(150, 0, 0));
        Watch(() => GameApp.Instance.UnitManager.GetUnitByObjId(number) == null);
        Watch(() => SquaredUnitManager.Instance.FindUnitMsg(tree) == null);
        Assert.NotEqual(tree, NearestTree());

        static uint NearestTree() => SquaredUnitManager.Instance.FindNearestActionPrefab("fir", Com_Actions.Chop)!.ID;

        static IEnumerable<ILightSource> Lights() =>
            GameApp.Instance.UnitManager.LightSources.Where(source => source.LightRange > 8);

        bool Does(string animation) => hare.Skin?.WexaAnimRender?.AnimName == animation;

        // Tells the server of the way to a place, as far as the player gets in the time of a frame.
        void Go(Vector3 place)
        {
            const float Seconds = 0.3f;
            const float Longest = 6 * Seconds;
            while (playerPlace != place)
            {
                Headless.FrameWithServer(Seconds);
                var way = place - playerPlace;
                playerPlace = way.Length() < Longest ? place : playerPlace + Vector3.Normalize(way) * Longest;
                var step = new Client_Role_Move { X = (int)(playerPlace.X * 100), Z = (int)(playerPlace.Z * 100), IsIdle = true };
                GameApp.Instance.ConnectManager.SendNetMessage(step);

                // Steps that the server hears late and all at once are too fast for it.
                Headless.Until(() => (role.X, role.Z) == (step.X, step.Z));
            }
        }
    });

    /// <summary>Time passes by itself.</summary>
    static void Watch(Func<bool> condition, [CallerArgumentExpression(nameof(condition))] string what = "")
    {
        long last = Stopwatch.GetTimestamp();
        Headless.Until(() =>
        {
            long now = Stopwatch.GetTimestamp();
            Headless.Time.Advance(Stopwatch.GetElapsedTime(last, now).TotalSeconds);
            last = now;
            return condition();
        }, what);
    }
}
