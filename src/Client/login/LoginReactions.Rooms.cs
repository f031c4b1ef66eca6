using System.Collections;
using Engine;
using SquaredUnits;
using Tovrin;

namespace Game;

// The steps of entering a room, from loading its assets to the end of the loading screen.
public sealed partial class GTovrinProtocolImpl
{
    /// <summary>After this many seconds, the loading screen ends even if the server doesn't respond.</summary>
    const float MaxWaitForServer = 5;

    const float MaxWaitForImages = 0.3f;

    /// <summary>The latest room that the player has entered.</summary>
    static Server_Enter_Room_Rsp? latestRoom;

    /// <summary>The room to enter next, if it arrived while another one was being loaded.</summary>
    static Server_Enter_Room_Rsp? postponedRoom;

    /// <summary>The figures that the server has announced for the next room.</summary>
    static List<string> announcedAssets = [];

    static Routine? loadingEnd;

    /// <summary>Whether a room is being loaded.</summary>
    public static bool bInEnterRoom => GameApp.Instance.IsLoadingLevel;

    protected override void ON_Server_PreLoadObjects(Server_PreLoadObjects message)
    {
        var copy = message.Clone();
        GCore.Instance!.CoroutinePool.StartCoroutine(() => PreLoadObjectsSync(copy));
    }

    /// <summary>The server expects an acknowledgement even if the room can't be entered.</summary>
    protected override void ON_Server_Enter_Room_Rsp(Server_Enter_Room_Rsp message)
    {
        GNetUtil.SendNetMessage(new Client_Enter_Room_Ack_Ntf(), GGameTcpConnect.Name);
        Do_Server_Enter_Room(message, bFromNet: true);
    }

    protected override void ON_Server_Ready_Rsp(Server_Ready_Rsp message)
    {
        loadingEnd?.Stop();
        loadingEnd = GCore.Instance!.StartRoutine(EndLoadingWhenDrawn());
    }

    /// <summary>Keeps the loading screen until all units are drawn, so that they don't appear later.</summary>
    static IEnumerator EndLoadingWhenDrawn()
    {
        // New units get their images in the next frame.
        double deadline = Clock.RealTime + MaxWaitForImages;
        for (int frame = 0; frame < 3 || (Clock.RealTime < deadline && GameApp.Instance.UnitManager.UnitLst.Exists(IsNotDrawn)); frame++)
            yield return null;
        EndLoading("场景预设预加载完成"); // "the objects of the scene are loaded"

        static bool IsNotDrawn(UnitBase unit) =>
            unit is { Alive: true, Skin.WexaAnimRender: { Enabled: true, IsWaitingForFiles: true } };
    }

    protected override void ON_Server_Leave_Game(Server_Leave_Game message) => GameApp.Instance.ExitLevel();

    /// <summary>
    /// Enters the current room again as another level type. The map, and the player's position and properties, stay the same.
    /// </summary>
    protected override void ON_Server_Jump_Scene_Ntf(Server_Jump_Scene_Ntf message)
    {
        if (message.ErrorCode != 0 || GameApp.Instance.UnitManager.Self is not { Alive: true } player)
            return;
        var properties = player.Data.Prop;
        properties[ValueType.PropPosX] = (int)(player.Skin.Position.X * 100);
        properties[ValueType.PropPosZ] = (int)(player.Skin.Position.Z * 100);
        var record = latestRoom!.Player.Comm.Prop.PropertyInt;
        record.Clear();
        record.AddRange(properties.Integers);
        LeaveLevel();
        EnterRoom(latestRoom, LevelTypeE.sandBox);
    }

    /// <summary>Loads the assets that the room needs, and then asks the server to let the player join.</summary>
    public static IEnumerator PreLoadObjectsSync(Server_PreLoadObjects message)
    {
        using var pause = new MessagePause(GGameTcpConnect.Name);
        announcedAssets = AssetsFor(message.Prefabs);
        JAnimLoader.StartPreLoadAssets(announcedAssets);
        yield return null;
        GNetUtil.SendNetMessage(new Client_Join_Room(), GGameTcpConnect.Name);
        // "sent; if this is the last line, the server hasn't answered with ON_Server_Enter_Room_Rsp"
        Log.Info("Loading日志：step3 发送Client_Join_Room完成(如果卡在这一步，说明服务器没有发送ON_Server_Enter_Room_Rsp协议，需要服务器程序查看)");
    }

    /// <summary>Enters the room, or postpones this while another one is being loaded.</summary>
    /// <param name="bFromNet">False if the room was postponed before.</param>
    public static void Do_Server_Enter_Room(Server_Enter_Room_Rsp psNet, bool bFromNet)
    {
        GameApp.Instance.MsgRepeatManager.RemoveRepeatMsg(ClientMessageID.ClientInstanceTeamOper);
        if (psNet.ErrorCode != 0 || psNet.Player?.Comm == null)
        {
            Log.Error("场景跳转出错"); // "The room can't be entered"
            return;
        }
        if (bFromNet && bInEnterRoom)
        {
            postponedRoom = psNet.Clone();
            return;
        }
        postponedRoom = null;
        if (EnterRoomRoguelike(psNet))
            return;
        LogStep("step3_0 接收到进入房间数据"); // "received the data of the room"
        LeaveLevel();

        // Leaving a level has cleared the caches.
        JAnimLoader.StartPreLoadAssets(announcedAssets);
        JAnimLoader.LoadTexturesAhead(announcedAssets);
        latestRoom = psNet.Clone();
        EnterRoom(latestRoom);
    }

    static List<string> AssetsFor(IEnumerable<string> prefabs)
    {
        var assets = DBManager.Getinstance().GetResanimAsset_defaultList().LocalAnimAsset;
        return [.. new[] { "global", "frontend" }.Concat(prefabs)
            .SelectMany(prefab => assets.GetValueOrDefault(prefab)?.AnimAssets ?? []).Distinct()];
    }

    /// <summary>Must be called before the data of the next level is set, because leaving a level resets this data.</summary>
    static void LeaveLevel()
    {
        loadingEnd?.Stop();
        if (GameApp.Instance.LevelManager != null)
            GameApp.Instance.ExitLevel();
    }

    /// <param name="specialType">The level type if it isn't the usual one for the room.</param>
    static void EnterRoom(Server_Enter_Room_Rsp room, LevelTypeE? specialType = null)
    {
        var game = GameApp.Instance;
        var levelType = UtilFunc.ConvertLevelType(room.Roomtype);
        SquaredUnitManager.Instance.OnInRougelikeWorld(levelType is LevelTypeE.roguelike or LevelTypeE.roguelikeCamp);
        GameApp.isSyncLoading = true;
        if (levelType is not (LevelTypeE.dungeon or LevelTypeE.roguelike))
            game.LocalAnimatorModule.ClearAll();
        game.GameData.SelfCreature = room.Player.Comm;
        game.GameData.Self.SelfUserId = room.Player.Comm.UserId;
        UtilFunc.SetServerNow(room.StartTime);
        SetLevelData(game.GameData.CurLevelData, room, levelType);
        LogStep("step3_1 创建地图完成"); // "created the map"
        game.NextEntryFailed = FailEntry;
        game.EnterLevel(specialType ?? levelType, () => CompleteEntry(room));
    }

    static void SetLevelData(LevelData level, Server_Enter_Room_Rsp room, LevelTypeE levelType)
    {
        level.CurRoomID = room.Roomid;
        level.CurMasterID = room.Masterroleid;
        level.LevelType = levelType;
        level.MapID = room.Mapid;
        level.inVRKCave = room.Iscave;
        level.CurDungeonID = room.TranscriptId;
        level.CurDifficulty = room.Difficulty;
        level.EnterLevelTime = XTimerManager.Instance.NowScends;
        level.camera_rotation = room.CameraRotation;
        if (room.World != null)
            WorldMapManager.SaveMapdata(room.World.Tiles.ToByteArray());

        // If the server's map is missing or invalid, the client loads the map from its own files.
        WorldMapManager.getServerMapData = room.World != null && level.mapInfo != null;
    }

    /// <summary>Called when the level is loaded. Adds the player.</summary>
    static void CompleteEntry(Server_Enter_Room_Rsp room)
    {
        LogStep("step3_2 异步加载场景完成"); // "loaded the scene"
        var game = GameApp.Instance;
        var player = room.Player.Comm;
        PlayWorldBGM();
        if (!game.LevelManager!.CreateUnit(player, LevelUnitManager.NoDrop, x: 0, y: 0, z: 0))
            throw new InvalidDataException("The unit can't be created from the server's record of the player");
        GameEvents.Create_PlayerSelf_Unit.Raise();
        game.BeginnerGuideManager.LoadGuideData();
        game.TriggerManger.LoadTriggerData();
        ChatManager.GetInstance().Init(player.UserId, player.Name);
        ChatManager.GetInstance().SetMiniChatSetup(game.GameData.CurLevelData.LevelType);
        FriendsManager.GetInstance().Login(player.UserId);
        MailManager.Instance.Login(player.UserId);
        GuildManager.Instance.Logout();
        GuildManager.Instance.Login(player.UserId);
        HomeVisitorManager.Instance.Init();
        FunctionStateTipManager.Instance.Init();
        if (room.RoleExtra != null)
            game.GameData.RoleExtraData.Diamond = room.RoleExtra.Diamond;
        else
            Log.Error("The room's data doesn't say how many diamonds the role has");
        LogStep("step3_3 主角相关数据加载完成"); // "loaded the data of the player"
        loadingEnd = GCore.Instance!.StartRoutine(EndLoadingAfterTimeout());
        EnterPostponedRoom();
    }

    /// <summary>
    /// Called when the level can't be loaded. Enters the postponed room if there is one. Otherwise, listeners are notified that the level
    /// has ended.
    /// </summary>
    static void FailEntry()
    {
        if (EnterPostponedRoom())
            return;
        if (GameApp.Instance.LevelManager != null)
            GameApp.Instance.ExitLevel();
        else
            GameEvents.LevelMsg_ExitSceneComplete.Raise();
    }

    static bool EnterPostponedRoom()
    {
        if (postponedRoom is not { } next)
            return false;
        Do_Server_Enter_Room(next, bFromNet: false);
        return true;
    }

    /// <summary>
    /// Ends the loading screen if the server doesn't respond. While the ground is loading, the client hasn't told the server yet that the
    /// player is ready.
    /// </summary>
    static IEnumerator EndLoadingAfterTimeout()
    {
        while (GameApp.Instance.LevelManager is { IsGroundLoading: true })
            yield return null;
        yield return new WaitSeconds(MaxWaitForServer);
        EndLoading("虽然服务器没回，但强行结束loading"); // "the server hasn't answered, but the loading screen ends anyway"
    }

    /// <summary>Does nothing if the loading screen has ended already.</summary>
    static void EndLoading(string reason)
    {
        if (!GameApp.isSyncLoading)
            return;
        LogStep("step3_4 " + reason);
        GameApp.isSyncLoading = false;
        loadingEnd?.Stop();
        GameEvents.LevelMsg_LoadSceneComplete.Raise();
    }

    static void LogStep(string step) => Log.Info($"Loading日志：{step} {Clock.RealTime}");
}
