using System.Collections;
using Engine;
using SquaredUnits;
using Tovrin;

namespace Game;

// The way into a room, from the server's word on what to load to the last of the loading screen.
public sealed partial class GTovrinProtocolImpl
{
    /// <summary>Seconds after which the player is let in even if the server never answers that he may.</summary>
    const float LongestWaitForServer = 5;

    const float LongestWaitForPictures = 0.3f;

    /// <summary>The room that was entered last.</summary>
    static Server_Enter_Room_Rsp? latestRoom;

    /// <summary>A newer room than the one that is being loaded; it is entered next.</summary>
    static Server_Enter_Room_Rsp? enterRoomRspClone;

    static Routine? loadingEnd;

    /// <summary>A room is being loaded.</summary>
    public static bool bInEnterRoom => GameApp.Instance.IsLoadingLevel;

    protected override void ON_Server_PreLoadObjects(Server_PreLoadObjects message)
    {
        var wanted = message.Clone();
        GCore.Instance!.CoroutinePool.StartCoroutine(() => PreLoadObjectsSync(wanted));
    }

    /// <summary>Every answer is acknowledged at once, whatever becomes of it.</summary>
    protected override void ON_Server_Enter_Room_Rsp(Server_Enter_Room_Rsp message)
    {
        GNetUtil.SendNetMessage(new Client_Enter_Room_Ack_Ntf(), GGameTcpConnect.Name);
        Do_Server_Enter_Room(message, bFromNet: true);
    }

    protected override void ON_Server_Ready_Rsp(Server_Ready_Rsp message)
    {
        loadingEnd?.Stop();
        loadingEnd = GCore.Instance!.StartRoutine(EndWhenAllIsSeen());
    }

    /// <summary>Nobody pops in after the curtain has opened.</summary>
    static IEnumerator EndWhenAllIsSeen()
    {
        // What has just come is dressed in the next frame.
        double latest = Clock.RealTime + LongestWaitForPictures;
        for (int frame = 0; frame < 3 || (Clock.RealTime < latest && GameApp.Instance.UnitManager.UnitLst.Exists(IsBare)); frame++)
            yield return null;
        EndLoading("场景预设预加载完成");

        static bool IsBare(UnitBase unit) =>
            unit is { Alive: true, Skin.WexaAnimRender: { Enabled: true, IsStillToCome: true } };
    }

    protected override void ON_Server_Leave_Game(Server_Leave_Game message) => GameApp.Instance.ExitLevel();

    /// <summary>The ground stays as it is, and the player as and where he is.</summary>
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

    /// <summary>Loads what the server expects in the room, then asks to be let in.</summary>
    public static IEnumerator PreLoadObjectsSync(Server_PreLoadObjects message)
    {
        using var pause = new MessagePause(GGameTcpConnect.Name);
        JAnimLoader.StartPreLoadAssets(AssetsFor(message.Prefabs));
        yield return null;
        GNetUtil.SendNetMessage(new Client_Join_Room(), GGameTcpConnect.Name);
        Log.Info("Loading日志：step3 发送Client_Join_Room完成(如果卡在这一步，说明服务器没有发送ON_Server_Enter_Room_Rsp协议，需要服务器程序查看)");
    }

    /// <summary>Enters the room, or keeps it for later while another one is being loaded.</summary>
    /// <param name="bFromNet">False: it was kept until now.</param>
    public static void Do_Server_Enter_Room(Server_Enter_Room_Rsp psNet, bool bFromNet)
    {
        GameApp.Instance.MsgRepeatManager.RemoveRepeatMsg(ClientMessageID.ClientInstanceTeamOper);
        if (psNet.ErrorCode != 0 || psNet.Player?.Comm == null)
        {
            GLogManager.Instance.LogError("场景跳转出错");
            return;
        }
        if (bFromNet && bInEnterRoom)
        {
            enterRoomRspClone = psNet.Clone();
            return;
        }
        enterRoomRspClone = null;
        if (EnterRoomRoguelike(psNet))
            return;
        LogStep("step3_0 接收到进入房间数据");
        LeaveLevel();
        latestRoom = psNet.Clone();
        EnterRoom(latestRoom);
    }

    static List<string> AssetsFor(IEnumerable<string> prefabs)
    {
        var known = DBManager.Getinstance().GetResanimAsset_defaultList().LocalAnimAsset;
        return [.. new[] { "global", "frontend" }.Concat(prefabs)
            .SelectMany(prefab => known.GetValueOrDefault(prefab)?.AnimAssets ?? []).Distinct()];
    }

    /// <summary>Before the next one is described: what goes takes its data with it.</summary>
    static void LeaveLevel()
    {
        loadingEnd?.Stop();
        if (GameApp.Instance.LevelManager != null)
            GameApp.Instance.ExitLevel();
    }

    /// <param name="kind">By default the one that belongs to such a room.</param>
    static void EnterRoom(Server_Enter_Room_Rsp room, LevelTypeE? kind = null)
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
        Describe(game.GameData.CurLevelData, room, levelType);
        LogStep("step3_1 创建地图完成");
        game.NextEntryFailed = FailEntry;
        game.EnterLevel(kind ?? levelType, () => CompleteEntry(room));
    }

    static void Describe(LevelData level, Server_Enter_Room_Rsp room, LevelTypeE levelType)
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

        // Without a sound one the map comes from the client's own files.
        WorldMapManager.getServerMapData = room.World != null && level.mapInfo != null;
    }

    /// <summary>The level is there: the player comes into it.</summary>
    static void CompleteEntry(Server_Enter_Room_Rsp room)
    {
        LogStep("step3_2 异步加载场景完成");
        var game = GameApp.Instance;
        var player = room.Player.Comm;
        PlayWorldBGM();
        if (!game.LevelManager!.CreateUnit(player, LevelUnitManager.NoDrop, 0, 0, 0))
            throw new InvalidDataException("The server's record of the player makes no unit");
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
        LogStep("step3_3 主角相关数据加载完成");
        loadingEnd = GCore.Instance!.StartRoutine(DealySendLoadComplete());
        EnterKeptRoom();
    }

    /// <summary>The player is in no level now, and everybody who waits for one hears of it.</summary>
    static void FailEntry()
    {
        if (EnterKeptRoom())
            return;
        if (GameApp.Instance.LevelManager != null)
            GameApp.Instance.ExitLevel();
        else
            GameEvents.LevelMsg_ExitSceneComplete.Raise();
    }

    static bool EnterKeptRoom()
    {
        if (enterRoomRspClone is not { } next)
            return false;
        Do_Server_Enter_Room(next, bFromNet: false);
        return true;
    }

    /// <summary>As long as the ground loads, the server hasn't been asked yet.</summary>
    static IEnumerator DealySendLoadComplete()
    {
        do
            yield return new WaitSeconds(LongestWaitForServer);
        while (GameApp.Instance.LevelManager is { IsGroundLoading: true });
        EndLoading("虽然服务器没回，但强行结束loading");
    }

    /// <summary>Once for each room.</summary>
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
