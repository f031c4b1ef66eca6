/*
 * Plays chance evenings in which four players, each with one line to the lobby and one to a room
 * of the same realm, do things to each other. Evening.Do draws two persons and a deed, runs it,
 * and leaves in a field the check that must hold afterwards. Evening.Compare then asks Look again
 * and again until the four clients agree, each thing exists once and the check of the last deed
 * holds. Person sends the requests and keeps what its client was told, partly as answers and
 * partly as messages that come unasked.
 */
using System.Text.Json;
using Engine;
using Google.Protobuf;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>
/// Four players write to each other, and are friends, go together and found guilds as chance will have it. Whatever they do, what one
/// is told is so, all of them see the same, and nothing of what they have is lost or there twice.
/// </summary>
public sealed class CompanyByChanceTests
{
    [Fact]
    public void AllSeeTheSameWhateverTheyDo() => FreshClient.Run(static () =>
    {
        // Evening draws on no chance but the Random handed to Do. Each seed gets an Evening of its
        // own, with new records and new lines, so nothing is carried over from one seed to the
        // next.
        for (int seed = 1; seed <= 3; seed++)
            Chance.Play(seed, deeds: 60, static () => new Evening());
    });

    /// <summary>
    /// A refused deed is no failure here: its Do returns false, and its Then is not asked. Then may
    /// be asked many times for one deed, so it must only read what the persons know and change
    /// nothing.
    /// </summary>
    sealed class Evening : IEvening
    {
        /// <summary>What each of them has at first, and how letters number it.</summary>
        static readonly (string Name, string Thing, ulong Number)[] all = [("Ann", "axe", 128), ("Bob", "spade", 130), ("Cid", "lantern", 134), ("Dan", "bow", 136)];

        /// <summary>What one does about another, whether he is told that it is done, and what must be so then.</summary>
        static readonly (string Name, Func<Person, Person, bool> Do, Func<Person, Person, bool> Then)[] deeds =
        [
            ("wants to be a friend of", static (one, other) => one.Apply(other),
                static (one, other) => other.Applications.Contains(one.Id) && !one.Friends.Contains(other.Id)),
            ("becomes a friend of", static (one, other) =>
            {
                // There must be an application before one can agree to it. Its result is ignored,
                // because an earlier deed may have left the same application behind; the answer to
                // the agreement alone decides.
                other.Apply(one);
                return one.Ask(ClientMessageID.ClientAgreeApplicationReq, new Client_AgreeApplicationReq { Queryuid = $"{other.Id}" },
                    ServerMessageID.ServerAgreeApplicationRsp, Server_AgreeApplicationRsp.Parser).Res == ClientRspStatus.Success;
            }, static (one, other) => one.Friends.Contains(other.Id) && !one.Applications.Contains(other.Id)),
            ("is no longer a friend of", static (one, other) => one.Ask(
                ClientMessageID.ClientDeleteFriendReq, new Client_DeleteFriendReq { Queryuid = $"{other.Id}" },
                ServerMessageID.ServerDeleteFriendRsp, Server_DeleteFriendRsp.Parser).Res == ClientRspStatus.Success,
                static (one, other) => !other.Friends.Contains(one.Id)),
            ("blocks", static (one, other) => one.Ask(
                ClientMessageID.ClientAddBlockReq, new Client_AddBlockReq { Queryuid = $"{other.Id}" },
                ServerMessageID.ServerAddBlockRsp, Server_AddBlockRsp.Parser).Res != ClientRspStatus.AlreadyBlock,
                static (one, other) => !other.Friends.Contains(one.Id) && !one.Applications.Contains(other.Id)),
            ("no longer blocks", static (one, other) => one.Ask(
                ClientMessageID.ClientDeleteBlockReq, new Client_DeleteBlockReq { Queryuid = $"{other.Id}" },
                ServerMessageID.ServerDeleteBlockRsp, Server_DeleteBlockRsp.Parser).Res == ClientRspStatus.Success,
                static (_, _) => true),

            ("takes along", static (one, other) =>
            {
                // The team's id is known only from this answer, and the one invited must send the
                // same id back to confirm. The cast to int loses nothing, as the roles are 7001 to
                // 7004.
                var invitation = one.Ask(ClientMessageID.ClientInstanceTeamInviteReq, new Client_Instance_Team_Invite_Req { Inviteeid = (int)other.Id },
                    ServerMessageID.ServerInstanceTeamInviteRsp, Server_Instance_Team_Invite_Rsp.Parser);
                if (invitation.Ret != 0)
                    return false;
                // Once the invitation was accepted by the server, a refused confirmation is a
                // failure of the test and not merely a deed that can't be, hence the assertion in
                // place of a false.
                Assert.Equal(0, other.Ask(
                    ClientMessageID.ClientInstanceTeamInviteConfirmReq, new Client_Instance_Team_Invite_Confirm_Req { Teamid = invitation.Teamid, Confirm = 1 },
                    ServerMessageID.ServerInstanceTeamInviteConfirmRsp, Server_Instance_Team_Invite_Confirm_Rsp.Parser).Ret);
                return true;
            }, static (one, other) => one.Mates.Contains(other.Id)),
            ("goes his own way, not with", static (one, _) => one.Operate(what: 1), static (one, other) => one.Mates.Count == 0 && !other.Mates.Contains(one.Id)),
            ("ends the team, also for", static (one, _) => one.Operate(what: 2), static (one, other) => one.Mates.Count == 0 && !other.Mates.Contains(one.Id)),
            ("sends away", static (one, other) => one.Ask(
                ClientMessageID.ClientInstanceTeamKickMemberReq, new Client_Instance_Team_Kick_Member_Req { Memberid = (int)other.Id },
                ServerMessageID.ServerInstanceTeamKickMemberRsp, Server_Instance_Team_Kick_Member_Rsp.Parser).Ret == 0,
                static (one, other) => other.Mates.Count == 0 && !one.Mates.Contains(other.Id)),
            ("follows", static (one, other) => one.Ask(
                ClientMessageID.ClientInstanceTeamTransferMaster, new Client_Instance_Team_Transfer_Master { Toroleid = (int)other.Id },
                ServerMessageID.ServerInstanceTeamTransferMaster, Server_Instance_Team_Transfer_Master.Parser).Ret == 0,
                static (one, other) => one.Team?.Masterid == (int)other.Id),

            ("founds a guild, without", static (one, _) => one.AskGuild(GuildCode.CodeGuildCreate), static (one, _) => one.Guild is { Post: GuildPost.PostPresident }),
            ("wants into the guild of", static (one, other) => one.AskGuild(GuildCode.CodeGuildApply, other),
                static (one, other) => other.Guild?.Guild?.Apply.Player.Any(asking => asking.Roleid == (long)one.Id) == true),
            ("lets into his guild", static (one, other) =>
            {
                // The application goes to the guild that this person was last told of, or to guild
                // 0 if he has none. Whether it succeeds is left open, since it may have been made
                // before.
                other.AskGuild(GuildCode.CodeGuildApply, one);
                // Here AskGuild fills in the guild of the applicant, usually 0, so what counts in
                // this request is the code and the role it aims at.
                return one.AskGuild(GuildCode.CodeGuildApplyAgree, other);
            }, static (one, other) => one.Fellows.Contains(other.Id)),
            ("leaves his guild, and", static (one, _) => one.AskGuild(GuildCode.CodeGuildExit), static (one, other) => !other.Fellows.Contains(one.Id)),
            ("has no room in his guild for", static (one, other) => one.AskGuild(GuildCode.CodeGuildRemove, other), static (one, other) => !one.Fellows.Contains(other.Id)),
            ("leaves his post to", static (one, other) => one.AskGuild(GuildCode.CodeGuildAppoint, other), static (_, other) => other.Guild is { Post: GuildPost.PostPresident }),

            ("writes to", static (one, other) => one.Write(other), static (_, _) => true),
            ("writes to", static (one, other) => one.Write(other), static (_, _) => true),
            ("takes all out of his letters, also from", static (one, _) => one.AskPost(MailCode.CodeMailAttachments), static (_, _) => true),
            ("throws his letters away, also from", static (one, _) => one.AskPost(MailCode.CodeMailRemove), static (_, _) => true),
            ("loses his line, and comes back to", static (one, _) => one.Come(), static (_, _) => true),
        ];

        readonly Valleyless world;
        readonly Person[] people;
        /// <summary>
        /// Holds before the first deed, so that Look can be asked when nothing has been done yet.
        /// </summary>
        Func<bool> then = static () => true;

        public Evening()
        {
            // The place in the list gives the role number: Ann is 7001, Bob 7002, Cid 7003 and Dan
            // 7004. Each starts in the same room with one thing, which Look later counts.
            world = new Valleyless([.. all.Select(static (one, number) => ($"roles/{7001 + number}", $$"""
                {
                    "account": "{{one.Name}}", "card": { "roleId": "{{7001 + number}}", "name": "{{one.Name}}" }, "room": "meadow",
                    "belongings": { "bag": [ { "kind": "{{one.Thing}}", "place": 1 } ] }
                }
                """))]);
            // The world must stand before this, as each Person enters the realm in its
            // constructor. Find gives a record for each number, because the lines above wrote
            // them.
            people = [.. all.Select((_, number) => new Person(world.Realm, world.Realm.Players.Find(7001 + (ulong)number)!))];
        }

        public string Do(Random chance)
        {
            var one = people[chance.Next(people.Length)];
            // Nobody does a deed to himself. With Bob drawn as the first, the rest are Ann, Cid
            // and Dan, and a draw of 1 out of 0 to 2 gives Cid.
            var other = people.Where(known => known != one).ElementAt(chance.Next(people.Length - 1));
            // Writing stands twice in the table and is therefore drawn twice as often as any other
            // deed.
            var deed = deeds[chance.Next(deeds.Length)];
            bool isDone = deed.Do(one, other);
            // Kept as a function and not as a result, because the messages that make it true may
            // still be on their way. It replaces the check of the deed before.
            then = () => !isDone || deed.Then(one, other);
            return $"{one.Name} {deed.Name} {other.Name}{(isDone ? "" : ", which can't be")}";
        }

        public void Compare()
        {
            string? wrong = null;
            // The clients learn of a deed at different times, so a difference counts only if it
            // lasts. The last complaint is kept in the variable for the message of a failure.
            Headless.Until(() => (wrong = Look()) == null, "all see the same", () => wrong!);
        }

        public void Dispose()
        {
            // The persons go first, since their lines lead into the realm that belongs to the
            // world.
            foreach (var one in people)
                one.Dispose();
            world.Dispose();
        }

        /// <summary>
        /// Gives null if nothing is wrong, and otherwise a sentence about the first difference
        /// found.
        /// </summary>
        string? Look()
        {
            Headless.Frame(0.05); // what was in a letter is brought in the room's own time
            // All lists are fetched before any are compared; otherwise a new list of one person
            // would be held against an old one of another.
            foreach (var one in people)
                one.LookAround();
            foreach (var one in people)
            {
                foreach (var other in people)
                {
                    if (one.Friends.Contains(other.Id) != other.Friends.Contains(one.Id))
                        return $"only one of {one.Name} and {other.Name} is the other's friend";
                    // Mates is empty without a team, so finding the other there proves that one
                    // has a team. Equal sets then prove it for the other, and only after that are
                    // the two masters compared.
                    if (one.Mates.Contains(other.Id) && !(one.Mates.SetEquals(other.Mates) && one.Team!.Masterid == other.Team!.Masterid))
                        return $"{one.Name} and {other.Name} see different teams";
                    // Messages of Protobuf are equal when all their fields are, so members and
                    // applications must match too. The post stands outside the inner guild and may
                    // differ.
                    if (one.Fellows.Contains(other.Id) && !one.Guild!.Guild.Equals(other.Guild!.Guild))
                        return $"{one.Name} and {other.Name} see different guilds";
                }
            }
            foreach (var (_, thing, number) in all)
            {
                // A thing is in a bag or in a letter from which it has not been taken. If Ann
                // sends Bob her axe, her bag no longer counts, but 128 in his letter does: 0 + 1 =
                // 1. Between letter and bag the sum may be 0 for a while, and Look is asked again.
                int count = people.Count(one => one.Bag.ContainsKey(thing)) + people.Sum(one => one.Inside.Count(inside => inside == number));
                if (count != 1)
                    return $"there are {count} of {thing}";
            }
            return then() ? null : "what was said to be done isn't so";
        }
    }

    /// <summary>A player at the lobby and in the first room, and what his client shows him.</summary>
    sealed class Person : Ears, IDisposable
    {
        readonly Realm realm;
        readonly RoleRecord role;
        /// <summary>
        /// The lobby carries friends, guilds and letters, the room teams and chat. Both are null
        /// until the first Come and are replaced at each later one.
        /// </summary>
        Neighbour lobby = null!, room = null!;

        public Person(Realm realm, RoleRecord role)
        {
            (this.realm, this.role) = (realm, role);
            Come();
        }

        public ulong Id => role.Card.RoleId;

        public string Name => role.Card.Name;

        /// <summary>
        /// Changes only by messages in DealProtocol and by Operate; Come leaves it as it was.
        /// </summary>
        public TeamInfo_t? Team { get; private set; }

        public HashSet<ulong> Mates => [.. Team?.RoleIdList.Select(static member => member.RoleBaseInfo.RoleId) ?? []];

        public Server_Guild_Update_Rsp? Guild => Last(ServerMessageID.ServerGuildUpdateRsp, Server_Guild_Update_Rsp.Parser);

        public HashSet<ulong> Fellows => [.. Guild?.Guild?.Members.Members.Select(static member => (ulong)member.Roleid) ?? []];

        /// <summary>
        /// A snapshot that LookAround renews, unlike Team and Guild, which follow the messages as
        /// they come.
        /// </summary>
        public ulong[] Friends { get; private set; } = [];

        public ulong[] Applications { get; private set; } = [];

        /// <summary>What lies in his letters, as they number it.</summary>
        public ulong[] Inside { get; private set; } = [];

        public bool Come()
        {
            // The old lines are closed first, so the role is not there twice. The bag is emptied
            // with them, so that nothing known over the old lines counts as still there.
            Dispose();
            Bag.Clear();
            lobby = Neighbour.EnterLobby(realm, role, this);
            Await(ServerMessageID.ServerLoginFriendRsp, Server_LoginFriendRsp.Parser);
            room = Neighbour.Enter(realm, role, this);
            Await(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
            lobby.Say(ClientMessageID.ClientGuildRegister, new Client_Guild_Register { Roleid = (long)Id });
            return true;
        }

        /// <summary>
        /// The base class gets each frame as well, whatever is done with it here; without that,
        /// Hear, Last and All would miss the team messages.
        /// </summary>
        public override bool DealProtocol(ProtocolStruct frame)
        {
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
        /// The name of the request chooses the line: ClientInstanceTeamInviteReq holds
        /// "InstanceTeam" and goes to the room, as chat does, while ClientGuildReq goes to the
        /// lobby. A new request for the room must fit this condition.
        /// </summary>
        public T Ask<T>(ClientMessageID what, IMessage message, ServerMessageID answer, MessageParser<T> parser) where T : class, IMessage<T>
        {
            // Must come before the request is sent, or an answer to an earlier one could be taken
            // for this one's.
            Forget(answer);
            (what.ToString().Contains("InstanceTeam") || what == ClientMessageID.ClientChatNtf ? room : lobby).Say(what, message);
            return Hear(answer, parser);
        }

        public bool Apply(Person other) => Ask(ClientMessageID.ClientSendApplicationReq, new Client_SendApplicationReq { Queryuid = $"{other.Id}" },
            ServerMessageID.ServerSendApplicationRsp, Server_SendApplicationRsp.Parser).Res == ClientRspStatus.Success;

        /// <summary>He leaves his team, or ends it: clients then know by themselves that he has none.</summary>
        public bool Operate(int what)
        {
            bool isDone = Ask(ClientMessageID.ClientInstanceTeamOper, new Client_Instance_Team_Oper { Oper = what },
                ServerMessageID.ServerInstanceTeamOper, Server_Instance_Team_Oper.Parser).Ret == 0;
            if (isDone)
                Team = null;
            return isDone;
        }

        /// <summary>
        /// One form serves all the guild codes. The guild is that of the other person, or 0 if
        /// there is no other or he has none, and the president's post goes along even where nobody
        /// is appointed.
        /// </summary>
        public bool AskGuild(GuildCode what, Person? other = null) => Ask(ClientMessageID.ClientGuildReq, new Client_Guild_Req
        {
            Opcode = what, Guildname = "Friends of " + Name, Guildid = other?.Guild?.Guild?.Guildid ?? 0, Targetroleid = (long)(other?.Id ?? 0),
            Post = GuildPost.PostPresident,
        }, ServerMessageID.ServerGuildRsp, Server_Guild_Rsp.Parser).Errcode == GuildErrorCode.ErrGuildOk;

        /// <summary>With all that he has.</summary>
        public bool Write(Person other)
        {
            const int Sent = 85001;
            // Six is more than the four things with which the evening starts, so none of those is
            // left out when one person has them all.
            string letter = JsonSerializer.Serialize(new { to = other.Name, title = "For you", text = "", things = Bag.Values.Take(6) });
            return Ask(ClientMessageID.ClientChatNtf, new Client_Chat_Ntf { Content = letter }, ServerMessageID.ServerToastNtf, Server_Toast_Ntf.Parser).ToastId == Sent;
        }

        /// <summary>For all of his letters. Where nothing can be done, nothing is answered.</summary>
        public bool AskPost(MailCode what)
        {
            // Letters runs while the request is being put together, so the ids are those of the
            // letters there are now. Nothing is awaited afterwards; Look notices the effect later.
            lobby.Say(ClientMessageID.ClientSendMailReq, new Client_Send_Mail_Req { Code = what, Mailid = { Letters().Mail.Select(static letter => letter.MailId) } });
            return true;
        }

        public void LookAround()
        {
            Friends = [.. Ask(ClientMessageID.ClientGetFriendListReq, new Client_GetFriendListReq(),
                ServerMessageID.ServerGetFriendListRsp, Server_GetFriendListRsp.Parser).FriendList.Select(ulong.Parse)];
            Applications = [.. Ask(ClientMessageID.ClientGetApplicationListReq, new Client_GetApplicationListReq(),
                ServerMessageID.ServerGetApplicationListRsp, Server_GetApplicationListRsp.Parser).AppliedUIDList.Select(ulong.Parse)];
            var letters = Letters();
            // Mails and their contents come in separate lists, joined here by the mail's id.
            // Contents already taken are left out, or a thing would count both in the letter and
            // in the bag.
            Inside =
            [
                .. letters.Attachment.Where(things => letters.Mail.Any(letter => letter.MailId == things.MailId && !letter.IsAttachmentsGet))
                    .SelectMany(static things => things.Items).Select(static thing => thing.Itemid),
            ];
        }

        public void Dispose()
        {
            room?.Dispose();
            lobby?.Dispose();
        }

        /// <summary>
        /// Answers to other mail codes come under the same message id, so Hear could return a wrong
        /// one. This waits for an answer that bears the code of the list.
        /// </summary>
        Server_Rece_Mail_Rsp Letters()
        {
            Forget(ServerMessageID.ServerReceMailRsp);
            lobby.Say(ClientMessageID.ClientSendMailReq, new Client_Send_Mail_Req { Code = MailCode.CodeMailList });
            Server_Rece_Mail_Rsp? letters = null;
            Headless.Until(() => (letters = All(ServerMessageID.ServerReceMailRsp, Server_Rece_Mail_Rsp.Parser)
                .LastOrDefault(static told => told.Code == MailCode.CodeMailList)) != null);
            return letters!;
        }

        /// <summary>
        /// Forgets what it waited for; otherwise the next Come would find the old message and go on
        /// before the new line is ready.
        /// </summary>
        void Await<T>(ServerMessageID id, MessageParser<T> parser) where T : class, IMessage<T>
        {
            Hear(id, parser);
            Forget(id);
        }
    }
}
