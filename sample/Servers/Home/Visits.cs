using Tovrin;

namespace Servers;

/// <summary>
/// Guests learn who owns the home, and can like it. The owner sees who was there and what they took, even after being offline.
/// </summary>
sealed class Visits(Room room, Structures structures, Elf elf, Prosperity prosperity) : RoomSystem
{
    const int MaxLogEntries = 30;

    /// <summary>A text id in the client's tables.</summary>
    const int OwnerIsAway = 85030;

    // The client's codes for entries of the log.
    const int KnownEntry = 0;
    const int NewVisit = 1;
    const int NewTheft = 2;

    // The client's codes for the setting that decides who can visit: the setting itself, and its values.
    const uint VisitorSetting = 2;
    const int AllFriends = 0;
    const int Nobody = 1;

    readonly VisitsRecord record = room.Record.Part<VisitsRecord>("visits");

    public override void Start()
    {
        room.On(ClientMessageID.ClientGetHomeLogReq, Client_Get_HomeLog_Req.Parser, (player, _) => SendLog(player), fromGuests: false);
        room.On(ClientMessageID.ClientAddHomeLikeReq, Client_Add_Home_Like_Req.Parser, Like);
        room.IsClosed = record.IsClosed;
        room.On(ClientMessageID.ClientSetVisitHomeAttr, Client_Set_VisitHome_Attr.Parser, (player, request) =>
        {
            room.IsClosed = record.IsClosed = request.VisitAttr == Nobody;
            room.Realm.Friends.CancelInvitationsOf(room.Owner);
            room.Save();
            SendAccess(player);
        }, fromGuests: false);
    }

    public override void Enter(Player player)
    {
        if (!player.IsGuest)
        {
            SendPopularity(player);
            SendAccess(player);

            // The owner meets guests who are still here. Only the others were there "while you were away".
            foreach (var visit in record.Log)
                visit.IsKnown |= visit.Took == "" && room.Players.Any(guest => guest.Role.Card.Name == visit.Name);
            SendNews(player);
            return;
        }
        bool isNewVisit = !Doors.IsPassing(player);
        bool isOwnerAtHome = isNewVisit && Doors.NotifyOwner(room, player, Doors.GuestJoined);
        if (isNewVisit)
            LogVisit(player, item: "", isKnown: isOwnerAtHome);
        if (DescribeHost(player) is not { } host)
            return;
        if (isNewVisit && !isOwnerAtHome)
            player.ShowMessage(OwnerIsAway, host.Hostname);
        host.List.Add(from structure in structures.All where structure.Kind.Yield != null select (int)structure.Id);
        player.Send(ServerMessageID.ServerAlterList, host);
    }

    /// <summary>Logs a theft, and shows it to the owner if they are at home.</summary>
    public void LogTheft(Player guest, string item)
    {
        LogVisit(guest, item, isKnown: false);
        if (Owner is { } owner)
            SendNews(owner);
    }

    Player? Owner => room.Players.FirstOrDefault(player => !player.IsGuest);

    /// <param name="item">The stolen item; empty if the guest has just arrived.</param>
    /// <param name="isKnown">Whether the owner was notified.</param>
    void LogVisit(Player guest, string item, bool isKnown)
    {
        var card = guest.Role.Card;

        // Guests who come and go repeatedly have a single entry.
        if (item == "" && record.Log is [.., { Took: "" } last] && last.Name == card.Name)
            record.Log.Remove(last);
        record.Log.Add(new Visit
        {
            Name = card.Name, Avatar = card.IconMd5, Frame = guest.Role.HeadFrame, Level = card.Level,
            Time = (long)room.UnixTime, Took = item, IsKnown = isKnown,
        });
        if (record.Log.Count > MaxLogEntries)
            record.Log.RemoveAt(0);
    }

    void Like(Player player, Client_Add_Home_Like_Req request)
    {
        bool isNew = player.IsGuest && record.Likes.Add(player.RoleId);
        player.Send(ServerMessageID.ServerAddHomeLikeRsp, new Server_Add_Home_Like_Rsp { Err = isNew ? Done : Rejected });
        if (!isNew)
            return;
        room.Save();
        if (DescribeHost(player) is { } host)
            player.Send(ServerMessageID.ServerAlterList, host);
        foreach (var other in room.Players)
            SendPopularity(other);
    }

    void SendPopularity(Player player) => player.Send(ServerMessageID.ServerUpdatePopularity, new Server_Update_Popularity
    {
        Value = record.Likes.Count, Liketimes = record.Likes.Count, Elf = elf.HasGiftFor(player), Elftimes = elf.GiftsLeft,
    });

    void SendAccess(Player owner) => owner.Send(ServerMessageID.ServerHomeActivity, new Server_Home_Activity
    {
        Activities =
        {
            new Server_Home_Activity.Types.ActivityInfo
            {
                ActivityType = VisitorSetting, ActivityConfig = $"{(record.IsClosed ? Nobody : AllFriends)}",
            },
        },
    });

    /// <returns>Null if the owner was deleted meanwhile.</returns>
    Server_Alter_List? DescribeHost(Player guest) => room.Realm.Players.Find(room.Owner) is not { Card: var card } host ? null
        : new Server_Alter_List
        {
            Hostroleid = (int)room.Owner, Hostname = card.Name, Avatar = card.IconMd5, Avatarbox = host.HeadFrame, Lv = card.Level,
            Homelv = HomeProgress.Of(room).Level, Homeprosper = prosperity.Value,
            Like = record.Likes.Contains(guest.RoleId), Liketimes = record.Likes.Count,
            Elf = elf.HasGiftFor(guest), Elftimes = elf.GiftsLeft,
        };

    void SendNews(Player owner)
    {
        SendLog(owner);
        foreach (var visit in record.Log)
            visit.IsKnown = true;
    }

    void SendLog(Player player) => player.Send(ServerMessageID.ServerGetVisitorList, new Server_Get_Visitor_List
    {
        Popularity = record.Likes.Count,
        Visitors =
        {
            record.Log.Select(visit => new Visitor_List
            {
                Name = visit.Name, Avatar = visit.Avatar, Avatarbox = visit.Frame, Lv = visit.Level,
                Time = (int)visit.Time, Type = visit.IsKnown ? KnownEntry : visit.Took == "" ? NewVisit : NewTheft,
                Paras = { visit.Took == "" ? [] : [new Para_List { Para = (int)ItemKind.OfSaved(visit.Took).Id, Value = 1 }] },
            }),
        },
    });

    sealed class VisitsRecord
    {
        public List<Visit> Log { get; init; } = [];

        public bool IsClosed { get; set; }

        /// <summary>The characters who like the home.</summary>
        public HashSet<ulong> Likes { get; init; } = [];
    }

    sealed class Visit
    {
        public required string Name { get; init; }

        // The guest's looks at that time.
        public string Avatar { get; init; } = "";

        public int Frame { get; init; }

        /// <summary>The kind of item that was stolen; empty if it was only a visit.</summary>
        public string Took { get; init; } = "";

        public int Level { get; init; }

        /// <summary>In seconds since 1970.</summary>
        public long Time { get; init; }

        /// <summary>Whether the owner has seen it.</summary>
        public bool IsKnown { get; set; }
    }
}
