/*
 * Lets four connected players act on each other at random and checks that their views agree and
 * that each of their four items still exists exactly once. SocialSession draws two players and a
 * table entry, runs its Do and keeps its Then as the expectation, which FindError tests after
 * comparing the players. ConnectedPlayer joins a lobby and a room connection that deliver to one
 * object. Its team and guild follow the messages that arrive, while friends, friend requests and
 * attachments change only in Refresh, so this must run before a comparison.
 */
using System.Text.Json;
using Engine;
using Google.Protobuf;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>
/// Four players write letters, become friends, and form teams and guilds at random. Whatever they do, the servers only report success if
/// the action has worked, everyone sees the same state, and no item is lost or duplicated.
/// </summary>
public sealed class RandomSocialTests
{
    [Fact]
    public void RandomSocialActions_KeepAllPlayersInSync() => FreshClient.Run(static () =>
    {
        // Fixed seeds make a failing course repeatable, and each call of the factory builds a new
        // world, so seeds share no state.
        for (int seed = 1; seed <= 3; seed++)
            RandomPlay.Run(seed, actions: 60, static () => new SocialSession());
    });

    sealed class SocialSession : IRandomSession
    {
        /// <summary>Each player's only item, and its id as an attachment of a letter.</summary>
        static readonly (string Name, string Item, ulong ItemId)[] startingItems = [("Ann", "axe", 128), ("Bob", "spade", 130), ("Cid", "lantern", 134), ("Dan", "bow", 136)];

        /// <summary>
        /// Actions of two players. In reports, Name stands between the names of the players. Do returns whether the servers report success.
        /// If they do, Then must become true.
        /// </summary>
        static readonly (string Name, Func<ConnectedPlayer, ConnectedPlayer, bool> Do, Func<ConnectedPlayer, ConnectedPlayer, bool> Then)[] actions =
        [
            ("sends a friend request to", static (player, other) => player.SendFriendRequest(other),
                static (player, other) => other.Applications.Contains(player.Id) && !player.Friends.Contains(other.Id)),
            ("accepts a friend request from", static (player, other) =>
            {
                // Sent first so that there can be a request to accept. Its result is ignored: the
                // answer to the acceptance alone decides whether the action is done.
                other.SendFriendRequest(player);
                return player.Request(ClientMessageID.ClientAgreeApplicationReq, new Client_AgreeApplicationReq { Queryuid = $"{other.Id}" },
                    ServerMessageID.ServerAgreeApplicationRsp, Server_AgreeApplicationRsp.Parser).Res == ClientRspStatus.Success;
            }, static (player, other) => player.Friends.Contains(other.Id) && !player.Applications.Contains(other.Id)),
            ("unfriends", static (player, other) => player.Request(
                ClientMessageID.ClientDeleteFriendReq, new Client_DeleteFriendReq { Queryuid = $"{other.Id}" },
                ServerMessageID.ServerDeleteFriendRsp, Server_DeleteFriendRsp.Parser).Res == ClientRspStatus.Success,
                static (player, other) => !other.Friends.Contains(player.Id)),
            ("blocks", static (player, other) => player.Request(
                ClientMessageID.ClientAddBlockReq, new Client_AddBlockReq { Queryuid = $"{other.Id}" },
                ServerMessageID.ServerAddBlockRsp, Server_AddBlockRsp.Parser).Res != ClientRspStatus.AlreadyBlock,
                static (player, other) => !other.Friends.Contains(player.Id) && !player.Applications.Contains(other.Id)),
            ("unblocks", static (player, other) => player.Request(
                ClientMessageID.ClientDeleteBlockReq, new Client_DeleteBlockReq { Queryuid = $"{other.Id}" },
                ServerMessageID.ServerDeleteBlockRsp, Server_DeleteBlockRsp.Parser).Res == ClientRspStatus.Success,
                static (_, _) => true),

            ("invites into the team", static (player, other) =>
            {
                var invitation = player.Request(ClientMessageID.ClientInstanceTeamInviteReq,
                    new Client_Instance_Team_Invite_Req { Inviteeid = (int)other.Id },
                    ServerMessageID.ServerInstanceTeamInviteRsp, Server_Instance_Team_Invite_Rsp.Parser);
                if (invitation.Ret != 0)
                    return false;
                // After an accepted invitation, joining must work too. A refusal at this point
                // contradicts the first answer, so it fails the test instead of counting as a
                // refused action.
                Assert.Equal(0, other.Request(
                    ClientMessageID.ClientInstanceTeamInviteConfirmReq, new Client_Instance_Team_Invite_Confirm_Req { Teamid = invitation.Teamid, Confirm = 1 },
                    ServerMessageID.ServerInstanceTeamInviteConfirmRsp, Server_Instance_Team_Invite_Confirm_Rsp.Parser).Ret);
                return true;
            }, static (player, other) => player.Teammates.Contains(other.Id)),
            ("leaves the team, seen by", static (player, _) => player.LeaveOrDisbandTeam(TeamOperation.Leave),
                static (player, other) => player.Teammates.Count == 0 && !other.Teammates.Contains(player.Id)),
            ("disbands the team, seen by", static (player, _) => player.LeaveOrDisbandTeam(TeamOperation.Disband),
                static (player, other) => player.Teammates.Count == 0 && !other.Teammates.Contains(player.Id)),
            ("kicks from the team", static (player, other) => player.Request(
                ClientMessageID.ClientInstanceTeamKickMemberReq, new Client_Instance_Team_Kick_Member_Req { Memberid = (int)other.Id },
                ServerMessageID.ServerInstanceTeamKickMemberRsp, Server_Instance_Team_Kick_Member_Rsp.Parser).Ret == 0,
                static (player, other) => other.Teammates.Count == 0 && !player.Teammates.Contains(other.Id)),
            ("makes team leader", static (player, other) => player.Request(
                ClientMessageID.ClientInstanceTeamTransferMaster, new Client_Instance_Team_Transfer_Master { Toroleid = (int)other.Id },
                ServerMessageID.ServerInstanceTeamTransferMaster, Server_Instance_Team_Transfer_Master.Parser).Ret == 0,
                static (player, other) => player.Team?.Masterid == (int)other.Id),

            ("founds a guild, seen by", static (player, _) => player.RequestFromGuild(GuildCode.CodeGuildCreate), static (player, _) =>
                player.Guild is { Post: GuildPost.PostPresident }),
            ("asks to join the guild of", static (player, other) => player.RequestFromGuild(GuildCode.CodeGuildApply, other),
                static (player, other) => other.Guild?.Guild?.Apply.Player.Any(asking => asking.Roleid == (long)player.Id) == true),
            ("accepts into the guild", static (player, other) =>
            {
                // Here other applies, so the guild id comes from player's guild and is 0 if there
                // is none. As with friend requests, just the second answer counts.
                other.RequestFromGuild(GuildCode.CodeGuildApply, player);
                return player.RequestFromGuild(GuildCode.CodeGuildApplyAgree, other);
            }, static (player, other) => player.GuildMembers.Contains(other.Id)),
            ("leaves the guild, seen by", static (player, _) => player.RequestFromGuild(GuildCode.CodeGuildExit), static (player, other) =>
                !other.GuildMembers.Contains(player.Id)),
            ("kicks from the guild", static (player, other) => player.RequestFromGuild(GuildCode.CodeGuildRemove, other), static (player, other) =>
                !player.GuildMembers.Contains(other.Id)),
            ("makes guild president", static (player, other) => player.RequestFromGuild(GuildCode.CodeGuildAppoint, other), static (_, other) =>
                other.Guild is { Post: GuildPost.PostPresident }),

            // Listed twice, so that players write more often than they do anything else.
            ("writes to", static (player, other) => player.SendLetter(other), static (_, _) => true),
            ("writes to", static (player, other) => player.SendLetter(other), static (_, _) => true),
            ("takes all attachments, seen by", static (player, _) => player.ChangeLetters(MailCode.CodeMailAttachments), static (_, _) => true),
            ("deletes all letters, seen by", static (player, _) => player.ChangeLetters(MailCode.CodeMailRemove), static (_, _) => true),
            ("reconnects, seen by", static (player, _) => player.LogIn(), static (_, _) => true),
        ];

        readonly TestRealm world;
        readonly ConnectedPlayer[] players;
        /// <summary>
        /// Then of the latest action. It starts as true for a check before the first action, and is
        /// replaced by the next action, which may rightly undo the last one.
        /// </summary>
        Func<bool> expectation = static () => true;

        public SocialSession()
        {
            // The position in startingItems gives the role id, from 7001 for Ann to 7004 for Dan.
            // The lookup below uses the same sum, so both must change together.
            world = new TestRealm([.. startingItems.Select(static (player, number) => ($"roles/{7001 + number}", $$"""
                {
                    "account": "{{player.Name}}", "card": { "roleId": "{{7001 + number}}", "name": "{{player.Name}}" }, "room": "meadow",
                    "belongings": { "bag": [ { "kind": "{{player.Item}}", "place": 1 } ] }
                }
                """))]);
            players = [.. startingItems.Select((_, number) => new ConnectedPlayer(world.Realm, world.Realm.Players.Find(7001 + (ulong)number)!))];
        }

        public string DoRandomAction(Random chance)
        {
            var player = players[chance.Next(players.Length)];
            // Leaves out the acting player. If Bob acts, Ann, Cid and Dan remain, and index 1 is
            // Cid. The order of the three draws is part of what a seed means, so swapping them
            // changes its course.
            var other = players.Where(candidate => candidate != player).ElementAt(chance.Next(players.Length - 1));
            var action = actions[chance.Next(actions.Length)];
            bool isDone = action.Do(player, other);
            // Then runs later, in FindError, once the players are refreshed. After a refusal the
            // condition is true, so just the general checks apply.
            expectation = () => !isDone || action.Then(player, other);
            return $"{player.Name} {action.Name} {other.Name}{(isDone ? "" : ", which is refused")}";
        }

        public void Check()
        {
            string? wrong = null;
            // Messages reach the players at different times, so a mismatch counts only if it
            // lasts. FindError is repeated until it returns null, and wrong keeps its latest
            // finding for the failure message.
            Headless.Until(() => (wrong = FindError()) == null, "everyone sees the same state", () => wrong!);
        }

        public void Dispose()
        {
            // The connections belong to the world's realm, so they are closed first.
            foreach (var player in players)
                player.Dispose();
            world.Dispose();
        }

        string? FindError()
        {
            Headless.Frame(0.05); // attachments are delivered on the room's ticks
            // Refreshes everybody before comparing. Inside the loop below, one player's new list
            // would meet another's old one.
            foreach (var player in players)
                player.Refresh();
            foreach (var player in players)
            {
                foreach (var other in players)
                {
                    if (player.Friends.Contains(other.Id) != other.Friends.Contains(player.Id))
                        return $"only one of {player.Name} and {other.Name} has the other as a friend";
                    // Each pair comes up in both orders, so a team that just one of two players
                    // sees is found from that player's side. The sets are compared first: if they
                    // are equal, other's set contains other, so other.Team is not null.
                    if (player.Teammates.Contains(other.Id) && !(player.Teammates.SetEquals(other.Teammates) && player.Team!.Masterid == other.Team!.Masterid))
                        return $"{player.Name} and {other.Name} see different teams";
                    // Protobuf messages are equal if their contents are, so both copies of the
                    // guild must agree in full, including open applications.
                    if (player.GuildMembers.Contains(other.Id) && !player.Guild!.Guild.Equals(other.Guild!.Guild))
                        return $"{player.Name} and {other.Name} see different guilds";
                }
            }
            foreach (var (_, item, itemId) in startingItems)
            {
                // While Ann's axe is attached to a letter, the bags give 0 and attachments with id
                // 128 give 1. After Bob takes it, it is 1 and 0. A sum of 0 means lost, and 2
                // duplicated.
                int count = players.Count(player => player.Bag.ContainsKey(item)) + players.Sum(player => player.AttachedItems.Count(attached => attached == itemId));
                if (count != 1)
                    return $"there are {count} of {item}";
            }
            return expectation() ? null : "the server reported success, but nothing has changed";
        }
    }

    /// <summary>A player who is connected to the lobby and the first room, with what the client would show.</summary>
    sealed class ConnectedPlayer : ReceivedMessages, IDisposable
    {
        readonly Realm realm;
        readonly RoleRecord role;
        RemotePlayer lobby = null!, room = null!;

        public ConnectedPlayer(Realm realm, RoleRecord role)
        {
            (this.realm, this.role) = (realm, role);
            LogIn();
        }

        public ulong Id => role.Card.RoleId;

        public string Name => role.Card.Name;

        /// <summary>
        /// Null without a team. Set by team syncs and cleared by a kick in DealProtocol, or by
        /// LeaveOrDisbandTeam.
        /// </summary>
        public TeamInfo_t? Team { get; private set; }

        /// <summary>
        /// Includes the player, as FindError expects teammates to have equal sets.
        /// </summary>
        public HashSet<ulong> Teammates => [.. Team?.RoleIdList.Select(static member => member.RoleBaseInfo.RoleId) ?? []];

        /// <summary>
        /// Taken from the latest update on each read. Null before the first one, and its inner
        /// Guild can be null as well, so GuildMembers checks both.
        /// </summary>
        public Server_Guild_Update_Rsp? Guild => Last(ServerMessageID.ServerGuildUpdateRsp, Server_Guild_Update_Rsp.Parser);

        public HashSet<ulong> GuildMembers => [.. Guild?.Guild?.Members.Members.Select(static member => (ulong)member.Roleid) ?? []];

        public ulong[] Friends { get; private set; } = [];

        public ulong[] Applications { get; private set; } = [];

        /// <summary>The ids of the attachments in the player's letters.</summary>
        public ulong[] AttachedItems { get; private set; } = [];

        public bool LogIn()
        {
            // Closes the old connections, if there are any, and then empties the bag, so that
            // items shown before the reconnect are not counted again.
            Dispose();
            Bag.Clear();
            lobby = RemotePlayer.EnterLobby(realm, role, this);
            // Removing the answer matters for the next login, which would otherwise find this one
            // and go on too early.
            AwaitAndClear(ServerMessageID.ServerLoginFriendRsp, Server_LoginFriendRsp.Parser);
            room = RemotePlayer.Enter(realm, role, this);
            AwaitAndClear(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
            lobby.Send(ClientMessageID.ClientGuildRegister, new Client_Guild_Register { Roleid = (long)Id });
            return true;
        }

        public override bool DealProtocol(ProtocolStruct frame)
        {
            // Handled on arrival because the order counts: a kick after a sync must leave Team
            // null. The frame goes on to the base class in each case.
            switch ((ServerMessageID)frame.protoId)
            {
                case ServerMessageID.ServerSyncInstanceTeam:
                    Team = Server_Sync_Instance_Team.Parser.ParseFrom(frame.Body.ToArray()).Team;
                    break;
                case ServerMessageID.ServerInstanceTeamKickMemberNtf:
                    Team = null;
                    break;
            }
            return base.DealProtocol(frame);
        }

        /// <summary>
        /// Chooses the connection by the name of the message id. ClientInstanceTeamInviteReq goes
        /// to the room, as does ClientChatNtf, and ClientGuildReq goes to the lobby. Another room
        /// message without InstanceTeam in its name needs its own exception.
        /// </summary>
        public T Request<T>(ClientMessageID id, IMessage message, ServerMessageID responseId, MessageParser<T> parser) where T : class, IMessage<T>
        {
            // Without this, Await could return the answer to an earlier request of the same type.
            Clear(responseId);
            (id.ToString().Contains("InstanceTeam") || id == ClientMessageID.ClientChatNtf ? room : lobby).Send(id, message);
            return Await(responseId, parser);
        }

        public bool SendFriendRequest(ConnectedPlayer other) =>
            Request(ClientMessageID.ClientSendApplicationReq, new Client_SendApplicationReq { Queryuid = $"{other.Id}" },
            ServerMessageID.ServerSendApplicationRsp, Server_SendApplicationRsp.Parser).Res == ClientRspStatus.Success;

        /// <summary>After this, clients remove the team from their data themselves.</summary>
        public bool LeaveOrDisbandTeam(int operation)
        {
            bool isDone = Request(ClientMessageID.ClientInstanceTeamOper, new Client_Instance_Team_Oper { Oper = operation },
                ServerMessageID.ServerInstanceTeamOper, Server_Instance_Team_Oper.Parser).Ret == 0;
            // A refusal leaves the player in the team, so Team stays. After success it must go
            // here, as Then expects no teammates.
            if (isDone)
                Team = null;
            return isDone;
        }

        /// <summary>
        /// Sends the same fields for each code. Without other, guild id and target are 0; if other
        /// has no guild, just the guild id is. Since Post is fixed, CodeGuildAppoint can only make
        /// presidents.
        /// </summary>
        public bool RequestFromGuild(GuildCode code, ConnectedPlayer? other = null) => Request(ClientMessageID.ClientGuildReq, new Client_Guild_Req
        {
            Opcode = code, Guildname = "Friends of " + Name, Guildid = other?.Guild?.Guild?.Guildid ?? 0, Targetroleid = (long)(other?.Id ?? 0),
            Post = GuildPost.PostPresident,
        }, ServerMessageID.ServerGuildRsp, Server_Guild_Rsp.Parser).Errcode == GuildErrorCode.ErrGuildOk;

        /// <summary>Attaches everything in the player's bag.</summary>
        public bool SendLetter(ConnectedPlayer other)
        {
            const int Sent = 85001;
            // An empty bag gives a letter without attachments. The limit of 6 is above the four
            // items of this world, so nothing is held back.
            string letter = JsonSerializer.Serialize(new { to = other.Name, title = "For you", text = "", things = Bag.Values.Take(6) });
            return Request(ClientMessageID.ClientChatNtf, new Client_Chat_Ntf { Content = letter },
                ServerMessageID.ServerToastNtf, Server_Toast_Ntf.Parser).ToastId == Sent;
        }

        /// <summary>Sends the request for all of the player's letters. The server only responds if something changes.</summary>
        public bool ChangeLetters(MailCode code)
        {
            // The request names letters by id, so the list is fetched first. Since no answer is
            // awaited, the effect shows in FindError: if deleting a letter destroyed an untaken
            // item, the count would be 0.
            lobby.Send(ClientMessageID.ClientSendMailReq, new Client_Send_Mail_Req { Code = code, Mailid = { Letters().Mail.Select(static letter => letter.MailId) } });
            return true;
        }

        public void Refresh()
        {
            Friends = [.. Request(ClientMessageID.ClientGetFriendListReq, new Client_GetFriendListReq(),
                ServerMessageID.ServerGetFriendListRsp, Server_GetFriendListRsp.Parser).FriendList.Select(ulong.Parse)];
            Applications = [.. Request(ClientMessageID.ClientGetApplicationListReq, new Client_GetApplicationListReq(),
                ServerMessageID.ServerGetApplicationListRsp, Server_GetApplicationListRsp.Parser).AppliedUIDList.Select(ulong.Parse)];
            var letters = Letters();
            // Leaves out attachments whose letter is marked as taken. Those items are in a bag
            // already, and would be counted twice.
            AttachedItems =
            [
                .. letters.Attachment.Where(attachment => letters.Mail.Any(letter => letter.MailId == attachment.MailId && !letter.IsAttachmentsGet))
                    .SelectMany(static attachment => attachment.Items).Select(static item => item.Itemid),
            ];
        }

        public void Dispose()
        {
            room?.Dispose();
            lobby?.Dispose();
        }

        Server_Rece_Mail_Rsp Letters()
        {
            // Request is not used here because it goes by message type alone. Other mail answers
            // can share this type, so the wait also looks at Code, and clearing first rules out an
            // old list.
            Clear(ServerMessageID.ServerReceMailRsp);
            lobby.Send(ClientMessageID.ClientSendMailReq, new Client_Send_Mail_Req { Code = MailCode.CodeMailList });
            Server_Rece_Mail_Rsp? letters = null;
            Headless.Until(() => (letters = All(ServerMessageID.ServerReceMailRsp, Server_Rece_Mail_Rsp.Parser)
                .LastOrDefault(static response => response.Code == MailCode.CodeMailList)) != null);
            return letters!;
        }

        void AwaitAndClear<T>(ServerMessageID id, MessageParser<T> parser) where T : class, IMessage<T>
        {
            Await(id, parser);
            Clear(id);
        }
    }
}
