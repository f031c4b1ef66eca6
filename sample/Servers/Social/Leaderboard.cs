using Google.Protobuf;
using Tovrin;

namespace Servers;

/// <summary>The leaderboard for achievements. Players can't change their score, but can hide their entry.</summary>
public sealed class Leaderboard
{
    // The only leaderboard, as numbered in the clients' table.
    const uint BoardId = 1;
    const ulong BoardInstance = 1;

    const uint Done = 0;
    const uint Rejected = 1;

    /// <summary>How many entries a client gets at most, even if it asks for all.</summary>
    const int MaxEntries = 50;

    readonly Realm realm;
    readonly Records<Entry> records;
    readonly Dictionary<ulong, Entry> entries = [];

    public Leaderboard(Realm realm, string kind)
    {
        this.realm = realm;
        records = new Records<Entry>(realm.Database, kind);
        foreach (var (key, entry) in records.All)
        {
            if (ulong.TryParse(key, out ulong role))
                entries[role] = entry;
        }
        var lobby = realm.Lobby;
        lobby.On(ClientMessageID.ClientUpdateRoleRankInfoReq, Client_Update_Role_RankInfo_Req.Parser,
            ServerMessageID.ServerUpdateRoleRankInfoRsp, Show);
        lobby.On(ClientMessageID.ClientDeleteRoleRankInfoReq, Client_Delete_Role_RankInfo_Req.Parser,
            ServerMessageID.ServerDeleteRoleRankInfoRsp, Hide);
        lobby.On(ClientMessageID.ClientQueryAllRankInfoReq, Client_Query_All_RankInfo_Req.Parser,
            ServerMessageID.ServerQueryAllRankInfoRsp, DescribeBoard);
    }

    /// <summary>Updates a character's score.</summary>
    /// <param name="time">When the last achievement was earned, in seconds since 1970.</param>
    public void SetScore(ulong role, int points, int time)
    {
        var entry = entries.GetValueOrDefault(role) ?? new Entry();
        if ((entry.Points, entry.Time) != (points, time))
            Save(role, entry with { Points = points, Time = time });
    }

    static bool IsKnown(uint template, ulong instance) => (template, instance) == (BoardId, BoardInstance);

    void Save(ulong role, Entry entry) => records.Save($"{role}", entries[role] = entry);

    /// <summary>With equal scores, the one who had it first is ranked higher.</summary>
    List<RankItem> SortedEntries()
    {
        var board = new List<RankItem>();
        foreach (var (role, entry) in entries.Where(entry => entry.Value is { IsHidden: false, Points: > 0 })
            .OrderByDescending(entry => entry.Value.Points).ThenBy(entry => entry.Value.Time))
        {
            if (realm.Players.Find(role)?.Card is not { } card)
                continue;
            board.Add(new RankItem
            {
                RankIndex = (uint)board.Count + 1,
                RoleId = $"{role}",
                SortFields = { entry.Points, -entry.Time },
                Props = new SuccessRankMsg
                {
                    PlayerName = card.Name, PlayerPhoto = card.IconMd5, SuccessPoint = entry.Points, SuccessTime = entry.Time,
                }.ToByteString(),
            });
        }
        return board;
    }

    Server_Update_Role_RankInfo_Rsp Show(RoleRecord role, Client_Update_Role_RankInfo_Req request) => new()
    {
        ErrorCode = Change(role, request.TemplateId, request.InstanceId, request.RoleId, isHidden: false) ? Done : Rejected,
        TemplateId = request.TemplateId,
        InstanceId = request.InstanceId,
        RoleId = request.RoleId,
        Status = request.Status,
    };

    Server_Delete_Role_RankInfo_Rsp Hide(RoleRecord role, Client_Delete_Role_RankInfo_Req request) => new()
    {
        ErrorCode = Change(role, request.TemplateId, request.InstanceId, request.RoleId, isHidden: true) ? Done : Rejected,
        TemplateId = request.TemplateId,
        InstanceId = request.InstanceId,
        RoleId = request.RoleId,
        Status = request.Status,
    };

    /// <returns>False if the request is about another character, or an unknown leaderboard.</returns>
    bool Change(RoleRecord role, uint template, ulong instance, string requestedRole, bool isHidden)
    {
        ulong id = role.Card.RoleId;
        if (!IsKnown(template, instance) || requestedRole != $"{id}")
            return false;
        Save(id, (entries.GetValueOrDefault(id) ?? new Entry()) with { IsHidden = isHidden });
        return true;
    }

    Server_Query_All_RankInfo_Rsp DescribeBoard(RoleRecord role, Client_Query_All_RankInfo_Req request)
    {
        bool isKnown = IsKnown(request.TemplateId, request.InstanceId);
        var board = isKnown ? SortedEntries() : [];
        string me = $"{role.Card.RoleId}";
        bool isHidden = entries.GetValueOrDefault(role.Card.RoleId)?.IsHidden == true;
        return new Server_Query_All_RankInfo_Rsp
        {
            ErrorCode = isKnown ? Done : Rejected,
            TemplateId = request.TemplateId,
            InstanceId = request.InstanceId,
            Status = request.Status,
            RankItems = { board.Take(MaxEntries) },

            // Without a score, an empty entry tells the client that the player isn't hidden.
            Me = board.Find(item => item.RoleId == me) ?? (isKnown && !isHidden ? new RankItem { RoleId = me } : null),
        };
    }

    /// <param name="Time">When the score was reached, in seconds since 1970.</param>
    /// <param name="IsHidden">Whether the player has hidden the entry.</param>
    sealed record Entry(int Points = 0, int Time = 0, bool IsHidden = false);
}
