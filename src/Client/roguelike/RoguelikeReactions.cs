using Tovrin;

namespace Game;

public sealed partial class GTovrinProtocolImpl
{
    /// <summary>Which dungeons the player has unlocked and completed.</summary>
    protected override void ON_Server_Instance_Team_Instance_Info_Ntf(Server_Instance_Team_Instance_Info_Ntf message) =>
        GameApp.Instance.GameData.DugeonInfo.ServerDungeonInfo = message.Clone();

    /// <summary>
    /// Enters the next room of a dungeon without loading a level: only the floor and the objects change.
    /// </summary>
    /// <returns>False if the room needs a level of its own.</returns>
    public static bool EnterRoomRoguelike(Server_Enter_Room_Rsp response)
    {
        var game = GameApp.Instance;
        if (response is not { Roomtype: WorldType.WorldRoguelikeServer, Issame: true }
            || game.LevelManager is not { WorldMap: RogueLikeWorldMap map } level)
            return false;
        latestRoom = response.Clone();
        if (latestRoom.World != null)
            WorldMapManager.SaveMapdata(latestRoom.World.Tiles.ToByteArray());
        map.InitialOnChangeRoom();
        game.InteractionManager.ForgetNextWeapon();
        game.GameData.CurLevelData.CurRoomID = latestRoom.Roomid;
        game.GameData.CurLevelData.CurMasterID = latestRoom.Masterroleid;
        game.GameData.Self.SelfUserId = latestRoom.Player.Comm.UserId;
        game.GameData.SelfCreature = latestRoom.Player.Comm;
        level.CreateUnit(latestRoom.Player.Comm, LevelUnitManager.NoDrop, x: 0, y: 0, z: 0);
        GNetUtil.SendNetMessage(new Client_Ready_Ntf(), GGameTcpConnect.Name);
        return true;
    }
}
