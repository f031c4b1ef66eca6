/*
 * Offers a reward on entering and grants it when the client asks for it. Both steps compare the
 * room's day with the day in the player's record, so the request is checked again and doesn't
 * depend on the offer.
 */
using Tovrin;

namespace Servers;

/// <summary>On each day after their first, players get a reward when they enter a room.</summary>
sealed class DailyRewards(Room room, Inventory inventory) : RoomSystem
{
    const string Reward = "honey";

    public override void Start()
    {
        room.On(ClientMessageID.ClientActivitySignInReq, Client_Activity_SignIn_Req.Parser, (player, _) =>
        {
            bool isDue = IsDue(player);
            if (isDue)
            {
                // Storing today's day makes IsDue false, so a second request on the same day is
                // rejected.
                var record = RecordOf(player);
                (record.Day, record.Times) = (room.Day, record.Times + 1);
                inventory.GiveOrDrop(player, Reward, 1);
                player.Save();
            }
            player.Send(ServerMessageID.ServerActivitySignInRsp, new Server_Activity_SignIn_Rsp { Ret = isDue ? Done : Rejected });
        });
    }

    public override void Enter(Player player)
    {
        var record = RecordOf(player);
        // Day 0 marks a new record. Setting it to today means that nothing is due on the first
        // day.
        if (record.Day == 0)
            record.Day = room.Day;
        if (IsDue(player))
            player.Send(ServerMessageID.ServerActivitySignInInfo,
                new Server_Activity_SignIn_Info { SignInTimes = record.Times, OpenWindow = true });
    }

    /// <summary>
    /// Missed days don't add up: with a record of day 3 on day 7, one reward is due, and the record
    /// then jumps to 7.
    /// </summary>
    bool IsDue(Player player) => room.Day != RecordOf(player).Day;

    static SignInRecord RecordOf(Player player) => player.Role.Part<SignInRecord>("signIn");

    sealed class SignInRecord
    {
        /// <summary>The day of the last reward, or the character's first day.</summary>
        public int Day { get; set; }

        public int Times { get; set; }
    }
}
