using System.Collections;
using System.Numerics;
using Engine;
using Engine.Graphics;
using Engine.Scenes;
using RogueLike;
using Tovrin;

namespace Game;

/// <summary>
/// The map of a run through a dungeon. It shows only the player's current room, on a painted floor. The server decides which room comes
/// next.
/// </summary>
[ForScripts]
public class RogueLikeWorldMap : DefaultWorldMap
{
    /// <summary>A room is drawn this many world units wider than it is, so that its walls stand around the walkable area.</summary>
    internal const float ROOMEXPANDVALUE = 2.5f;

    static readonly Color bossColor = new(0.6f, 0.6f, 0.6f);

    readonly List<RoguelikeComponent> components;
    SceneObject? roguelikePrefabRoot;
    Routine? refresh;

    public RogueLikeWorldMap() : base(static map => new RogueLikeMiniMapGenerator(map))
    {
        CurRoom = new RogueLikeRoom(this);
        components = [new RoguelikeShop(), new RoguelikeSound(this), new RoguelikeEffect(this), new RoguelikeBuilding()];
    }

    public RogueLikeRoom CurRoom { get; }

    /// <summary>What the client remembers of the rooms that the player has entered, by their ids.</summary>
    public Dictionary<uint, RogueLikeRoomData> RoomDatas { get; } = [];

    /// <summary>The rooms that the player has seen on this floor, by their ids.</summary>
    public Dictionary<uint, rogueLike_room> RoomList { get; } = [];

    /// <summary>False while the floor is being painted.</summary>
    public bool Active { get; private set; }

    /// <summary>The middle of the room, which depends on its size because its borders align with tiles.</summary>
    public Vector3 RoomOffset => OffsetOf(CurRoom.Width, CurRoom.Height);

    internal RogueLikePoolManager Pools { get; private set; } = null!;

    internal RoguelikeTimer Timer { get; } = new();

    public override IEnumerator Initial()
    {
        roguelikePrefabRoot = new SceneObject("RoguelikePrefabRoot") { Persistent = true };
        Pools = new RogueLikePoolManager(roguelikePrefabRoot);
        foreach (var component in components)
            component.Initial();
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerRoguelikeAimId, OnEnterRoom);
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerRoguelikeAimIdDoorStatus, SetDoorState);
        WorldMapManager.WATER_SWITCH = WorldMapManager.FALLOFF_SWITCH = false;
        yield return WorldMapManagerInit();
    }

    /// <summary>Called when the player enters the next room. Removes everything from the previous one.</summary>
    public void InitialOnChangeRoom()
    {
        Timer.Clear();
        CurRoom.Settle();
        refresh?.Stop();
        refresh = GCore.Instance!.StartRoutine(WorldMapManagerInit());
        var game = GameApp.Instance;

        // Windows may show prices, names or the contents of a chest.
        Array.ForEach([.. game.UnitManager.UnitDic.Keys], GameEvents.OnUnitBaseDestroy.Raise);
        game.UnitManager.Destroy();
        game.PrefabManager.Destroy();
        game.EffectManager.Destroy();
        game.GameData.BuffData.Destroy();
        game.LevelManager?.CameraCtrl?.Camera?.Object.Get<CameraEffect>()?.Destroy();
    }

    /// <summary>What the client remembers of a room.</summary>
    public RogueLikeRoomData DataOf(uint roomId)
    {
        if (!RoomDatas.TryGetValue(roomId, out var data))
            RoomDatas[roomId] = data = new RogueLikeRoomData { roomID = roomId };
        return data;
    }

    public void OnEnterRoom(GEvent e)
    {
        if (e.Data is not Server_Roguelike_AimID { Room: { } room } notice)
        {
            Log.Warning("The server's message about the next room of the dungeon contains no room");
            return;
        }
        room.Mapid = (RoomTypeE)room.Roomtype switch
        {
            RoomTypeE.Entry => RogueLikeRoom.EntryTemplate,
            RoomTypeE.Shop => RogueLikeRoom.ShopTemplate,
            _ => room.Mapid,
        };
        RoomList.Clear();
        foreach (var seen in notice.Path)
            RoomList[seen.Roomid] = seen.Clone();
        ChangeGround(room.Mapid);
        CurRoom.RefreshRoomData(notice);
        GroundInit();
        UpdateMinimap(notice);
    }

    public void SetDoorState(GEvent e) => CurRoom.SetDoorState((Server_Roguelike_AimID_Door_Status)e.Data!);

    /// <summary>Returns 256ths of a unit, as the server uses them in dungeons.</summary>
    public override GridPoint ConvertWorldToCell(Vector3 pos) => new((int)(pos.X * 256), (int)(pos.Z * 256));

    public override bool IsAtExit(Vector3 position)
    {
        const float Reach = 3;
        return CurRoom.doorDict.Values.Any(door => door.IsOpen && Vector3.Distance(door.CenterPos, position) < Reach);
    }

    public override void Update()
    {
        if (!Active)
            return;
        base.Update();
        CurRoom.Update();
        Timer.Update();
        foreach (var component in components)
            component.Update();
    }

    public override void Destroy()
    {
        refresh?.Stop();
        base.Destroy();
        WorldMapManager.WATER_SWITCH = WorldMapManager.FALLOFF_SWITCH = true;
        if (roguelikePrefabRoot == null)
            return;
        foreach (var component in components)
            component.Destroy();
        Timer.Clear();
        GNetManager.Instance.RemoveNetMsgReceiver((uint)ServerMessageID.ServerRoguelikeAimId, OnEnterRoom);
        GNetManager.Instance.RemoveNetMsgReceiver((uint)ServerMessageID.ServerRoguelikeAimIdDoorStatus, SetDoorState);
        CurRoom.Destroy();
        roguelikePrefabRoot.DestroyNow();
    }

    /// <summary>Moves rooms with an odd number of tiles by half a tile.</summary>
    internal static Vector3 OffsetOf(float width, float height)
    {
        return new Vector3(Half(width), 0, Half(height));

        static float Half(float length) => length / WorldMapGenerator.mapScale % 2 == 0 ? 0 : WorldMapGenerator.mapScale / 2;
    }

    /// <summary>A stepwise task that paints the floor. Messages of the server wait until it is finished.</summary>
    IEnumerator WorldMapManagerInit()
    {
        Active = false;
        try
        {
            using var pause = new MessagePause(GGameTcpConnect.Name);
            yield return WorldMapManager.worldPainter == null ? WorldMapManager.Init() : WorldMapManager.RefreshMap();
        }
        finally
        {
            Active = true;
        }
    }

    void ChangeGround(uint template)
    {
        if (CurRoom.RoomPrefab is { } last)
            Pools.RoomPool.Push((int)CurRoom.RoomMapID, last);
        CurRoom.RoomPrefab = Pools.RoomPool.Pop((int)template);
        CurRoom.RoomPrefab.Active = true;
    }

    /// <summary>Updates the minimap. The player's current room must be added last.</summary>
    void UpdateMinimap(Server_Roguelike_AimID notice)
    {
        var minimap = (RogueLikeMiniMapGenerator)MiniMap!;
        foreach (var room in notice.Path)
            minimap.AddOneRoomIcons(room);
        minimap.AddOneRoomIcons(notice.Room);
        foreach (var roomData in notice.MinimapData)
        {
            if (RoomList.TryGetValue((uint)roomData.Roomid, out var room))
                minimap.SetRoomPrefabs(room, roomData.IconList);
        }
    }

    /// <summary>Places the room around the painted floor. Only the shop replaces that by a floor of its own.</summary>
    void GroundInit()
    {
        var roomObject = CurRoom.RoomPrefab!;
        var floor = WorldMapManager.worldPainter!.mapRoot!;
        var scale = new Vector3((CurRoom.Width + ROOMEXPANDVALUE) / CurRoom.Width);
        roomObject.Transform.LocalPosition = RoomOffset - new Vector3(0, 0.2f, 0);
        roomObject.Transform.LocalScale = scale;
        floor.Transform.LocalScale = scale;
        bool ownFloor = CurRoom.RoomMapID == RogueLikeRoom.ShopTemplate;
        floor.Active = !ownFloor;
        if (roomObject.Transform.FindTree("ground") is { } ground)
            ground.Object.Active = ownFloor;
        if (WeatherManager.Instance.WeatherObj is { } weather)
            SetColors(weather, CurRoom.RoomType == RoomTypeE.Boss);
    }

    /// <summary>The rooms of bosses have special colours.</summary>
    static void SetColors(WeatherObjCtrl weather, bool isBoss)
    {
        var level = GameApp.Instance.GameData.CurLevelData;
        weather.RogueLikeColor = isBoss ? bossColor : Color.Black;
        if (isBoss && weather.roguelike_boss1_cube is { } colors)
            level.overrideColorCube = colors;
        else if (level.overrideColorCube == weather.roguelike_boss1_cube)
            level.overrideColorCube = null;
    }
}
