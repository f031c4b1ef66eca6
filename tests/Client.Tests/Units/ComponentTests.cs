/*
 * Exercises the components of units: lamp, bubble, range ring, dropped item, contact shadow and a
 * pooled effect, and also the container's rules on order and reuse. A test starts the stage,
 * creates a unit, sets properties or moves the unit, and mostly lets time pass with Headless.Frame
 * before it reads the result. Lengths in the properties are hundredths of a world unit, so a light
 * radius of 440 becomes a range of 4.4. The nested probe type logs its callbacks to a static list,
 * from which the order test reads the sequence.
 */
using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;
using Tovrin;

namespace Game.Tests;

public sealed class ComponentTests
{
    /// <summary>
    /// The list is outside the generic Probe type because a static field in there would exist once
    /// for each type argument, and the order of calls between different probes would be lost.
    /// </summary>
    static readonly List<string> calls = [];

    [Fact]
    public void Lamp_IsLitFromDuskOn() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var properties = new Server_Prop { ObjId = 9 };
        properties.PropertyInt.Add(new Property_Info_int { Type = ValueType.PropLightRadius, Value = 440 });
        var lamp = UnitStage.Create(new Common_Creature
            { UserObjId = 9, Prefab = "lamp", Build = "things", Bank = "things", Animname = "lamp-lit", Prop = properties });
        NightLamp.AddTo(lamp);
        UnitStage.Show(lamp);
        // The lamp is created with its lit animation, but the first case is daytime and expects it
        // to be off. So even the first case needs a change, and the last one proves that the lamp
        // goes out again.
        foreach (var (timeOfDay, animation, range) in new[]
            { (day_night_type.Day, "lamp", 0), (day_night_type.Dusk, "lamp-lit", 4.4f), (day_night_type.Day, "lamp", 0) })
        {
            GameApp.Instance.GameData.CurLevelData.weatherData.DayType = timeOfDay;
            Headless.Frame(0.03);
            Assert.Equal((animation, range), (lamp.Skin!.WexaAnimRender!.AnimName, lamp.Data!.Prop.LightRange));
        }
    });

    /// <summary>Each second, the bubble loses a hundredth of its rate, and the result is rounded down.</summary>
    [Fact]
    public void Bubble_ShrinksUntilItIsGone() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var unit = UnitStage.Create(new Common_Creature { UserObjId = 9, Prefab = "dockhare", Prop = new() { ObjId = 9 } });
        var state = unit.Data!.Prop;
        // A rate of 150 takes 1.5 per second. The rounded value is the start of the next step: 5 -
        // 1.5 = 3.5 becomes 3, then 1.5 becomes 1, and then -0.5 ends at 0. Without rounding in
        // between, the third value would be 2.
        state[ValueType.PropBubbleRate] = 150;
        state[ValueType.PropBubbleCurrent] = 5;
        var values = new List<int>();
        for (int i = 0; i < 5; i++)
        {
            values.Add(state[ValueType.PropBubbleCurrent]);
            // The two frames add up to 1.01 seconds, so each round passes the one-second mark
            // once, and it does so in the second frame.
            Headless.Frame(0.6);
            Headless.Frame(0.41);
        }
        Assert.Equal([5, 3, 1, 0, 0], values);
    });

    [Fact]
    public void RangeRing_IsVisibleToPlayersOutside() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var unit = UnitStage.Create(new Common_Creature { UserObjId = 9, Prefab = "dockhare", Prop = new() { ObjId = 9 } });

        // The ring has 144 segments. In its template, it is 10 units wide.
        var ring = unit.Component!.AddComponent<RingEffectCompoment>();
        // The size acts as a radius: 10 gives a ring 20 units wide, which is twice the template's
        // width and explains both the scale of 2 and the band's scale of 20.
        ring.SetSize(10);
        ring.Enable = true;
        var effect = ring.ringEffect!;
        Assert.Equal(new Vector3(2), effect.EffectGameObjectRoot!.Transform.LocalScale);
        unit.Skin!.Position = new Vector3(20, 0, 0);
        Headless.Frame(0.03);
        Headless.Frame(0.03);
        var band = effect.EffectGameObjectRoot.GetInChildren<CircleEffectRenderer>()!;
        Assert.Equal((20, 144 * 4), (band.Scale, band.GetMesh().VertexCount));
        // A distance equal to the radius still counts as inside, so the ring is hidden at 10 and
        // visible at 11.
        foreach (var (distance, shown) in new[] { (10, false), (11, true), (9, false) })
        {
            unit.Skin.Position = new Vector3(distance, 0, 0);
            Headless.Frame(0.03);
            Headless.Frame(0.03);
            Assert.Equal(shown, effect.Show);
        }
        unit.Component.RemoveComponent<RingEffectCompoment>();
        Assert.True(effect.poolDestroyed);
    });

    [Fact]
    public void Components_RunInOrderAndReuseFreeSlots() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var components = UnitStage.Units.Self!.Component!;
        var first = components.AddComponent<Probe<int>>();
        var second = components.AddComponent<Probe<uint>>();
        var third = components.AddComponent<Probe<long>>();
        // The third probe is enabled twice but must log "on" once, because OnEnable is expected
        // for real changes only.
        foreach (var component in new BaseComponent[] { first, second, third, third })
            component.Enable = true;
        second.AddEventListener("x", static _ => calls.Add("x"));
        // Removal is expected to call Destroy after the parent has been cleared, and without a
        // preceding "off".
        components.RemoveComponent<Probe<uint>>();
        Assert.Equal(["Int32 on", "UInt32 on", "Int64 on", "UInt32 destroyed without a unit"], calls);

        calls.Clear();
        // The new probe takes the slot that the removed one left, between the first and the third.
        // That is why Char runs before Int64 below, although it was added later.
        components.GetOrAddComponent<Probe<char>>().Enable = true;
        Assert.Same(first, components.AddComponent<Probe<int>>());
        // A disabled component is left out of Update but still gets DoData, as the expected list
        // shows for Int32.
        first.Enable = false;
        components.Update();
        components.DoData();
        Assert.Equal(["Char on", "Int32 off", "Char Update", "Int64 Update", "Int32 DoData", "Char DoData", "Int64 DoData"], calls);

        // The removed object itself comes back for the same type. It must not bring along its
        // enabled state or the listener added above, or an old subscriber would hear events of the
        // new use.
        var again = components.AddComponent<Probe<uint>>();
        Assert.Same(second, again);
        Assert.Equal((false, false), (again.Enable, again.HasEventListener("x")));
    });

    [Fact]
    public void DroppedItem_FliesToItsPosition() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var entity = new Common_Creature { UserObjId = 9, Prefab = "dockhare", Prop = new() { ObjId = 9 } };
        entity.Prop.PropertyInt.Add(new Property_Info_int { Type = ValueType.PropPosX, Value = 500 });
        // The item starts at x = 7 and a height of 3, and its target from the properties is x = 5
        // on the ground.
        GameApp.Instance.LevelManager!.CreateUnit(entity, LevelUnitManager.DropFromPoint, x: 700, y: 300, z: 0);
        var unit = UnitStage.Units.GetUnitByObjId(9)!;
        var drop = unit.Component!.GetComponent<DropComponent>()!;
        Assert.InRange(drop.height, 0.3f, 2);
        // The height of the arc differs within a range, so it is set to a fixed value to make the
        // path predictable.
        drop.height = 1;
        // Halfway through the half-second flight, x is (7 + 5) / 2 = 6, and y is (3 + 0) / 2 plus
        // the arc's height of 1, which makes 2.5.
        Fly(0.25, new(6, 2.5f, 0));
        Fly(0.25, new(5, 0, 0));
        Assert.False(drop.Enable);

        void Fly(double seconds, Vector3 position)
        {
            Headless.Frame(seconds);
            Assert.InRange(Vector3.Distance(position, unit.Skin!.SkinObj!.Transform.Position), 0, 1e-4f);
            // The unit's logical position is the target from the start. The flight moves just the
            // visible object.
            Assert.Equal(new Vector3(5, 0, 0), unit.Skin.Position);
        }
    });

    [Fact]
    public void ContactShadow_HasTheServersSize() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var unit = UnitStage.Create(new Common_Creature { UserObjId = 9, Prefab = "dockhare", Prop = new() { ObjId = 9 } });
        // The size is set before the unit is shown, so the component has to read the existing
        // value when it appears and can't rely on a change.
        unit.Data!.Prop[ValueType.PropShadowsize] = 150;
        Assert.Null(unit.Component!.GetComponent<ShadowComponent>());
        UnitStage.Show(unit);
        var spot = unit.Skin!.SkinObj!.GetInChildren<SpriteRenderer>()!;
        Assert.Equal((1.5f, GroundShadows.Layer), (spot.Transform.LocalScale.X, spot.Object.Layer));
        var cast = unit.Skin.SkinObj.GetInChildren<CastShadow>()!;
        // While the spot is there, the cast shadow leaves out the foot. Removing the component has
        // to restore this, which the last line checks.
        Assert.False(cast.ShadesFoot);
        foreach (int size in new[] { 0, 200 })
        {
            unit.Data.Prop[ValueType.PropShadowsize] = size;
            Assert.Equal(size != 0, spot.Object.ActiveInScene);
        }
        Assert.Equal(2, spot.Transform.LocalScale.X);
        unit.Component.RemoveComponent<ShadowComponent>();
        // Inactive objects are included in the search, since a spot that was merely hidden would
        // otherwise pass as removed.
        Assert.Null(unit.Skin.SkinObj.GetInChildren<SpriteRenderer>(inactiveToo: true));
        Assert.True(cast.ShadesFoot);
    });

    [Fact]
    public void EffectUnit_ReturnsItsObjectToThePool() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        var flame = new SceneObject("Effect/1002/Prefabs/flame.prefab");
        var picture = flame.Add<MeshRenderer>();
        // The object is put into the pool beforehand, so the unit must take this very instance.
        // The unit asks for "Flame" with a capital letter, and the path is in lower case.
        GameApp.Instance.PrefabManager!.Push(flame);
        var unit = UnitStage.Create(new Common_Creature { UserObjId = 9, Prefab = "Flame", Type = (int)UnitType.Effect });
        Assert.Same(unit.Skin!.PrefabRootObj, flame.Transform.Parent!.Object);
        unit.Skin.DoLocalColorAnim(0, Color.Black);
        Headless.Frame(0.03);
        int tint = ShaderValue.Id("_TintColor");
        Assert.True(picture.Values().TryGet(tint, out var color, out _));
        Assert.Equal(new Vector4(0, 0, 0, 1), color);
        // Destroying the unit must keep the object alive but inactive, with its tint back at
        // white. Otherwise, the next user of the pooled object would start out black.
        UnitStage.Units.DestroyImmediately(unit);
        Assert.True(flame is { Alive: true, ActiveInScene: false });
        Assert.True(picture.Values().TryGet(tint, out color, out _));
        Assert.Equal(Vector4.One, color);
    });

    /// <summary>
    /// Each type argument makes a separate component type, so several probes fit on one unit and
    /// are told apart in the log by the argument's name.
    /// </summary>
    sealed class Probe<T> : BaseComponent
    {
        /// <summary>
        /// OnEnable is called for both directions, so the probe has to look at Enable to know which
        /// one it was.
        /// </summary>
        public override void OnEnable() => Record(Enable ? "on" : "off");

        public override void Update() => Record("Update");

        public override void DoData() => Record("DoData");

        public override void Destroy() => Record(Parent == null ? "destroyed without a unit" : "destroyed with its unit");

        static void Record(string call) => calls.Add($"{typeof(T).Name} {call}");
    }
}
