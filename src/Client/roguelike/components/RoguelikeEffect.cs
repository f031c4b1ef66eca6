using System.Numerics;
using Engine;
using Engine.Scenes;
using RogueLike;

namespace Game;

/// <summary>Doors glow when they are open, things watch and grasp from the dark, and rain leaves puddles.</summary>
[ForScripts]
public sealed class RoguelikeEffect(RogueLikeWorldMap map) : RoguelikeComponent
{
    const int _effect_close_door = 1082;
    const int _effect_open_door = 1083;
    const int _effect_open_door_normal = 1106;
    const int _effect_open_door_boss = 1103;
    const int _effect_boss_id = 1091;
    const int _effect_hands_id = 1092;

    /// <summary>Seconds in which a door opens, and in which puddles grow.</summary>
    const float TimeToOpen = 1;
    const float gradient_max_times = 30;

    static readonly Vector3 _effect_screen_scale = new(0.102f, 0.095f, 0.095f);
    static readonly int[] _effect_eyes_id_list = [1038, 1039, 1040, 1041, 1093];
    static readonly int[] _effect_rain_puddle_id_list = [1094, 1095, 1096, 1097];

    readonly List<Effect> _effect_room_list = [];
    readonly Dictionary<DirTypeE, Effect> _effect_door_dic = [];

    /// <summary>The timers of doors that open just now.</summary>
    readonly Dictionary<DirTypeE, int> callbacks = [];

    float gradient_time;
    bool gradient_flag;

    Transform? Spots => map.CurRoom.RoomPrefab?.Transform.Find("EffectSpawn");

    public override void Initial()
    {
        base.Initial();
        GameEvents.WeatherMsg_Change_WeatherType.Add(OnWeatherChanged);
    }

    /// <summary>Puddles grow.</summary>
    public override void Update()
    {
        if (!gradient_flag)
            return;
        gradient_time += Clock.FrameTime;
        var size = new Vector3(Math.Min(1, gradient_time / gradient_max_times));
        foreach (var effect in _effect_room_list)
        {
            if (_effect_rain_puddle_id_list.Contains(effect.Id) && effect.Shown.Alive)
                effect.Shown.Transform.LocalScale = size;
        }
        gradient_flag = gradient_time < gradient_max_times;
    }

    public override void Destroy()
    {
        base.Destroy();
        GameEvents.WeatherMsg_Change_WeatherType.Remove(OnWeatherChanged);
        foreach (var effect in _effect_room_list.Concat(_effect_door_dic.Values))
            effect.Shown.DestroyNow();
        _effect_room_list.Clear();
        _effect_door_dic.Clear();
    }

    protected override void OnDoorOpen(IRogueLikeDoor door)
    {
        ChangeDoorEffect(_effect_open_door, door);
        StopOpening(door.DirType);
        callbacks[door.DirType] = map.Timer.AddTimer(TimeToOpen, ShowOpen, door, null);
    }

    protected override void OnDoorClose(IRogueLikeDoor door)
    {
        StopOpening(door.DirType);
        ChangeDoorEffect(_effect_close_door, door);
    }

    protected override void OnRoomEnter()
    {
        foreach (var effect in _effect_room_list)
            PushEffectToPool(effect);
        _effect_room_list.Clear();
        gradient_flag = false;
        map.Timer.Clear();
        callbacks.Clear();
        foreach (var side in _effect_door_dic.Keys.ToArray())
            ClearDoor(side);
        if (map.CurRoom.RoomType == RoomTypeE.Boss)
            Place(_effect_boss_id, GameApp.Instance.EffectManager.RootObj.Transform).LocalScale = _effect_screen_scale;
        else
            ShowWhatWatches();
        foreach (var door in map.CurRoom.doorDict.Values)
        {
            if (door.DoorType == DoorTypeE.Default)
                ChangeDoorEffect(door.IsOpen ? OpenEffect(door) : _effect_close_door, door);
        }
    }

    void ShowWhatWatches()
    {
        int first = Dice.Range(0, _effect_eyes_id_list.Length);
        foreach (var spot in Spots?.Find("eyes")?.Children ?? [])
            Place(_effect_eyes_id_list[first++ % _effect_eyes_id_list.Length], spot);
        foreach (var spot in Spots?.Find("hands")?.Children ?? [])
            Place(_effect_hands_id, spot);
    }

    static int OpenEffect(IRogueLikeDoor door) =>
        door.BehindRoomType == RoomTypeE.Boss ? _effect_open_door_boss : _effect_open_door_normal;

    void ShowOpen(object? door, object? _) => ChangeDoorEffect(OpenEffect((IRogueLikeDoor)door!), (IRogueLikeDoor)door!);

    void StopOpening(DirTypeE side)
    {
        if (callbacks.Remove(side, out int timer))
            map.Timer.RemoveTimer(timer);
    }

    void ChangeDoorEffect(int id, IRogueLikeDoor door)
    {
        ClearDoor(door.DirType);
        var shown = map.Pools.EffectPool.Pop(id);
        shown.Transform.Reset();
        shown.Transform.Position = door.CenterPos;
        shown.Transform.EulerAngles = new Vector3(0, AngleOf(door.DirType), 0);
        _effect_door_dic[door.DirType] = new Effect(id, shown);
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
        if (_effect_door_dic.Remove(side, out var effect))
            PushEffectToPool(effect);
    }

    void OnWeatherChanged(WeatherData.WeatherTypeE weather)
    {
        if (weather == WeatherData.WeatherTypeE.rain && map.CurRoom.RoomType != RoomTypeE.Boss)
            EffectWaterPuddle();
    }

    /// <summary>The first rain chooses where the room has puddles; they grow. Later ones are there at once.</summary>
    void EffectWaterPuddle()
    {
        if (Spots?.Find("water") is not { } water)
            return;
        var puddles = map.CurRoom.CurData.waterEffects;
        bool isFirst = puddles.Count == 0;
        for (int spot = 0; spot < water.Children.Count; spot++)
        {
            if (water.Children[spot].Children.Count > 0)
                continue;

            // Every other spot gets one.
            int choice = Dice.Range(0, 2 * _effect_rain_puddle_id_list.Length);
            if (isFirst && choice < _effect_rain_puddle_id_list.Length)
                puddles[spot] = _effect_rain_puddle_id_list[choice];
            if (puddles.TryGetValue(spot, out int id))
                Place(id, water.Children[spot]).LocalScale = isFirst ? Vector3.Zero : Vector3.One;
        }
        (gradient_time, gradient_flag) = (0, isFirst);
    }

    Transform Place(int id, Transform spot)
    {
        var shown = map.Pools.EffectPool.Pop(id);
        shown.Transform.SetParent(spot, keepWorldPlace: false);
        shown.Transform.Reset();
        _effect_room_list.Add(new Effect(id, shown));
        return shown.Transform;
    }

    /// <summary>It may have gone with what it hung on.</summary>
    void PushEffectToPool(Effect effect)
    {
        if (effect.Shown.Alive)
            map.Pools.EffectPool.Push(effect.Id, effect.Shown);
    }

    readonly record struct Effect(int Id, SceneObject Shown);
}
