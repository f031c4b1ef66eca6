using Google.Protobuf;
using Tovrin;

namespace Servers;

/// <summary>
/// The board of those who have achieved most. Players decide only whether others see them there, not what it says. Everything
/// happens on the lobby's turn, which the rooms ask for with <see cref="MessageServer.Post"/>.
/// </summary>
public sealed class Ranks
{
    // The one board that there is, as the clients' table numbers it.
    const uint Template = 1;
    const ulong Instance = 1;

    const uint Done = 0;
    const uint Refused = 1;

    /// <summary>So many are told to somebody who asks for all.</summary>
    const int Most = 50;

    readonly Realm realm;
    readonly RecordFolder<Entry> files;
    readonly Dictionary<ulong, Entry> entries = [];
    readonly HashSet<ulong> unsaved = [];

    public Ranks(Realm realm, string folder)
    {
        this.realm = realm;
        files = new RecordFolder<Entry>(folder);
        foreach (string name in files.Names)
        {
            if (ulong.TryParse(name, out ulong role) && files.Load(name) is { } entry)
                entries[role] = entry;
        }
        var lobby = realm.Lobby;
        lobby.Keeping += Keep;
        lobby.On(ClientMessageID.ClientUpdateRoleRankInfoReq, Client_Update_Role_RankInfo_Req.Parser,
            ServerMessageID.ServerUpdateRoleRankInfoRsp, Show);
        lobby.On(ClientMessageID.ClientDeleteRoleRankInfoReq, Client_Delete_Role_RankInfo_Req.Parser,
            ServerMessageID.ServerDeleteRoleRankInfoRsp, Hide);
        lobby.On(ClientMessageID.ClientQueryRoleRankInfoReq, Client_Query_Role_RankInfo_Req.Parser,
            ServerMessageID.ServerQueryRoleRankInfoRsp, (_, request) => Find(request));
        lobby.On(ClientMessageID.ClientQueryAllRankInfoReq, Client_Query_All_RankInfo_Req.Parser,
            ServerMessageID.ServerQueryAllRankInfoRsp, Tell);
    }

    /// <summary>So much has a role achieved.</summary>
    /// <param name="time">Of the last achievement, in seconds since 1970.</param>
    public void Note(ulong role, int points, int time)
    {
        var entry = entries.GetValueOrDefault(role) ?? new Entry();
        if ((entry.Points, entry.Time) != (points, time))
            Save(role, entry with { Points = points, Time = time });
    }

    static bool IsKnown(uint template, ulong instance) => (template, instance) == (Template, Instance);

    void Save(ulong role, Entry entry)
    {
        entries[role] = entry;
        unsaved.Add(role);
        Keep();
    }

    /// <summary>What can't be written now is tried again.</summary>
    void Keep() => AtomicFiles.Try("Who has achieved how much", () =>
    {
        foreach (ulong role in unsaved.ToArray())
        {
            files.Save($"{role}", entries[role]);
            unsaved.Remove(role);
        }
    });

    /// <summary>Who has achieved as much as another, but earlier, stands above him.</summary>
    List<RankItem> Board()
    {
        var board = new List<RankItem>();
        foreach (var (role, entry) in entries.Where(one => one.Value is { IsHidden: false, Points: > 0 })
            .OrderByDescending(one => one.Value.Points).ThenBy(one => one.Value.Time))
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

    Server_Update_Role_RankInfo_Rsp Show(RoleRecord role, Client_Update_Role_RankInfo_Req request)
    {
        uint before = PlaceIn(Board(), role);
        bool may = Change(role, request.TemplateId, request.InstanceId, request.RoleId, isHidden: false);
        var board = Board();
        return new Server_Update_Role_RankInfo_Rsp
        {
            ErrorCode = may ? Done : Refused,
            TemplateId = request.TemplateId,
            InstanceId = request.InstanceId,
            RoleId = request.RoleId,
            Status = request.Status,
            RankPos = PlaceIn(board, role),
            RankPosPrev = before,
            RankTotalSize = (uint)board.Count,
        };
    }

    Server_Delete_Role_RankInfo_Rsp Hide(RoleRecord role, Client_Delete_Role_RankInfo_Req request) => new()
    {
        ErrorCode = Change(role, request.TemplateId, request.InstanceId, request.RoleId, isHidden: true) ? Done : Refused,
        TemplateId = request.TemplateId,
        InstanceId = request.InstanceId,
        RoleId = request.RoleId,
        Status = request.Status,
    };

    /// <returns>False when it is about somebody else, or a board that isn't there.</returns>
    bool Change(RoleRecord role, uint template, ulong instance, string about, bool isHidden)
    {
        ulong id = role.Card.RoleId;
        if (!IsKnown(template, instance) || about != $"{id}")
            return false;
        Save(id, (entries.GetValueOrDefault(id) ?? new Entry()) with { IsHidden = isHidden });
        return true;
    }

    /// <returns>0: he isn't there.</returns>
    static uint PlaceIn(List<RankItem> board, RoleRecord role) => board.Find(item => item.RoleId == $"{role.Card.RoleId}")?.RankIndex ?? 0;

    /// <returns>Nobody, and a refusal, when that board isn't there.</returns>
    (uint Result, List<RankItem> Board) Open(uint template, ulong instance) =>
        IsKnown(template, instance) ? (Done, Board()) : (Refused, []);

    Server_Query_Role_RankInfo_Rsp Find(Client_Query_Role_RankInfo_Req request)
    {
        var (result, board) = Open(request.TemplateId, request.InstanceId);
        var (places, roles) = (request.RankPoss.ToHashSet(), request.RoleIds.ToHashSet());
        return new Server_Query_Role_RankInfo_Rsp
        {
            ErrorCode = result,
            TemplateId = request.TemplateId,
            InstanceId = request.InstanceId,
            Status = request.Status,
            RankItems = { board.Where(item => places.Contains(item.RankIndex)) },
            RoleIdItems = { board.Where(item => roles.Contains(item.RoleId)) },
            RankTotalSize = (uint)board.Count,
        };
    }

    Server_Query_All_RankInfo_Rsp Tell(RoleRecord role, Client_Query_All_RankInfo_Req request)
    {
        var (result, board) = Open(request.TemplateId, request.InstanceId);
        string me = $"{role.Card.RoleId}";
        bool isHidden = result == Refused || entries.GetValueOrDefault(role.Card.RoleId)?.IsHidden == true;
        return new Server_Query_All_RankInfo_Rsp
        {
            ErrorCode = result,
            TemplateId = request.TemplateId,
            InstanceId = request.InstanceId,
            Status = request.Status,
            RankItems = { board.Take(Most) },
            Me = board.Find(item => item.RoleId == me) ?? (isHidden ? null : new RankItem { RoleId = me }),
        };
    }

    /// <param name="Points">How much the role has achieved.</param>
    /// <param name="Time">Since when; in seconds since 1970.</param>
    /// <param name="IsHidden">Others don't see the role there.</param>
    sealed record Entry(int Points = 0, int Time = 0, bool IsHidden = false);
}
