using Tovrin;

namespace Game;

public sealed partial class GTovrinProtocolImpl
{
    /// <summary>Which dungeons the player may enter, and has passed.</summary>
    protected override void ON_Server_Instance_Team_Instance_Info_Ntf(Server_Instance_Team_Instance_Info_Ntf message) =>
        GameApp.Instance.GameData.DugeonInfo.ServerDungeonInfo = message.Clone();

    /// <summary>
    /// Goes to the next room of the dungeon in the same level: only the floor and what stands on it change.
    /// </summary>
    /// <returns>False: it is no such room, and must be loaded.</returns>
    public static bool EnterRoomRoguelike(Server_Enter_Room_Rsp answer)
    {
        var game = GameApp.Instance;
        if (answer is not { Roomtype: WorldType.WorldRoguelikeServer, Issame: true }
            || game.LevelManager is not { WorldMap: RogueLikeWorldMap map } level)
            return false;
        latestRoom = answer.Clone();
        if (latestRoom.World != null)
            WorldMapManager.SaveMapdata(latestRoom.World.Tiles.ToByteArray());
        map.InitialOnChangeRoom();
        game.GameData.CurLevelData.CurRoomID = latestRoom.Roomid;
        game.GameData.CurLevelData.CurMasterID = latestRoom.Masterroleid;
        game.GameData.Self.SelfUserId = latestRoom.Player.Comm.UserId;
        game.GameData.SelfCreature = latestRoom.Player.Comm;
        level.CreateUnit(latestRoom.Player.Comm, LevelUnitManager.NoDrop, 0, 0, 0);
        GNetUtil.SendNetMessage(new Client_Ready_Ntf(), GGameTcpConnect.Name);
        return true;
    }
}
