using System.Numerics;
using Engine;
using Game;
using Tovrin;

namespace Play.Scenes;

/// <summary>A fight at close range: hits, a thrown stone, lightning, and the effects of buffs.</summary>
public sealed class Skirmish : LevelScene
{
    const double SecondsOfRound = 2;
    const int LightningMilliseconds = 600;

    /// <summary>The ids of effects that the servers also use.</summary>
    internal const int Stone = 1;
    internal const int Hit = 11;
    const int Lightning = 3;
    const int Arrow = 4;
    const int StoneChips = 13;

    static readonly (string Figure, Vector3 Place, int Direction)[] fighters =
    [
        ("player", new(-0.8f, 0, 0), 0), ("bramblehog", new(0.9f, 0, 0), 4), ("player", new(-4, 0, 2.6f), 0),
        ("ivywing", new(3.4f, 0, 2.6f), 4), ("capcroak", new(-4, 0, -2.4f), 0), ("player", new(2.6f, 0, -2.8f), 4),
    ];

    static readonly int[] buffEffects = [21, 22, 23, 24];

    readonly Queue<(double Time, Action Run)> planned = new();
    double roundEnd;

    protected override string Map => "valley";

    static UnitManager Units => GameApp.Instance.UnitManager;

    static EffectManager Effects => GameApp.Instance.EffectManager;

    protected override void Furnish(WorldMapManager map)
    {
        GameApp.Instance.GameData.Self.SelfUserId = 1;
        var toCamera = Quaternion.CreateFromAxisAngle(Vector3.UnitY, float.DegreesToRadians(45));
        for (int i = 0; i < fighters.Length; i++)
        {
            var (figure, position, direction) = fighters[i];
            Crowd.AddUnit(i + 1, figure, Vector3.Transform(position, toCamera), direction, "idle_loop");
        }

        // The last four fighters have buffs.
        for (int i = 0; i < buffEffects.Length; i++)
            Effects.CreateEffectById(Units.GetUnitByObjId((uint)i + 3)!, buffEffects[i], Vector3.Zero);
    }

    protected override void Draw()
    {
        while (planned.TryPeek(out var next) && next.Time <= Clock.GameTime)
            planned.Dequeue().Run();
        if (planned.Count > 0 || Clock.GameTime < roundEnd)
            return;
        roundEnd = Clock.GameTime + SecondsOfRound;

        // The fighters have the ids 1 to 6, in the order of the list.
        Plan(0, () => Strike(1, 2, Stone, flight: 0, Hit));
        Plan(0.2, () => Strike(3, 4, Arrow, flight: 60, Hit));
        Plan(0.5, () => Strike(5, 6, Stone, flight: 50, StoneChips));
        Plan(0.8, () => Strike(2, 1, Stone, flight: 0, Hit));
        Plan(1, () => Effects.CreateLineEffect(
            new Server_Show_LineEffect_Rsp { Effectname = Lightning, Points = { 6, 5, 3 }, Lifetime = LightningMilliseconds }));
    }

    void Plan(double seconds, Action run) => planned.Enqueue((roundEnd - SecondsOfRound + seconds, run));

    /// <param name="thrown">The effect that flies to the target.</param>
    /// <param name="flight">The duration of the flight, in hundredths of a second.</param>
    /// <param name="burst">The effect when it hits the target.</param>
    internal static void Strike(uint striker, uint struck, int thrown, int flight, int burst)
    {
        PlayOnce(striker, "attack");
        Effects.CreateBullet(new Server_Show_2DProjectile_Rsp
            { Ownerid = striker, Targetid = struck, Effectname = thrown, Lefttime = flight, Boomeffect = burst });
        PlayOnce(struck, "hurt");
    }

    /// <summary>Plays an animation once, then the idle one again.</summary>
    static void PlayOnce(uint unit, string animation)
    {
        Units.OnServerAnimStatePlay(new Server_AnimState_Play { ObjId = unit, Animname = animation });
        Units.OnServerAnimStatePlay(new Server_AnimState_Play { ObjId = unit, Animname = "idle_loop", Isloop = true, Ispush = true });
    }
}
