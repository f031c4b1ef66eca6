/*
 * Lets players choose a portrait frame, as far as their number of reached achievements allows.
 * Frames are numbered from 1 in the order of the thresholds, so the count of unlocked frames is
 * also the highest number allowed. A change of the reached count sends the list again.
 */
using Tovrin;

namespace Servers;

/// <summary>Frames around the players' portraits. Achievements unlock them.</summary>
sealed class HeadFrames(Room room, Achievements achievements) : RoomSystem
{
    /// <summary>How many achievements unlock each frame.</summary>
    static readonly int[] requiredAchievements = [1, 3, 6];

    public override void Start()
    {
        achievements.ReachedCountChanged += SendFrames;
        room.On(ClientMessageID.ClientEquipAvatarBoxReq, Client_Equip_Avatar_Box_Req.Parser, ChooseFrame);
    }

    /// <summary>
    /// With 4 achievements, the thresholds 1 and 3 are met, which unlocks frames 1 and 2. This
    /// needs ascending thresholds.
    /// </summary>
    static int UnlockedBy(int reachedCount) => requiredAchievements.Count(needed => needed <= reachedCount);

    /// <summary>Frame 0 removes the current one.</summary>
    void ChooseFrame(Player player, Client_Equip_Avatar_Box_Req request)
    {
        bool isUnlocked = request.Boxid >= 0 && request.Boxid <= UnlockedBy(achievements.CountReached(player));
        int old = player.Role.HeadFrame;
        if (isUnlocked)
        {
            player.Role.HeadFrame = request.Boxid;
            player.Save();
            room.Realm.Friends.SendDetails(player.Role);
        }
        // A rejected request is answered too, with the unchanged frame as both old and new.
        player.Send(ServerMessageID.ServerEquipAvatarBoxRsp, new Server_Equip_Avatar_Box_Rsp
        {
            ErrorCode = isUnlocked ? Done : Rejected, OldBoxid = old, NewBoxid = player.Role.HeadFrame,
        });
    }

    static void SendFrames(Player player, int reachedCount) => player.Send(
        ServerMessageID.ServerAvatarBoxInfosNtf,
        new Server_Avatar_Box_Infos_Ntf
        {
            EquipId = player.Role.HeadFrame,
            List = { Enumerable.Range(1, UnlockedBy(reachedCount)).Select(frame => new Avatar_Box_Info { Boxid = frame }) },
        });
}
