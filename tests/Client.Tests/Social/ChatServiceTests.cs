using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;
using chat.base_define;
using chat.client;
using Engine;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>What the client's part of the chat service promises, with the sample service on the other side.</summary>
public sealed class ChatServiceTests
{
    const uint Channel = 5;

    [Fact]
    public void EachLineArrivesOnceHoweverOftenTheConnectionIsCut() => FreshClient.Run(static () =>
    {
        const int lines = 10_000;
        using var world = new ChatWorld(cuts: 200);
        var (ann, bob) = (world.Enter("Ann"), world.Enter("Bob"));
        int answers = 0;
        for (int i = 0; i < lines; i++)
        {
            Assert.True(i % 2 == 0
                ? ann.Client.Messages.SendPersonalMsgInfo(bob.Login.Uid, $"{i}", 0, _ => answers++, "", MsgType.KMsgTypeText)
                : ann.Client.Messages.SendChannelMsgInfo(Channel, "guild", $"{i}", _ => answers++, "", MsgType.KMsgTypeText));

            // Some are always on their way, but not more than a connection can carry in its short life.
            Headless.Until(() => i - bob.Heard.Count < 20);
        }
        Headless.Until(() => answers == lines && bob.Heard.Count >= lines);
        Assert.Equal(0, world.Line.CutsLeft);

        // In each conversation they come in order.
        Assert.Equal(Enumerable.Range(0, lines).Select(i => $"{i}").OrderBy(i => int.Parse(i) % 2), bob.Heard.OrderBy(i => int.Parse(i) % 2));
        Assert.Empty(ann.Heard);
    });

    [Fact]
    public void WhatAShortConnectionDidNotBringComesWithTheNext() => FreshClient.Run(static () =>
    {
        using var world = new ChatWorld(cuts: 0);
        var (ann, bob) = (world.Enter("Ann"), world.Invite("Bob"));
        bool isSaid = false;
        ann.Client.Messages.SendChannelMsgInfo(Channel, "guild", "here", _ => isSaid = true, "", MsgType.KMsgTypeText);
        Headless.Until(() => isSaid);
        Headless.Time.Advance(TimeSpan.FromHours(1).TotalSeconds);

        using (var line = world.Connect())
            LogInAndOut(line, bob);
        world.LogIn(bob);
        Headless.Until(() => bob.Heard.Count > 0);
        Assert.Equal(["here"], bob.Heard);
    });

    [Fact]
    public void WhatCouldNotBeSentBeforeTheGameEndedIsSentOnceByTheNext() => FreshClient.Run(static () =>
    {
        using var world = new ChatWorld(cuts: 0);
        var (ann, bob) = (world.Enter("Ann"), world.Enter("Bob"));
        ann.Client.Logout();
        ann.Client.Messages.SendPersonalMsgInfo(bob.Login.Uid, "later", 0, null, "", MsgType.KMsgTypeText);
        var (next, sent) = (world.Return(ann), new List<string>());
        next.Client.Messages.answered += (line, answer) => sent.Add($"{line.Data.Content} {answer.Status}");
        world.LogIn(next);
        Headless.Until(() => sent.Count > 0 && bob.Heard.Count > 0);
        Assert.Equal(["later KOk"], sent);

        // The first one still has it in mind, too.
        world.LogIn(ann);
        ann.Client.Messages.SendPersonalMsgInfo(bob.Login.Uid, "now", 0, null, "", MsgType.KMsgTypeText);
        Headless.Until(() => bob.Heard.Contains("now"));
        Assert.Equal(["later", "now"], bob.Heard);
    });

    /// <summary>The game ends before anybody has noticed that the line is dead.</summary>
    [Fact]
    public void WhatWasSaidOnADeadLineIsSentByTheNextGame() => FreshClient.Run(static () =>
    {
        using var world = new ChatWorld(cuts: 0);
        var (ann, bob) = (world.Enter("Ann"), world.Invite("Bob"));
        world.Line.Die();
        ann.Client.Messages.SendPersonalMsgInfo(bob.Login.Uid, "here", 0, null, "", MsgType.KMsgTypeText);
        var (next, isSent) = (world.Return(ann), false);
        next.Client.Messages.answered += (_, _) => isSent = true;
        world.LogIn(next);
        world.LogIn(bob);
        Headless.Until(() => isSent && bob.Heard.Count > 0);
        Assert.Equal(["here"], bob.Heard);
    });

    /// <summary>The service ends without a word, and begins anew with what is on the disk.</summary>
    [Fact]
    public void WhatIsConfirmedIsKeptAndSaidOnce() => FreshClient.Run(static () =>
    {
        using var world = new ChatWorld(cuts: 0);
        var (ann, bob) = (world.Invite("Ann"), world.Invite("Bob"));
        var said = new MsgInfo { Guid = "1", ToId = bob.Login.Uid, Data = new MsgData { Content = "here" } };
        var nobody = new MsgInfo { Guid = "2", ToId = "#" + new string('0', 300) + bob.Login.Uid[1..], Data = said.Data };
        MsgDataServerAck kept;
        using (var line = world.Connect())
        {
            line.GetStream().Write(NetStream.Write((int)CmdClientProtoId.KChatClientLoginReq, ann.Login));
            Assert.Equal(AckStatus.KParamError, Say(line, nobody).Status);
            kept = Say(line, said);
            Assert.Equal(AckStatus.KOk, kept.Status);
        }
        using var next = world.Succeed(ann);
        next.Block(ulong.Parse(bob.Login.Uid[1..]), ulong.Parse(ann.Login.Uid[1..]), isBlocked: true); // Too late.
        using (var line = new TcpClient("127.0.0.1", next.Port))
        {
            line.GetStream().Write(NetStream.Write((int)CmdClientProtoId.KChatClientLoginReq, ann.Login));
            Assert.Equal(kept, Say(line, said));
            line.GetStream().Write(NetStream.Write((int)CmdClientProtoId.KChatClientMsgHistoryReq, new MsgHistoryReq { CidUid = bob.Login.Uid, Num = 9 }));
            Assert.Equal("here", Assert.Single(Hear<MsgHistoryRsp>(line).DataList).Content);
        }
        bob.Login.Token = next.Expect(ulong.Parse(bob.Login.Uid[1..]));
        using var other = new TcpClient("127.0.0.1", next.Port);
        other.GetStream().Write(NetStream.Write((int)CmdClientProtoId.KChatClientLoginReq, bob.Login));
        Assert.Equal("here", Assert.Single(Hear<MsgInfoList>(other).DataList).Content);
    });

    [Fact]
    public void NothingIsKeptOfAChannelThatHasEnded() => FreshClient.Run(static () =>
    {
        using var world = new ChatWorld(cuts: 0);
        var (ann, bob) = (world.Invite("Ann"), world.Invite("Bob"));
        using var line = world.Connect();
        line.GetStream().Write(NetStream.Write((int)CmdClientProtoId.KChatClientLoginReq, ann.Login));
        var said = new MsgInfo { Guid = "1", ToType = Channel, ToId = "guild", Data = new MsgData { Content = "here" } };
        Assert.Equal(AckStatus.KOk, Say(line, said).Status);
        string kept = Assert.Single(world.Files);
        world.EndChannel();
        Assert.Equal(AckStatus.KOk, Say(line, new MsgInfo { Guid = "2", ToId = bob.Login.Uid, Data = said.Data }).Status);
        Assert.NotEqual(kept, Assert.Single(world.Files));
    });

    /// <summary>The clock was put back meanwhile.</summary>
    [Fact]
    public void AServiceThatBeginsAnewKnowsWhoHasLeftAndWhichLinesAreNew() => FreshClient.Run(static () =>
    {
        using var world = new ChatWorld(cuts: 0);
        var (ann, bob) = (world.Invite("Ann"), world.Invite("Bob"));
        var toAll = new MsgInfo { Guid = "1", ToType = Channel, ToId = "guild", Data = new MsgData { Content = "here" } };
        var toBob = new MsgInfo { Guid = "2", ToId = bob.Login.Uid, Data = toAll.Data };
        ulong last;
        using (var line = world.Connect())
        {
            line.GetStream().Write(NetStream.Write((int)CmdClientProtoId.KChatClientLoginReq, ann.Login));
            Assert.Equal(AckStatus.KOk, Say(line, toAll).Status);
            world.SendAway(ann);
            last = Say(line, toBob).Mid;
        }
        Headless.Time.Advance(-TimeSpan.FromHours(1).TotalSeconds);
        using var next = world.Succeed(ann);
        using (var line = new TcpClient("127.0.0.1", next.Port))
        {
            line.GetStream().Write(NetStream.Write((int)CmdClientProtoId.KChatClientLoginReq, ann.Login));
            toAll.Guid = toBob.Guid = "3";
            Assert.Equal(AckStatus.KNotInChannel, Say(line, toAll).Status);
            toBob.Guid = "4";
            Assert.True(Say(line, toBob).Mid > last);
        }
    });

    /// <summary>The clock was put back while he was away: what is said then has an earlier time than what he has heard.</summary>
    [Fact]
    public void WhoWasAwayHearsWhatWasSaidWhateverTheClockSays() => FreshClient.Run(static () =>
    {
        using var world = new ChatWorld(cuts: 0);
        var (ann, bob) = (world.Enter("Ann"), world.Invite("Bob"));
        using (var line = world.Connect())
        {
            var stream = line.GetStream();
            Headless.Time.Advance(TimeSpan.FromHours(2).TotalSeconds);
            stream.Write(NetStream.Write((int)CmdClientProtoId.KChatClientLoginReq, bob.Login));
            stream.Write(NetStream.Write((int)CmdClientProtoId.KChatClientMsgDataClientAck,
                new MsgDataClientAck { ToType = Channel, ToId = "guild", Mid = ulong.MaxValue }));
            stream.Write(NetStream.Write((int)CmdClientProtoId.KChatClientMsgHistoryReq, new MsgHistoryReq { ToType = Channel, CidUid = "guild" }));
            Hear<MsgHistoryRsp>(line);
        }
        Headless.Time.Advance(-TimeSpan.FromHours(1).TotalSeconds);
        bool isSaid = false;
        ann.Client.Messages.SendChannelMsgInfo(Channel, "guild", "here", _ => isSaid = true, "", MsgType.KMsgTypeText);
        Headless.Until(() => isSaid);
        world.LogIn(bob);
        Headless.Until(() => bob.Heard.Count > 0);
    });

    [Fact]
    public void WhoseLeavingWasLostHearsNothingMoreThereOnceHeIsElsewhere() => FreshClient.Run(static () =>
    {
        using var world = new ChatWorld(cuts: 0);
        var ann = world.Invite("Ann");
        world.Lead(ann, "home");
        using var line = world.Connect();
        line.GetStream().Write(NetStream.Write((int)CmdClientProtoId.KChatClientLoginReq, ann.Login));
        foreach (var (channel, status) in new[] { ("guild", AckStatus.KNotInChannel), ("home", AckStatus.KOk) })
            Assert.Equal(status, Say(line, new MsgInfo { Guid = channel, ToType = Channel, ToId = channel, Data = new MsgData { Content = "here" } }).Status);
    });

    /// <summary>Nobody had said anything there, so that the service began anew without knowing of him.</summary>
    [Fact]
    public void WhoBelongsToAChannelHearsWhatIsSaidBeforeHeIsThere() => FreshClient.Run(static () =>
    {
        using var world = new ChatWorld(cuts: 0);
        var (ann, bob) = (world.Invite("Ann"), world.Invite("Bob"));
        using var next = world.Succeed(ann);
        ulong[] members = [.. new[] { ann, bob }.Select(one => ulong.Parse(one.Login.Uid[1..]))];
        next.KeepOnly(Channel, new() { ["guild"] = members });
        using var line = new TcpClient("127.0.0.1", next.Port);
        line.GetStream().Write(NetStream.Write((int)CmdClientProtoId.KChatClientLoginReq, ann.Login));
        Assert.Equal(AckStatus.KOk, Say(line, new MsgInfo { Guid = "1", ToType = Channel, ToId = "guild", Data = new MsgData { Content = "here" } }).Status);
        bob.Login.Token = next.Expect(members[1]);
        using var other = new TcpClient("127.0.0.1", next.Port);
        other.GetStream().Write(NetStream.Write((int)CmdClientProtoId.KChatClientLoginReq, bob.Login));
        Assert.Equal("here", Assert.Single(Hear<MsgInfoList>(other).DataList).Content);
    });

    /// <summary>They may have talked about whether to take him.</summary>
    [Fact]
    public void WhoComesReadsNothingThatWasSaidBefore() => FreshClient.Run(static () =>
    {
        using var world = new ChatWorld(cuts: 0);
        var ann = world.Enter("Ann");
        Talker? eve = null;
        foreach (string content in new[] { "Shall we take Eve?", "Welcome!" })
        {
            bool isSaid = false;
            ann.Client.Messages.SendChannelMsgInfo(Channel, "guild", content, _ => isSaid = true, "", MsgType.KMsgTypeText);
            Headless.Until(() => isSaid);
            eve ??= world.Enter("Eve");
        }
        MsgHistoryRsp? said = null;
        eve!.Client.Messages.msgHistoryRspDelegate += list => said = list;
        eve.Client.Messages.GetHistoryChannelMsgInfo(Channel, "guild", 9);
        Headless.Until(() => said != null);
        Assert.Equal(["Welcome!"], said!.DataList.Select(line => line.Content));
    });

    [Fact]
    public void ALoginThatIsReadLateDrivesNobodyOut() => FreshClient.Run(static () =>
    {
        using var world = new ChatWorld(cuts: 0);
        var ann = world.Enter("Ann");
        ann.Client.Logout();
        using var givenUp = world.Connect();
        world.LogIn(ann);
        LogInAndOut(givenUp, ann);
        bool isSaid = false;
        ann.Client.Messages.SendChannelMsgInfo(Channel, "guild", "here", _ => isSaid = true, "", MsgType.KMsgTypeText);
        Headless.Until(() => isSaid);
    });

    [Fact]
    public void HoweverManyStrangersHaveWrittenAPlayerComesIn() =>
        FreshClient.Run(static () => AssertComesIn(strangers: 20, lines: 250, new string('語', 300), portrait: ""));

    /// <summary>He has the longest letters, and his portrait goes with each line.</summary>
    [Fact]
    public void HoweverMuchAStrangerHasWrittenAPlayerComesIn() => FreshClient.Run(static () => AssertComesIn(
        strangers: 1, lines: 1000, string.Concat(Enumerable.Repeat("語\u3099\u3099\u3099", 300)), portrait: new string('\u0001', 900)));

    [Fact]
    public void NobodyAloneFillsWhatStrangersHear() => FreshClient.Run(static () =>
    {
        const uint World = 65;
        using var world = new ChatWorld(cuts: 0);
        var ann = world.Invite("Ann");
        world.Lead(ann, "world", World);
        using var line = world.Connect();
        line.GetStream().Write(NetStream.Write((int)CmdClientProtoId.KChatClientLoginReq, ann.Login));
        var answers = Enumerable.Range(0, 300).Select(i => Say(line,
            new MsgInfo { Guid = $"{i}", ToType = World, ToId = "world", Data = new MsgData { Content = "Buy!" } }).Status).ToArray();
        Assert.All(answers[..20], static answer => Assert.Equal(AckStatus.KOk, answer));
        Assert.Contains(AckStatus.KTooQuick, answers);

        // Nor does he as another of his roles, whose line is still open.
        var sister = world.Invite("Sue", account: "Ann");
        world.Lead(sister, "world", World);
        using var next = world.Connect();
        next.GetStream().Write(NetStream.Write((int)CmdClientProtoId.KChatClientLoginReq, sister.Login));
        Assert.Equal(AckStatus.KTooQuick,
            Say(next, new MsgInfo { Guid = "1", ToType = World, ToId = "world", Data = new MsgData { Content = "Buy!" } }).Status);
    });

    /// <summary>A guild may take everybody.</summary>
    [Fact]
    public void NobodyDrivesOutWhatOthersHaveToldTheirGuild() => FreshClient.Run(static () =>
    {
        const int Lines = 400;
        using var world = new ChatWorld(cuts: 0);
        var (ann, eve, bob) = (world.Enter("Ann"), world.Enter("Eve"), world.Invite("Bob"));
        int said = 0;
        ann.Client.Messages.SendChannelMsgInfo(Channel, "guild", "We meet at eight.", _ => said++, "", MsgType.KMsgTypeText);
        Headless.Until(() => said == 1);
        for (int i = 0; i < Lines; i++)
            eve.Client.Messages.SendChannelMsgInfo(Channel, "guild", "Buy!", _ => said++, "", MsgType.KMsgTypeText);
        Headless.Until(() => said > Lines);
        world.LogIn(bob);
        Headless.Until(() => bob.Heard.Count > 0);
        Assert.Equal("We meet at eight.", bob.Heard[0]);
    });

    /// <summary>Everybody who was ever there would be written down with each line.</summary>
    [Fact]
    public void StrangersForgetWhoIsNoLongerInTheWorld() => FreshClient.Run(static () =>
    {
        const uint World = 65;
        using var world = new ChatWorld(cuts: 0);
        var (ann, bob) = (world.Invite("Ann"), world.Invite("Bob"));
        world.Lead(ann, "world", World);
        world.Lead(bob, "world", World);
        using var line = world.Connect();
        line.GetStream().Write(NetStream.Write((int)CmdClientProtoId.KChatClientLoginReq, ann.Login));
        Say(line, new MsgInfo { Guid = "1", ToType = World, ToId = "world", Data = new MsgData { Content = "Where is everybody?" } });
        string kept = Assert.Single(world.Files);
        Assert.Contains(bob.Login.Uid, File.ReadAllText(kept));
        world.KeepOnly(ann);
        Say(line, new MsgInfo { Guid = "2", ToType = World, ToId = "world", Data = new MsgData { Content = "Well then." } });
        Assert.DoesNotContain(bob.Login.Uid, File.ReadAllText(kept));
        world.KeepOnly();
        Headless.Until(() => world.Files.Length == 0);
    });

    [Fact]
    public void WhatIsSaidNearSomebodyWaitsUntilHisLineIsBack() => FreshClient.Run(static () =>
    {
        using var world = new Valleyless(Valleyless.Ann, Valleyless.Bob);
        using (Enter(world.Realm, 7001, out var before))
            before.Client.Logout();
        Headless.Until(() => world.Realm.Games[0].Peers.Count == 0);
        using (Enter(world.Realm, 7002, out var bob))
            SayNear(bob, "Where are you?");
        using (Enter(world.Realm, 7001, out var ann))
            Headless.Until(() => ann.Heard.Count > 0);
    });

    /// <summary>He could leave a room for the others, and go on listening.</summary>
    [Fact]
    public void NobodyListensWhomTheOthersDoNotSee() => FreshClient.Run(static () =>
    {
        using var world = new Valleyless(Valleyless.Ann, Valleyless.Bob);
        using var line = Enter(world.Realm, 7001, out var ann);
        using var other = Enter(world.Realm, 7002, out var bob);
        line.Say(ClientMessageID.ClientChangeWorldReq, new Client_Change_World_Req { Roomid = Realm.FirstRoom });
        Headless.Until(() => bob.Line.HasHeard(ServerMessageID.ServerCreatureDisappear));
        SayNear(bob, "Ann is a gossip");
        bob.Client.Messages.SendPersonalMsgInfo("#7001", "Where are you?", 0, null, "", MsgType.KMsgTypeText);
        Headless.Until(() => ann.Heard.Contains("Where are you?"));
        Assert.Single(ann.Heard);
        line.Say(ClientMessageID.ClientReadyNtf, new Client_Ready_Ntf());
        Headless.Until(() => ann.Heard.Contains("Ann is a gossip"));
    });

    /// <summary>Somebody still plays it elsewhere.</summary>
    [Fact]
    public void ADeletedRoleNeitherSpeaksNorHears() => FreshClient.Run(static () =>
    {
        using var world = new ChatWorld(cuts: 0);
        var (ann, bob) = (world.Invite("Ann"), world.Enter("Bob"));
        using var line = world.Connect();
        line.GetStream().Write(NetStream.Write((int)CmdClientProtoId.KChatClientLoginReq, ann.Login));
        Assert.Equal(LoginStatus.KDefault, Hear<LoginRsp>(line).Status);
        world.Delete(ann);
        Assert.Equal(NetStatus.KKicked, Hear<NetStatusClient>(line).Status);
        bool isSaid = false;
        bob.Client.Messages.SendChannelMsgInfo(Channel, "guild", "here", _ => isSaid = true, "", MsgType.KMsgTypeText);
        Headless.Until(() => isSaid);
        Assert.Equal(0, line.GetStream().Read(new byte[1]));
        using var next = world.Connect();
        next.GetStream().Write(NetStream.Write((int)CmdClientProtoId.KChatClientLoginReq, ann.Login));
        Assert.Equal(LoginStatus.KInvalid, Hear<LoginRsp>(next).Status);
    });

    [Fact]
    public void NothingWaitsForAServiceThatDoesNotAnswer() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        using var silent = new TcpListener(IPAddress.Loopback, 0);
        silent.Start();
        var client = new ChatClientManager();

        // An answer that is waited for until the client gives it up leaves such a line.
        var givenUp = new ConcurrentQueue<string>();
        Log.Written += (level, line) =>
        {
            if (level == LogLevel.Warning)
                givenUp.Enqueue(line);
        };
        for (int role = 1; role <= 10; role++)
        {
            client.AsyncLogin($"http://{silent.LocalEndpoint}/proxy", new LoginReq { Uid = ChatServer.UserOf((ulong)role) });
            using var question = silent.AcceptTcpClient();
            Assert.Equal('G', question.GetStream().ReadByte());
            Headless.Frame();
            client.Logout();
        }
        Assert.Empty(givenUp);
    });

    /// <summary>He stands in his room, and is in the chat.</summary>
    static Neighbour Enter(Realm realm, ulong role, out Talker talker)
    {
        var ears = new Ears();
        var line = Neighbour.Enter(realm, realm.Players.Find(role)!, ears);
        ears.Hear(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        string token = ears.Last(ServerMessageID.ServerChatTokenRsp, Server_Chat_Token_Rsp.Parser)!.ChatToken;
        talker = new Talker(new LoginReq { Uid = ChatServer.UserOf(role), Token = token }) { Line = ears };
        talker.Client.AsyncLogin(realm.Chat.Url + "/proxy", talker.Login);
        return line;
    }

    static void SayNear(Talker who, string what)
    {
        bool isSaid = false;
        who.Client.Messages.SendChannelMsgInfo(ChatServer.Near, Realm.FirstRoom, what, _ => isSaid = true, "", MsgType.KMsgTypeText);
        Headless.Until(() => isSaid);
    }

    /// <summary>His machine may be busy when he comes.</summary>
    static void AssertComesIn(int strangers, int lines, string text, string portrait)
    {
        using var world = new ChatWorld(cuts: 0);
        var (ann, friend) = (world.Invite("Ann"), world.Enter("Zoe"));
        int answers = 0;
        for (int stranger = 0; stranger < strangers; stranger++)
        {
            var other = world.Enter(new string((char)('A' + stranger), 4), portrait);
            for (int i = 0; i < lines; i++)
                Assert.True(other.Client.Messages.SendPersonalMsgInfo(ann.Login.Uid, text, 0, _ => answers++, "", MsgType.KMsgTypeText));
        }
        friend.Client.Messages.SendPersonalMsgInfo(ann.Login.Uid, "here", 0, _ => answers++, "", MsgType.KMsgTypeText);
        Headless.Until(() => answers == strangers * lines + 1);

        // The service has said all that it has to say before anything is read: it answers one login after the other.
        using var line = world.Connect();
        line.GetStream().Write(NetStream.Write((int)CmdClientProtoId.KChatClientLoginReq, ann.Login));
        Headless.AwaitOthers(() => line.Available > 0, () => "");
        world.Enter("Bob");
        Assert.Equal("here", Assert.Single(Hear<MsgInfoList>(line).DataList).Content);
        Assert.Equal(AckStatus.KOk, Say(line, new MsgInfo { Guid = "1", ToType = Channel, ToId = "guild", Data = new MsgData { Content = "hello" } }).Status);
    }

    static MsgDataServerAck Say(TcpClient line, MsgInfo what)
    {
        line.GetStream().Write(NetStream.Write((int)CmdClientProtoId.KChatClientMsgInfo, what));
        return Hear<MsgDataServerAck>(line);
    }

    /// <summary>The next message of that kind.</summary>
    static T Hear<T>(TcpClient line) where T : class
    {
        T? heard = null;
        var length = new byte[sizeof(ushort)];
        while (heard == null)
        {
            line.GetStream().ReadExactly(length);
            var frame = new byte[sizeof(ushort) + BitConverter.ToUInt16(length)];
            length.CopyTo(frame, 0);
            line.GetStream().ReadExactly(frame.AsSpan(sizeof(ushort)));
            NetStream.Read(frame, message => heard ??= message as T);
        }
        return heard;
    }

    /// <summary>Until the service has noticed both.</summary>
    static void LogInAndOut(TcpClient line, Talker who)
    {
        var stream = line.GetStream();
        stream.Write(NetStream.Write((int)CmdClientProtoId.KChatClientLoginReq, who.Login));
        line.Client.Shutdown(SocketShutdown.Send);
        stream.CopyTo(Stream.Null);
    }

    /// <summary>The sample service, reached through a line that is cut now and then.</summary>
    sealed class ChatWorld : IDisposable
    {
        readonly string folder = Directory.CreateTempSubdirectory("chat-").FullName;
        readonly PlayerBook players;
        readonly ChatServer server;
        readonly List<Talker> talkers = [];

        public ChatWorld(int cuts)
        {
            Headless.Prepare();
            players = new PlayerBook(folder);
            server = new ChatServer(players, Path.Combine(folder, "chat"), new ClientsTime());
            server.Start();
            Line = new CutLine(server.Port, cuts);
        }

        public CutLine Line { get; }

        /// <summary>One for each channel or talk.</summary>
        public string[] Files => Directory.GetFiles(Path.Combine(folder, "chat"));

        public Talker Enter(string name, string portrait = "")
        {
            var talker = Invite(name, portrait);
            LogIn(talker);
            return talker;
        }

        /// <summary>He belongs to the channel, and isn't there yet.</summary>
        /// <param name="account">By default one of the same name.</param>
        public Talker Invite(string name, string portrait = "", string? account = null)
        {
            ulong role = players.Create(account ?? name, new Role_Base_Info { Name = name, IconMd5 = portrait })!.Card.RoleId;
            server.Join(role, Channel, "guild");
            var talker = new Talker(new LoginReq { Uid = ChatServer.UserOf(role), Token = server.Expect(role) });
            talkers.Add(talker);
            return talker;
        }

        /// <summary>The same one, in a game that has begun anew.</summary>
        public Talker Return(Talker talker)
        {
            talkers.Add(new Talker(talker.Login));
            return talkers[^1];
        }

        /// <summary>He doesn't belong to the channel any more.</summary>
        public void SendAway(Talker talker) => server.Leave(RoleOf(talker), Channel, "guild");

        public void Lead(Talker talker, string channel, uint type = Channel) => server.JoinOnly(RoleOf(talker), type, channel);

        public void Delete(Talker talker)
        {
            Assert.True(players.Delete(players.Find(RoleOf(talker))!.Account, RoleOf(talker)));
            server.Forget(RoleOf(talker));
        }

        public void EndChannel() => server.KeepOnly(Channel, []);

        /// <summary>All others have left the world.</summary>
        public void KeepOnly(params Talker[] there) => server.KeepOnly(there.Select(RoleOf));

        public void LogIn(Talker talker)
        {
            talker.Client.AsyncLogin(Line.Url + "/proxy", talker.Login);
            Headless.Until(() => talker.Client.Status == ChatClientManager.ConnectStatus.Connect);
        }

        /// <summary>Another service, which knows only what this one has written down.</summary>
        public ChatServer Succeed(Talker who)
        {
            var next = new ChatServer(players, Path.Combine(folder, "chat"), new ClientsTime());
            next.Start();
            who.Login.Token = next.Expect(RoleOf(who));
            return next;
        }

        static ulong RoleOf(Talker talker) => ulong.Parse(talker.Login.Uid[1..]);

        /// <summary>To the service itself.</summary>
        public TcpClient Connect() => new("127.0.0.1", server.Port);

        public void Dispose()
        {
            foreach (var talker in talkers)
                talker.Client.Logout();
            Line.Dispose();
            server.Dispose();
            Directory.Delete(folder, recursive: true);
        }
    }

    sealed class Talker
    {
        public Talker(LoginReq login)
        {
            Login = login;
            Client.Messages.msgInfoDelegate += line => Heard.Add(line.Data.Content);
            Client.Messages.msgInfoListDelegate += list => Heard.AddRange(list.DataList.Select(line => line.Content));
        }

        public LoginReq Login { get; }

        public ChatClientManager Client { get; } = new();

        /// <summary>What the game server says to him.</summary>
        public Ears Line { get; init; } = new();

        public List<string> Heard { get; } = [];
    }
}
