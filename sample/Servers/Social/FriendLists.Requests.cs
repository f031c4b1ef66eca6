/*
 * Connects the lobby's messages about friends, likes, requests, blocks and invitations to the
 * methods that carry them out. Each registration names the client's message, its parser, the
 * response's id and a handler that gets the sender's role and returns the response. The handlers
 * mostly translate: ids travel as decimal text, and the rules and the saving are in the other
 * methods of the class. The constructor calls this last, after it has loaded the saved records.
 */
using Tovrin;

namespace Servers;

// The requests that clients can send.
public sealed partial class FriendLists
{
    void RegisterRequests(LobbyServer lobby)
    {
        // Clients request the friends in their own realm separately from those in other realms.
        lobby.On(ClientMessageID.ClientGetFriendListReq, Client_GetFriendListReq.Parser, ServerMessageID.ServerGetFriendListRsp,
            (role, _) => new Server_GetFriendListRsp
            {
                FriendList = { FriendsOf(role).Where(friend => InRealmOf(friend) == this).Select(friend => $"{friend.Card.RoleId}") },
            });
        // The exact complement of the previous list, so a friend is in one of the two and never in
        // both. Friends whose character no longer exists are in neither, because FriendsOf skips
        // them.
        lobby.On(ClientMessageID.ClientGetGlobalFriendListReq, Client_GetGlobalFriendListReq.Parser,
            ServerMessageID.ServerGetGlobalFriendListRsp, (role, _) => new Server_GetGlobalFriendListRsp
            {
                FriendList = { FriendsOf(role).Where(friend => InRealmOf(friend) != this).Select(friend => $"{friend.Card.RoleId}") },
            });
        // Asking has a side effect: SuggestionsFor marks the sender as linked, which makes the
        // sender a possible suggestion for others.
        lobby.On(ClientMessageID.ClientGetFriendChainReq, Client_GetFriendChainReq.Parser, ServerMessageID.ServerGetFriendChainRsp,
            (role, _) => new Server_GetFriendChainRsp { Friendlist = { SuggestionsFor(role).Select(id => new FriendInfo { RoleID = $"{id}" }) } });
        // A repeated like also returns Success, but is neither saved nor announced again.
        lobby.On(ClientMessageID.ClientThumbsUpReq, Client_ThumbsUpReq.Parser, ServerMessageID.ServerThumbsUpRsp,
            (role, request) => new Server_ThumbsUpRsp { Res = Like(role, request.Hisuid), Hisuid = request.Hisuid });
        // An unknown or unreadable id gives 0 likes rather than an error.
        lobby.On(ClientMessageID.ClientGetThumbsReq, Client_GetThumbsReq.Parser, ServerMessageID.ServerGetThumbsRsp,
            (_, request) => new Server_GetThumbsRsp
            {
                Hisuid = request.Hisuid, Thumbs = RoleOf(request.Hisuid) is { } other ? (ulong)RecordOf(other).Likes.Count : 0,
            });
        // The two lists are parallel: the id at a position belongs to the sender at the same
        // position. Both come from the same unchanged record, so their order agrees. The
        // application id is the time at which the request was sent, in Unix seconds.
        lobby.On(ClientMessageID.ClientGetApplicationListReq, Client_GetApplicationListReq.Parser,
            ServerMessageID.ServerGetApplicationListRsp, (role, _) => new Server_GetApplicationListRsp
            {
                AppliedUIDList = { ApplicationsTo(role).Keys.Select(other => $"{other}") },
                ApplicationIDList = { ApplicationsTo(role).Values },
            });
        // Also parallel lists, here of blocked characters and the times when they were blocked.
        lobby.On(ClientMessageID.ClientGetBlockedListReq, Client_GetBlockedListReq.Parser, ServerMessageID.ServerGetBlockedListRsp,
            (role, _) => new Server_GetBlockedListRsp
            {
                BlockList = { BlockedBy(role).Select(other => $"{other.Key}") }, BlockTimestamp = { BlockedBy(role).Select(other => other.Value) },
            });
        lobby.On(ClientMessageID.ClientQueryRoleInfoByUidreq, Client_QueryRoleInfoByUIDReq.Parser,
            ServerMessageID.ServerQueryRoleInfoByUidrsp, Describe);
        lobby.On(ClientMessageID.ClientQueryUidbyNameReq, Client_QueryUIDByNameReq.Parser,
            ServerMessageID.ServerQueryUidbyNameRsp, Find);
        lobby.On(ClientMessageID.ClientSendApplicationReq, Client_SendApplicationReq.Parser,
            ServerMessageID.ServerSendApplicationRsp,
            (role, request) => new Server_SendApplicationRsp { Res = SendRequest(role, request.Queryuid), Queryuid = request.Queryuid });
        // Only the other character's id decides which request is accepted. The application id is
        // just returned to the client, here and when declining.
        lobby.On(ClientMessageID.ClientAgreeApplicationReq, Client_AgreeApplicationReq.Parser,
            ServerMessageID.ServerAgreeApplicationRsp, (role, request) => new Server_AgreeApplicationRsp
            {
                Res = AcceptRequest(role, request.Queryuid), Queryuid = request.Queryuid, ApplicationID = request.ApplicationID,
            });
        // The result is Success even if there is no such request, as happens when a client sends
        // this after accepting.
        lobby.On(ClientMessageID.ClientDeleteApplicationReq, Client_DeleteApplicationReq.Parser,
            ServerMessageID.ServerDeleteApplicationRsp, (role, request) => new Server_DeleteApplicationRsp
            {
                Res = DeclineRequest(role, request.Queryuid), Queryuid = request.Queryuid, ApplicationID = request.ApplicationID,
            });
        lobby.On(ClientMessageID.ClientDeleteFriendReq, Client_DeleteFriendReq.Parser, ServerMessageID.ServerDeleteFriendRsp,
            (role, request) => new Server_DeleteFriendRsp { Res = EndFriendship(role, request.Queryuid), Queryuid = request.Queryuid });
        // Blocking also drops a pending request from the other character and ends the friendship,
        // so the result may be NotFriend although the block was made.
        lobby.On(ClientMessageID.ClientAddBlockReq, Client_AddBlockReq.Parser, ServerMessageID.ServerAddBlockRsp, Block);
        lobby.On(ClientMessageID.ClientDeleteBlockReq, Client_DeleteBlockReq.Parser, ServerMessageID.ServerDeleteBlockRsp,
            (role, request) => new Server_DeleteBlockRsp { Res = Unblock(role, request.Queryuid), Queryuid = request.Queryuid });
        // These are the maximum sizes, not the current ones. Only the one for friends depends on
        // the character's level.
        lobby.On(ClientMessageID.ClientGetListInfoReq, Client_GetListInfoReq.Parser, ServerMessageID.ServerGetListInfoRsp,
            (role, _) => new Server_GetListInfoRsp
            {
                FriendListSize = MaxFriendsOf(role), BlockListSize = Limits.Instance.BlockedPlayers, ApplicationListSize = Limits.Instance.FriendRequests,
            });
        // Success means only that the invitation was added. The guest's answer reaches the host
        // later, through Reply.
        lobby.On(ClientMessageID.ClientInviteFriendReq, Client_InviteFriendReq.Parser, ServerMessageID.ServerInviteFriendRsp, Invite);
        // Here the sender is the guest, and the id in the request is the host's. Reply takes the
        // pending invitation away, so a second answer to it gets NoUid.
        lobby.On(ClientMessageID.ClientInviteAck, Client_InviteAck.Parser, ServerMessageID.ServerInviteReplyAckRsp,
            (role, request) => new Server_InviteReplyAckRsp { Res = Reply(role, request) });
    }
}
