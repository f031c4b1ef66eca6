/*
 * Checks how light, time of day and the player's sanity control the eyes and shadows in the dark,
 * and how scripts find units by prefab. The first test drives a CreepyEye object directly, while
 * the sanity test changes the player's properties and lets frames run until the units appear. Both
 * recognise the created units by fixed ids, counted up from a first number. The search test places
 * units at known distances and compares which of them each search returns.
 */
using System.Numerics;
using Tovrin;

namespace Game.Tests;

/// <summary>Light, darkness and low sanity.</summary>
public sealed class DarknessTests
{
    /// <summary>
    /// Eyes and shadows get their ids from ranges that start ten apart. The tests look them up by
    /// these numbers, so the constants must match the ids that the client gives out.
    /// </summary>
    const uint FirstShadow = 2_000_000_000;
    const uint FirstEyes = 2_000_000_010;
    const string LowSanityEffect = "1018";

    static UnitManager Units => UnitStage.Units;

    static WeatherData Weather => GameApp.Instance.GameData.CurLevelData.weatherData;

    [Fact]
    public void EyesInTheDark_DisappearInLight() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var eyes = new CreepyEye();
        Weather.DayType = day_night_type.Day;
        eyes.AddEye(Vector3.Zero);
        // By day, the light is at full strength even without a lamp, and a request for an eye adds
        // nothing.
        Assert.Equal((0, 1), (eyes.Count, Units.GetLightAtPosition(Vector3.Zero)));

        Weather.DayType = day_night_type.Night;
        for (int i = 0; i < 4; i++)
            eyes.AddEye(Vector3.Zero);
        var second = Units.GetUnitByObjId(FirstEyes + 1)!;
        Assert.Equal((4, UnitType.FrontMostEffect), (eyes.Count, second.Data!.Type));
        // The eyes were requested around the origin, so the length of the position is the distance
        // to the centre.
        Assert.InRange(second.Skin!.Position.Length(), CreepyEye.EYE_MIN_DISTANCE, CreepyEye.EYE_MAX_DISTANCE);

        // The range is ten world units, so the light has half its intensity at five.
        var lamp = UnitStage.Create(new() { UserObjId = 9, Prefab = "lamp", Prop = new() { ObjId = 9 } });
        lamp.Data!.Prop[ValueType.PropLightRadius] = 1000;
        Headless.Frame(0.03);
        Assert.Equal([0.5f, 0], new[] { 5, 10 }.Select(static far => Units.GetLightAtPosition(new Vector3(far, 0, 0))));
        // The lamp is moved onto the second eye, and its radius shrinks to 0.01 units. The
        // following Update has to remove that eye's unit, and one of the four eyes is left in the
        // count.
        lamp.Skin!.Position = second.Skin.Position;
        lamp.Data.Prop[ValueType.PropLightRadius] = 1;
        eyes.Update();
        Assert.Equal((1, null), (eyes.Count, Units.GetUnitByObjId(FirstEyes + 1)));
        eyes.Destroy();
        Assert.Equal(0, eyes.Count);
    });

    [Fact]
    public void LowSanity_ShowsEyesAndShadows() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        Headless.Frame(0.03);
        var state = Units.Self!.Data!.Prop;
        state[ValueType.PropSanityMax] = 200;
        // The fade is 1 - share / 0.8, not below 0. For 120 of 200, the share is 0.6 and the fade
        // 0.25; for 20 of 200, it is 1 - 0.1 / 0.8 = 0.875. At 165, the share is above 0.8 and all
        // values are 0, but the component still exists.
        foreach (var (sanity, fade, shadows, eyes) in new[] { (120, 0.25f, 0, 2), (80, 0.5f, 1, 4), (165, 0, 0, 0), (20, 0.875f, 2, 6) })
        {
            state[ValueType.PropSanityCurrent] = sanity;
            Headless.Frame(0.03);
            var effects = Units.Self.Component!.GetComponent<LowSanityComponent>()!;
            Assert.Equal((fade, shadows, eyes), (MathF.Round(Weather.WeatherColorDamping, 4), effects.MaxShadowWatcher, effects.MaxEyeCount));
        }
        Assert.Contains(GameApp.Instance.EffectManager.EffectLst, static effect => effect.currentResPath.Contains(LowSanityEffect));

        // At night, the main window's script creates eyes and shadows around the player.
        Weather.DayType = day_night_type.Night;
        // The condition itself advances time, because nothing would appear while the loop merely
        // waits.
        Headless.Until(static () =>
        {
            Headless.Frame(0.2);
            return Units.GetUnitByObjId(FirstEyes) != null && Units.GetUnitByObjId(FirstShadow) != null;
        });

        // The eyes follow the player.
        Units.Self.Skin!.Position = new Vector3(60, 0, 0);
        Headless.Until(static () =>
        {
            Headless.Frame(0.2);
            // The unit with this id may be missing in some frames while eyes are replaced. The
            // pattern then fails, and the loop goes on.
            return Units.GetUnitByObjId(FirstEyes)?.Skin is { } eyes
                && Vector3.Distance(eyes.Position, Units.Self!.Skin!.Position) <= CreepyEye.EYE_MAX_DISTANCE;
        });
        // At 90 percent, the component is removed as soon as the property is set, without a frame
        // in between. At 165 it was still there, so the limit for ending lies above the one for
        // the fade.
        state[ValueType.PropSanityCurrent] = 180;
        Assert.Null(Units.Self.Component!.GetComponent<LowSanityComponent>());
        Assert.Equal(0, Weather.WeatherColorDamping);
        // The screen effect may outlast the component for a while, so 2.4 seconds pass before the
        // list is checked.
        for (int i = 0; i < 8; i++)
            Headless.Frame(0.3);
        Assert.DoesNotContain(GameApp.Instance.EffectManager.EffectLst, static effect => effect.currentResPath.Contains(LowSanityEffect));
    });

    /// <summary>Scripts search units by prefab.</summary>
    [Fact]
    public void NearestUnit_IsFoundByPrefab() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        Make(8, x: 6);
        Make(9, x: 3, Com_Actions.Chop);
        Make(10, x: 1).Data!.OwnerID = 99; // A carried unit, which only the first search includes.
        Headless.Frame(0.03);
        var filter = UnitFilter.Instance;
        Assert.Equal(10u, filter.FindNearestPrefab("dockhare")!.Data!.UserObjId);
        // Spaces around the name are ignored. The carried unit 10 is nearer but left out, so unit
        // 9 at a distance of 3 is found.
        Assert.Equal(9u, Units.NearPrefabSearcher.SearchNearest(" dockhare ")!.Data!.UserObjId);
        // Unit 9 is the one with an action. A missing name gives 0 and no exception.
        Assert.Equal([9u, 0u], new[] { "dockhare ", null }.Select(filter.FindNearestActionUnitByPrefab));
        Assert.Equal(new Vector3(3, 0, 0), filter.SFindNearestActionPrefab("dockhare", (int)Com_Actions.Chop)!.Position);
        Assert.Null(filter.SFindNearestPrefab("mossback"));
        Assert.Null(Units.NearPrefabSearcher.SearchCanMainActionNearest("dockhare"));
        // Unit 9 is exactly 1 away from the centre, so the border belongs to the circle. Unit 8 is
        // 2 away and unit 10 is 3 away.
        Assert.Equal([9u], Units.GetObjIdListCircleRange(new Vector3(4, 0, 0), 1));

        static UnitBase Make(uint id, float x, params Com_Actions[] actions)
        {
            // The array is added to the list as a whole, so a call without actions leaves the list
            // empty.
            var unit = UnitStage.Create(new() { UserObjId = id, Prefab = "dockhare", Actions = { actions }, Prop = new() { ObjId = id } });
            unit.Skin!.Position = new Vector3(x, 0, 0);
            return unit;
        }
    });
}
