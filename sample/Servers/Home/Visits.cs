using Tovrin;

namespace Servers;

/// <summary>Guests of a home hear whose it is and can say that they like it. Its owner hears of them, also when he wasn't there.</summary>
sealed class Visits : Subject
{
    const int MostKept = 30;
    const int IsNew = 1;
    const int Came = 1;
    const int Left = 0;

    readonly Room room;
    readonly VisitsRecord record;

    public Visits(Room room)
    {
        this.room = room;
        record = room.Record.Part<VisitsRecord>("visits");
        room.On(ClientMessageID.ClientGetHomeLogReq, Client_Get_HomeLog_Req.Parser, (player, _) => TellLog(player));
        room.On(ClientMessageID.ClientAddHomeLikeReq, Client_Add_Home_Like_Req.Parser, Like);
    }

    public override void Enter(Player player)
    {
        if (!player.IsGuest)
        {
            TellLog(player);
            foreach (var visit in record.Log)
                visit.IsKnown = true;
            return;
        }
        var card = player.Role.Card;
        record.Log.Add(new Visit
        {
            Name = card.Name, Level = card.Level, Time = DateTimeOffset.UtcNow.ToUnixTimeSeconds(), IsKnown = TellOwner(player, Came),
        });
        if (record.Log.Count > MostKept)
            record.Log.RemoveAt(0);
        TellHost(player);
    }

    public override void Leave(Player player)
    {
        if (player.IsGuest)
            TellOwner(player, Left);
    }

    void Like(Player player, Client_Add_Home_Like_Req request)
    {
        bool isNew = player.IsGuest && record.Likes.Add(player.Role.Card.RoleId);
        player.Send(ServerMessageID.ServerAddHomeLikeRsp, new Server_Add_Home_Like_Rsp { Err = isNew ? 0 : 1 });
        if (isNew)
            TellHost(player);
    }

    /// <returns>False when he isn't there.</returns>
    bool TellOwner(Player guest, int status)
    {
        var owner = room.Players.FirstOrDefault(player => !player.IsGuest);
        owner?.Send(ServerMessageID.ServerVisitorJoinLeaveHome, new Server_Visitor_Join_Leave_Home
        {
            Status = status, Name = guest.Role.Card.Name, Objid = (int)guest.Number,
        });
        return owner != null;
    }

    void TellHost(Player guest)
    {
        if (room.Realm.Players.Find(room.Owner)?.Card is not { } host)
            return;
        guest.Send(ServerMessageID.ServerAlterList, new Server_Alter_List
        {
            Hostroleid = (int)room.Owner, Hostname = host.Name, Avatar = host.IconMd5, Lv = host.Level,
            Like = record.Likes.Contains(guest.Role.Card.RoleId), Liketimes = record.Likes.Count,
        });
    }

    void TellLog(Player player) => player.Send(ServerMessageID.ServerGetVisitorList, new Server_Get_Visitor_List
    {
        Popularity = record.Likes.Count,
        Visitors =
        {
            record.Log.Select(visit => new Visitor_List
            {
                Name = visit.Name, Lv = visit.Level, Time = (int)visit.Time, Type = visit.IsKnown ? 0 : IsNew,
            }),
        },
    });

    sealed class VisitsRecord
    {
        public List<Visit> Log { get; init; } = [];

        /// <summary>Roles that like the home.</summary>
        public HashSet<ulong> Likes { get; init; } = [];
    }

    sealed class Visit
    {
        public required string Name { get; init; }

        public int Level { get; init; }

        /// <summary>Seconds since 1970.</summary>
        public long Time { get; init; }

        /// <summary>The owner has heard of it.</summary>
        public bool IsKnown { get; set; }
    }
}
