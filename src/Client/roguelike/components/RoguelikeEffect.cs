/*
 * Keeps two sets of pooled effects for the player's current room: one glow per door side, and
 * effects placed on spots of the room's prefab. Entering a room gives both sets back to the pool
 * and fills them again from the room's type and doors. Door events then swap the glow of one side,
 * with a timer between opening and open, and rain adds puddles that the frame update scales up.
 * Destroy removes the subscriptions made in Initial and destroys the effects instead of pooling
 * them.
 */
using System.Numerics;
using Engine;
using Engine.Scenes;
using RogueLike;

namespace Game;

/// <summary>Shows the glow of doors, eyes and hands in the dark, and puddles after rain.</summary>
[ForScripts]
public sealed class RoguelikeEffect(RogueLikeWorldMap map) : RoguelikeComponent
{
    const int ClosedDoorEffect = 1082;
    const int OpeningDoorEffect = 1083;
    const int OpenNormalDoorEffect = 1106;
    const int OpenBossDoorEffect = 1103;
    const int BossEffect = 1091;
    const int HandsEffect = 1092;

    const float DoorOpeningSeconds = 1;
    const float PuddleGrowthSeconds = 30;

    static readonly Vector3 screenScale = new(0.102f, 0.095f, 0.095f);
    static readonly int[] eyesEffects = [1038, 1039, 1040, 1041, 1093];
    static readonly int[] puddleEffects = [1094, 1095, 1096, 1097];

    readonly List<Effect> roomEffects = [];
    readonly Dictionary<DirTypeE, Effect> doorEffects = [];

    readonly Dictionary<DirTypeE, int> openingTimers = [];

    float grownSeconds;
    bool isGrowing;

    /// <summary>
    /// Looked up on each use, so it follows the current room. Null without a room prefab or an
    /// EffectSpawn child, and callers then place nothing there.
    /// </summary>
    Transform? Spots => map.CurRoom.RoomPrefab?.Transform.Find("EffectSpawn");

    public override void Initial()
    {
        base.Initial();
        GameEvents.WeatherMsg_Change_WeatherType.Add(OnWeatherChanged);
    }

    /// <summary>Makes puddles grow.</summary>
    public override void Update()
    {
        if (!isGrowing)
            return;
        grownSeconds += Clock.FrameTime;
        var size = new Vector3(Math.Min(1, grownSeconds / PuddleGrowthSeconds));
        foreach (var effect in roomEffects)
        {
            if (puddleEffects.Contains(effect.Id) && effect.Shown.Alive)
                effect.Shown.Transform.LocalScale = size;
        }
        // Tested after the size is set, so the last pass still writes the full size. At 15 seconds
        // the scale is 0.5; at 30.01 it is capped at 1 and growth stops.
        isGrowing = grownSeconds < PuddleGrowthSeconds;
    }

    public override void Destroy()
    {
        base.Destroy();
        GameEvents.WeatherMsg_Change_WeatherType.Remove(OnWeatherChanged);
        foreach (var effect in roomEffects.Concat(doorEffects.Values))
            effect.Shown.DestroyNow();
        roomEffects.Clear();
        doorEffects.Clear();
    }

    protected override void OnDoorOpen(IRogueLikeDoor door)
    {
        ChangeDoorEffect(OpeningDoorEffect, door);
        // The older timer must go before its id is overwritten, or nothing could cancel it by side
        // later.
        StopOpening(door.DirType);
        openingTimers[door.DirType] = map.Timer.AddTimer(DoorOpeningSeconds, ShowOpen, door, param2: null);
    }

    protected override void OnDoorClose(IRogueLikeDoor door)
    {
        // Without this, a door closed within the opening second would get an open glow when the
        // timer fires.
        StopOpening(door.DirType);
        ChangeDoorEffect(ClosedDoorEffect, door);
    }

    protected override void OnRoomEnter()
    {
        foreach (var effect in roomEffects)
            PushEffectToPool(effect);
        roomEffects.Clear();
        isGrowing = false;
        // The stored ids are dropped together with the timers they name. Doors schedule their
        // enter request on this same timer object.
        map.Timer.Clear();
        openingTimers.Clear();
        foreach (var side in doorEffects.Keys.ToArray())
            ClearDoor(side);
        if (map.CurRoom.RoomType == RoomTypeE.Boss)
            Place(BossEffect, GameApp.Instance.EffectManager.RootObj.Transform).LocalScale = screenScale;
        else
            ShowEyesAndHands();
        foreach (var door in map.CurRoom.doorDict.Values)
        {
            // A door that is already open gets its open glow directly, since preparing a door
            // raises no open event.
            if (door.DoorType == DoorTypeE.Default)
                ChangeDoorEffect(door.IsOpen ? OpenEffect(door) : ClosedDoorEffect, door);
        }
    }

    void ShowEyesAndHands()
    {
        // A random start, then in turn: from index 3 the spots get 1041, 1093, 1038 and so on, so
        // the first five differ.
        int first = Dice.Range(0, eyesEffects.Length);
        foreach (var spot in Spots?.Find("eyes")?.Children ?? [])
            Place(eyesEffects[first++ % eyesEffects.Length], spot);
        foreach (var spot in Spots?.Find("hands")?.Children ?? [])
            Place(HandsEffect, spot);
    }

    static int OpenEffect(IRogueLikeDoor door) =>
        door.BehindRoomType == RoomTypeE.Boss ? OpenBossDoorEffect : OpenNormalDoorEffect;

    void ShowOpen(object? door, object? _) => ChangeDoorEffect(OpenEffect((IRogueLikeDoor)door!), (IRogueLikeDoor)door!);

    void StopOpening(DirTypeE side)
    {
        if (openingTimers.Remove(side, out int timer))
            map.Timer.RemoveTimer(timer);
    }

    void ChangeDoorEffect(int id, IRogueLikeDoor door)
    {
        // Returns the side's old glow to the pool first; overwriting the entry would lose track of
        // it.
        ClearDoor(door.DirType);
        var shown = map.Pools.EffectPool.Pop(id);
        shown.Transform.Reset();
        shown.Transform.Position = door.CenterPos;
        shown.Transform.EulerAngles = new Vector3(0, AngleOf(door.DirType), 0);
        doorEffects[door.DirType] = new Effect(id, shown);
    }

    static float AngleOf(DirTypeE side) => side switch
    {
        DirTypeE.up => 180,
        DirTypeE.right => 270,
        DirTypeE.left => 90,
        _ => 0,
    };

    void ClearDoor(DirTypeE side)
    {
        if (doorEffects.Remove(side, out var effect))
            PushEffectToPool(effect);
    }

    void OnWeatherChanged(WeatherData.WeatherTypeE weather)
    {
        if (weather == WeatherData.WeatherTypeE.rain && map.CurRoom.RoomType != RoomTypeE.Boss)
            EffectWaterPuddle();
    }

    /// <summary>
    /// The first rain in a room chooses its puddles, which then grow. When it rains again, the same puddles have their full size at once.
    /// </summary>
    void EffectWaterPuddle()
    {
        if (Spots?.Find("water") is not { } water)
            return;
        var puddles = map.CurRoom.CurData.waterEffects;
        // If the dice left every spot dry, the collection stays empty and the next rain chooses
        // again as a first one.
        bool isFirst = puddles.Count == 0;
        for (int spot = 0; spot < water.Children.Count; spot++)
        {
            // A spot that still holds an effect is skipped, so repeated rain doesn't stack
            // puddles.
            if (water.Children[spot].Children.Count > 0)
                continue;

            // On average, every other spot gets a puddle.
            int choice = Dice.Range(0, 2 * puddleEffects.Length);
            // The choice runs from 0 to 7: 2 gives 1096, while 5 leaves the spot dry.
            if (isFirst && choice < puddleEffects.Length)
                puddles[spot] = puddleEffects[choice];
            if (puddles.TryGetValue(spot, out int id))
                Place(id, water.Children[spot]).LocalScale = isFirst ? Vector3.Zero : Vector3.One;
        }
        (grownSeconds, isGrowing) = (0, isFirst);
    }

    Transform Place(int id, Transform spot)
    {
        var shown = map.Pools.EffectPool.Pop(id);
        shown.Transform.SetParent(spot, keepWorldPlace: false);
        shown.Transform.Reset();
        roomEffects.Add(new Effect(id, shown));
        return shown.Transform;
    }

    /// <summary>The effect may have been destroyed with its parent.</summary>
    void PushEffectToPool(Effect effect)
    {
        if (effect.Shown.Alive)
            map.Pools.EffectPool.Push(effect.Id, effect.Shown);
    }

    /// <summary>
    /// The id is kept with the object because the pool needs it on return, and Update picks out
    /// puddles by it.
    /// </summary>
    readonly record struct Effect(int Id, SceneObject Shown);
}
