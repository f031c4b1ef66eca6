/*
 * Tests chat clients and bare connections against a sample service that runs in the same process.
 * ServiceUnderTest holds the database, the service and a proxy, through which real clients log in
 * and whose connections can be cut; Connect goes round the proxy. Where a test needs exact control
 * over requests, it writes frames itself with RequestLogin, Send and Receive instead of using a
 * client. StartSuccessor saves the data and starts a second service on it, which stands for a
 * restart, and gives out a new token, because logins need one from the service they go to. Tests
 * at the level of the game use a TestRealm and the helper Enter instead.
 */
using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;
using chat.base_define;
using chat.client;
using Engine;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>Tests the client's side of the chat against the sample service.</summary>
public sealed class ChatServiceTests
{
    /// <summary>The type of guild channels. Tests use the channel with the id "guild".</summary>
    const uint GuildChannel = 5;

    /// <summary>The ids of <see cref="TestRealm.Ann"/> and <see cref="TestRealm.Bob"/>.</summary>
    const ulong Ann = 7001, Bob = 7002;

    /// <summary>
    /// Ann sends 10,000 lines, half of them to Bob and half to the guild, while the proxy cuts the
    /// connections 200 times. Each line must be answered once, and Bob must get each once.
    /// </summary>
    [Fact]
    public void LinesOverBreakingConnections_ArriveOnceAndInOrder() => FreshClient.Run(static () =>
    {
        const int lines = 10_000;
        using var service = new ServiceUnderTest(cuts: 200);
        var (ann, bob) = (service.AddOnlineMember("Ann"), service.AddOnlineMember("Bob"));
        int answers = 0;
        for (int i = 0; i < lines; i++)
        {
            Assert.True(i % 2 == 0
                ? ann.Client.Messages.SendText(bob.Login.Uid, $"{i}", _ => answers++)
                : ann.Client.Messages.SendTextToChannel(GuildChannel, "guild", $"{i}", _ => answers++));

            // Keep some lines in flight, but no more than a short connection can carry.
            Headless.Until(() => i - bob.Received.Count < 20);
        }
        // Waits for at least as many lines as were sent, not exactly as many, so that a duplicate
        // doesn't block the wait but shows up in the comparison below.
        Headless.Until(() => answers == lines && bob.Received.Count >= lines);
        // All cuts must have happened, or the test would have shown less than it claims.
        Assert.Equal(0, service.Proxy.CutsLeft);

        // The lines keep their order within each conversation: the even ones are private, the odd ones were said in the guild.
        Assert.Equal(Enumerable.Range(0, lines).Select(i => $"{i}").OrderBy(i => int.Parse(i) % 2), bob.Received.OrderBy(i => int.Parse(i) % 2));
        // The service doesn't send a speaker's own lines back, not even those in the guild.
        Assert.Empty(ann.Received);
    });

    [Fact]
    public void ClientDisconnectedByTheService_Reconnects() => FreshClient.Run(static () =>
    {
        using var service = new ServiceUnderTest(cuts: 0);
        var ann = service.AddOnlineMember("Ann");
        service.Proxy.SendToClients(
            NetStream.Write((int)CmdClientProtoId.KChatClientNetStatusClient, new NetStatusClient { Status = NetStatus.KDisconnect })!);
        // The status alone could still be that of the first connection, so the proxy must also
        // have accepted a second one.
        Headless.Until(() => service.Proxy.Accepted == 2 && ann.Client.Status == ChatClientManager.ConnectStatus.Connect);
    });

    [Fact]
    public void LineMissedByAShortConnection_ArrivesOverTheNextConnection() => FreshClient.Run(static () =>
    {
        using var service = new ServiceUnderTest(cuts: 0);
        // Bob belongs to the guild but isn't connected yet, so the line has to wait for him at the
        // service.
        var (ann, bob) = (service.AddOnlineMember("Ann"), service.AddMember("Bob"));
        bool isSent = false;
        ann.Client.Messages.SendTextToChannel(GuildChannel, "guild", "here", _ => isSent = true);
        Headless.Until(() => isSent);
        Headless.Time.Advance(TimeSpan.FromHours(1).TotalSeconds); // The line is older than the short connection.

        // Bob disconnects without waiting for the line.
        using (var connection = service.Connect())
            LogInAndOut(connection, bob);
        // The short connection took the line off the service's hands without any confirmation from
        // Bob, so the service has to send it again here.
        service.LogIn(bob);
        Headless.Until(() => bob.Received.Count > 0);
        Assert.Equal(["here"], bob.Received);
    });

    [Fact]
    public void LineUnsentWhenTheGameCloses_IsSentOnceWhenItRestarts() => FreshClient.Run(static () =>
    {
        using var service = new ServiceUnderTest(cuts: 0);
        var (ann, bob) = (service.AddOnlineMember("Ann"), service.AddOnlineMember("Bob"));
        // Ann is logged out when she sends, so the line can only go into her client's queue.
        ann.Client.Logout();
        ann.Client.Messages.SendText(bob.Login.Uid, "later");
        // The new client has the same login as the old one but no shared objects, so it can only
        // know the line from what the old one saved.
        var (next, sent) = (service.RestartGame(ann), new List<string>());
        next.Client.Messages.answered += (line, response) => sent.Add($"{line.Data.Content} {response.Status}");
        service.LogIn(next);
        Headless.Until(() => sent.Count > 0 && bob.Received.Count > 0);
        Assert.Equal(["later KOk"], sent);

        // The first client still has the line in its queue, too.
        service.LogIn(ann);
        // Serves as a marker: lines of a conversation arrive in order, so a second 'later' from
        // the old client's queue would reach Bob before 'now'.
        ann.Client.Messages.SendText(bob.Login.Uid, "now");
        Headless.Until(() => bob.Received.Contains("now"));
        Assert.Equal(["later", "now"], bob.Received);
    });

    /// <summary>The game closes before it has noticed that the connection is dead.</summary>
    [Fact]
    public void LineSentOnADeadConnection_IsSentAgainWhenTheGameRestarts() => FreshClient.Run(static () =>
    {
        using var service = new ServiceUnderTest(cuts: 0);
        var (ann, bob) = (service.AddOnlineMember("Ann"), service.AddMember("Bob"));
        // From here on the connection seems alive to Ann's client but carries nothing, so the line
        // stays unanswered.
        service.Proxy.GoSilent();
        ann.Client.Messages.SendText(bob.Login.Uid, "here");
        // The old client isn't logged out, as a game that is closed suddenly wouldn't do that
        // either.
        var (next, isSent) = (service.RestartGame(ann), false);
        next.Client.Messages.answered += (_, _) => isSent = true;
        service.LogIn(next);
        service.LogIn(bob);
        Headless.Until(() => isSent && bob.Received.Count > 0);
        Assert.Equal(["here"], bob.Received);
    });

    /// <summary>The service crashes and restarts with the saved data.</summary>
    [Fact]
    public void ConfirmedLine_SurvivesACrashWithoutDuplicates() => FreshClient.Run(static () =>
    {
        using var service = new ServiceUnderTest(cuts: 0);
        var (ann, bob) = (service.AddMember("Ann"), service.AddMember("Bob"));
        // The Guid marks a line as the same one when it is sent again. A client would choose it by
        // itself, so the test writes the messages directly.
        var line = new MsgInfo { Guid = "1", ToId = bob.Login.Uid, Data = new MsgData { Content = "here" } };

        // Bob's id with leading zeros.
        var lineToInvalidId = new MsgInfo { Guid = "2", ToId = "#" + new string('0', 300) + bob.Login.Uid[1..], Data = line.Data };
        MsgDataServerAck response;
        using (var connection = service.Connect())
        {
            RequestLogin(connection, ann);
            Assert.Equal(AckStatus.KParamError, Send(connection, lineToInvalidId).Status);
            response = Send(connection, line);
            Assert.Equal(AckStatus.KOk, response.Status);
        }
        // The first service isn't shut down in an orderly way, so its successor has to manage with
        // what the database saved.
        using var next = service.StartSuccessor(ann);
        next.HasBlocked = static (_, _) => true; // Bob has blocked Ann, but only after the line was accepted.
        using (var connection = new TcpClient("127.0.0.1", next.Port))
        {
            RequestLogin(connection, ann);
            // Protobuf messages are equal if all their fields are. The repeated line thus gets the
            // same number as before, and the block doesn't turn the earlier approval into a
            // refusal.
            Assert.Equal(response, Send(connection, line));
            connection.GetStream().Write(NetStream.Write((int)CmdClientProtoId.KChatClientMsgHistoryReq, new MsgHistoryReq { CidUid = bob.Login.Uid, Num = 9 }));
            Assert.Equal("here", Assert.Single(Receive<MsgHistoryRsp>(connection).DataList).Content);
        }
        // Tokens come from the service itself, and so far the successor has given one only to Ann.
        service.Run(() => bob.Login.Token = next.AllowLogin(ServiceUnderTest.RoleOf(bob)));
        using var other = new TcpClient("127.0.0.1", next.Port);
        RequestLogin(other, bob);
        Assert.Equal("here", Assert.Single(Receive<MsgInfoList>(other).DataList).Content);
    });

    [Fact]
    public void ChannelWithoutMembers_LeavesNoRecord() => FreshClient.Run(static () =>
    {
        using var service = new ServiceUnderTest(cuts: 0);
        var (ann, bob) = (service.AddMember("Ann"), service.AddMember("Bob"));
        using var connection = service.Connect();
        RequestLogin(connection, ann);
        var line = new MsgInfo { Guid = "1", ToType = GuildChannel, ToId = "guild", Data = new MsgData { Content = "here" } };
        Assert.Equal(AckStatus.KOk, Send(connection, line).Status);
        // The line creates the only record so far, which is that of the guild channel.
        string record = Assert.Single(service.Records);
        service.RemoveFromChannel(ann);
        service.RemoveFromChannel(bob);
        // A private line makes a record of its own, so the list doesn't end up empty. The single
        // record left must then be this one and not the guild's.
        Assert.Equal(AckStatus.KOk, Send(connection, new MsgInfo { Guid = "2", ToId = bob.Login.Uid, Data = line.Data }).Status);
        Assert.NotEqual(record, Assert.Single(service.Records));
    });

    /// <summary>The system clock was set back before the restart.</summary>
    [Fact]
    public void RestartedService_KnowsWhoHasLeftAndNumbersNewLinesHigher() => FreshClient.Run(static () =>
    {
        using var service = new ServiceUnderTest(cuts: 0);
        var (ann, bob) = (service.AddMember("Ann"), service.AddMember("Bob"));
        var toAll = new MsgInfo { Guid = "1", ToType = GuildChannel, ToId = "guild", Data = new MsgData { Content = "here" } };
        var toBob = new MsgInfo { Guid = "2", ToId = bob.Login.Uid, Data = toAll.Data };
        ulong last;
        using (var connection = service.Connect())
        {
            RequestLogin(connection, ann);
            Assert.Equal(AckStatus.KOk, Send(connection, toAll).Status);
            // Ann leaves after her line to the guild, so the successor must learn from the saved
            // data that she is no longer a member.
            service.RemoveFromChannel(ann);
            last = Send(connection, toBob).Mid;
        }
        // The successor starts with a clock one hour behind the time of the last line. Numbers
        // taken from the clock alone would be lower than that line's.
        Headless.Time.Advance(-TimeSpan.FromHours(1).TotalSeconds);
        using var next = service.StartSuccessor(ann);
        using (var connection = new TcpClient("127.0.0.1", next.Port))
        {
            RequestLogin(connection, ann);
            // With the old Guid the service would take the line for a repetition and give the
            // earlier answer again, which was KOk.
            toAll.Guid = "3";
            Assert.Equal(AckStatus.KNotInChannel, Send(connection, toAll).Status);
            toBob.Guid = "4";
            Assert.True(Send(connection, toBob).Mid > last);
        }
    });

    /// <summary>The clock is set back while Bob is offline: the next line has an earlier time than the last one that he received.</summary>
    [Fact]
    public void OfflineMember_GetsMissedLinesEvenIfTheClockWasSetBack() => FreshClient.Run(static () =>
    {
        using var service = new ServiceUnderTest(cuts: 0);
        var (ann, bob) = (service.AddOnlineMember("Ann"), service.AddMember("Bob"));
        using (var connection = service.Connect())
        {
            var stream = connection.GetStream();
            // Bob confirms at two hours after the start. The clock then goes back by one, so Ann's
            // line is said at one hour, an hour before his confirmation.
            Headless.Time.Advance(TimeSpan.FromHours(2).TotalSeconds);
            RequestLogin(connection, bob);

            // Bob confirms that he has received everything up to now. The service has handled that when it responds to the next request.
            stream.Write(NetStream.Write((int)CmdClientProtoId.KChatClientMsgDataClientAck,
                new MsgDataClientAck { ToType = GuildChannel, ToId = "guild", Mid = ulong.MaxValue }));
            stream.Write(NetStream.Write(
                (int)CmdClientProtoId.KChatClientMsgHistoryReq, new MsgHistoryReq { ToType = GuildChannel, CidUid = "guild" }));
            Receive<MsgHistoryRsp>(connection);
        }
        Headless.Time.Advance(-TimeSpan.FromHours(1).TotalSeconds);
        bool isSent = false;
        ann.Client.Messages.SendTextToChannel(GuildChannel, "guild", "here", _ => isSent = true);
        Headless.Until(() => isSent);
        service.LogIn(bob);
        // It is enough that something arrives: if the service went by the time or by the confirmed
        // number as it stands, Bob would wait here in vain.
        Headless.Until(() => bob.Received.Count > 0);
    });

    [Fact]
    public void PlayerInANewChannel_IsRemovedFromThePreviousOne() => FreshClient.Run(static () =>
    {
        using var service = new ServiceUnderTest(cuts: 0);
        var ann = service.AddMember("Ann");
        // Ann is in 'guild' since AddMember. Moving to another channel of the same type has to end
        // that membership.
        service.MoveToChannel(ann, "home");
        using var connection = service.Connect();
        RequestLogin(connection, ann);
        foreach (var (channel, status) in new[] { ("guild", AckStatus.KNotInChannel), ("home", AckStatus.KOk) })
        {
            // The channel's name is also the Guid, so the two lines differ and the second isn't
            // taken for a repetition of the first.
            var line = new MsgInfo { Guid = channel, ToType = GuildChannel, ToId = channel, Data = new MsgData { Content = "here" } };
            Assert.Equal(status, Send(connection, line).Status);
        }
    });

    /// <summary>Nothing had been said in the channel when the service restarted.</summary>
    [Fact]
    public void MemberWhoHasYetToConnect_GetsEarlierLines() => FreshClient.Run(static () =>
    {
        using var service = new ServiceUnderTest(cuts: 0);
        var (ann, bob) = (service.AddMember("Ann"), service.AddMember("Bob"));
        // Starts before anyone speaks, so the successor has to know from the saved data that Bob
        // belongs to the channel, though he has never logged in.
        using var next = service.StartSuccessor(ann);
        using var connection = new TcpClient("127.0.0.1", next.Port);
        RequestLogin(connection, ann);
        var line = new MsgInfo { Guid = "1", ToType = GuildChannel, ToId = "guild", Data = new MsgData { Content = "here" } };
        Assert.Equal(AckStatus.KOk, Send(connection, line).Status);
        service.Run(() => bob.Login.Token = next.AllowLogin(ServiceUnderTest.RoleOf(bob)));
        using var other = new TcpClient("127.0.0.1", next.Port);
        RequestLogin(other, bob);
        Assert.Equal("here", Assert.Single(Receive<MsgInfoList>(other).DataList).Content);
    });

    /// <summary>Older records of conversations contain the lines.</summary>
    [Fact]
    public void LinesInOlderRecords_AreKept() => FreshClient.Run(static () =>
    {
        using var service = new ServiceUnderTest(cuts: 0);
        var (ann, bob) = (service.AddMember("Ann"), service.AddMember("Bob"));
        // Writes a record in the older form, in which the line with the number 5 lies within the
        // conversation and nobody has heard it yet.
        service.WriteRecord($"{GuildChannel} guild", $$"""
            {
                "type": {{GuildChannel}}, "id": "guild", "heard": { "{{ann.Login.Uid}}": 0, "{{bob.Login.Uid}}": 0 },
                "lines": [{ "mid": "5", "fromUid": "{{ann.Login.Uid}}", "content": "here" }], "called": { "5": "1" }
            }
            """);
        // The first successor reads the old record and ends. The second is started from what was
        // saved after that, so Bob's line has to survive the conversion and another restart.
        service.StartSuccessor(ann).Dispose();
        using var next = service.StartSuccessor(bob);
        // The text must have moved out of the records of conversations, so the line that Bob gets
        // below comes from elsewhere.
        Assert.DoesNotContain(service.Records, static record => record.Contains("here"));
        using var connection = new TcpClient("127.0.0.1", next.Port);
        RequestLogin(connection, bob);
        Assert.Equal("here", Assert.Single(Receive<MsgInfoList>(connection).DataList).Content);
    });

    /// <summary>The members may have discussed whether to accept the new one.</summary>
    [Fact]
    public void NewMember_CannotReadEarlierLines() => FreshClient.Run(static () =>
    {
        using var service = new ServiceUnderTest(cuts: 0);
        var ann = service.AddOnlineMember("Ann");
        ChatUser? eve = null;
        // Eve joins between the two lines: the first round creates her after its line is
        // confirmed, and the second keeps her.
        foreach (string content in new[] { "Shall we take Eve?", "Welcome!" })
        {
            bool isSent = false;
            ann.Client.Messages.SendTextToChannel(GuildChannel, "guild", content, _ => isSent = true);
            Headless.Until(() => isSent);
            eve ??= service.AddOnlineMember("Eve");
        }
        MsgHistoryRsp? history = null;
        eve!.Client.Messages.msgHistoryRspDelegate += list => history = list;
        // Asks for up to 9 lines, more than were said, so the limit can't be what hides the first
        // one.
        eve.Client.Messages.GetHistoryChannelMsgInfo(GuildChannel, "guild", 9);
        Headless.Until(() => history != null);
        Assert.Equal(["Welcome!"], history!.DataList.Select(line => line.Content));
    });

    /// <summary>Ann has two connections. The service reads the login from the newer one first.</summary>
    [Fact]
    public void LoginReadLate_DoesNotReplaceANewerOne() => FreshClient.Run(static () =>
    {
        using var service = new ServiceUnderTest(cuts: 0);
        var ann = service.AddOnlineMember("Ann");
        ann.Client.Logout();
        // Connects before Ann's client does but logs in after it, which makes this the older
        // connection with the later login.
        using var earlierConnection = service.Connect();
        service.LogIn(ann);
        LogInAndOut(earlierConnection, ann);

        // Ann can still write on the newer connection.
        bool isSent = false;
        ann.Client.Messages.SendTextToChannel(GuildChannel, "guild", "here", _ => isSent = true);
        // If the older connection had taken over the login, and then ended, no answer would come
        // here.
        Headless.Until(() => isSent);
    });

    /// <summary>
    /// 5,000 lines of 900 bytes each wait for the player, as each of the 300 characters takes three
    /// bytes in UTF-8. That is about 4.5 MB of text.
    /// </summary>
    [Fact]
    public void PlayerWithMessagesFromManyStrangers_CanLogIn() =>
        FreshClient.Run(static () => AssertCanLogIn(strangers: 20, lines: 250, new string('語', 300), portrait: ""));

    /// <summary>Each character of the text takes as many bytes as possible, and the sender's portrait goes with each line.</summary>
    [Fact]
    public void PlayerWithLongMessagesFromOneStranger_CanLogIn() => FreshClient.Run(static () => AssertCanLogIn(
        strangers: 1, lines: 310, string.Concat(Enumerable.Repeat("語\u3099\u3099\u3099", 300)), portrait: new string('\u0001', 900)));

    [Fact]
    public void SpammerInTheWorldChannel_IsSlowedDown() => FreshClient.Run(static () =>
    {
        const uint World = 65;
        using var service = new ServiceUnderTest(cuts: 0);
        var ann = service.AddMember("Ann");
        service.MoveToChannel(ann, "world", World);
        using var connection = service.Connect();
        RequestLogin(connection, ann);
        // ToArray sends the lines one after the other, and each Send waits for its answer, so the
        // answers are in the order of the lines.
        var answers = Enumerable.Range(0, 300).Select(i => Send(connection,
            new MsgInfo { Guid = $"{i}", ToType = World, ToId = "world", Data = new MsgData { Content = "Buy!" } }).Status).ToArray();
        // The first 20 must pass, so that ordinary talk isn't slowed down. Where exactly the limit
        // lies after that is left open.
        Assert.All(answers[..20], static answer => Assert.Equal(AckStatus.KOk, answer));
        Assert.Contains(AckStatus.KTooQuick, answers);
    });

    /// <summary>Otherwise, everyone who was ever online would be saved with each line.</summary>
    [Fact]
    public void WorldChannel_ForgetsOfflinePlayers() => FreshClient.Run(static () =>
    {
        const uint World = 65;
        using var service = new ServiceUnderTest(cuts: 0);
        var (ann, bob) = (service.AddMember("Ann"), service.AddMember("Bob"));
        service.MoveToChannel(ann, "world", World);
        service.MoveToChannel(bob, "world", World);
        using var connection = service.Connect();
        RequestLogin(connection, ann);
        Send(connection, new MsgInfo { Guid = "1", ToType = World, ToId = "world", Data = new MsgData { Content = "Where is everybody?" } });
        // Bob has never connected, but he was moved to the channel, so the record still names him.
        Assert.Contains(bob.Login.Uid, Assert.Single(Saved()));
        service.KeepOnline(ann);
        // Another line is said so that the record is written anew, now without Bob.
        Send(connection, new MsgInfo { Guid = "2", ToType = World, ToId = "world", Data = new MsgData { Content = "Well then." } });
        Assert.DoesNotContain(bob.Login.Uid, Assert.Single(Saved()));
        // Without arguments nobody is online any more, so the channel is empty and its record has
        // to go. This may take a moment, hence the wait.
        service.KeepOnline();
        Headless.Until(() => !Saved().Any());

        // Reads the records afresh on each call. The quotes make it look for the channel's id and
        // not for the word in a text.
        IEnumerable<string> Saved() => service.Records.Where(static record => record.Contains("\"world\""));
    });

    [Fact]
    public void LineSaidDuringADisconnect_ArrivesAfterwards() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm(TestRealm.Ann, TestRealm.Bob);
        // The end of this block closes Ann's connection to the game, after her chat has logged
        // out.
        using (Enter(world.Realm, Ann, out var annBefore))
            annBefore.Client.Logout();
        // Bob may speak only after the server has noticed that Ann is gone, or the line could
        // still go to her old connection.
        Headless.Until(() => world.Realm.Games[0].Peers.Count == 0);
        using (Enter(world.Realm, Bob, out var bob))
            SayInRoom(bob, "Where are you?");
        // Ann has been away for a short time only and returns to the same room, so the line must
        // reach her over the new connection.
        using (Enter(world.Realm, Ann, out var ann))
            Headless.Until(() => ann.Received.Count > 0);
    });

    /// <summary>Otherwise, players could disappear from a room and go on listening.</summary>
    [Fact]
    public void PlayerInvisibleToTheRoom_CannotListenToIt() => FreshClient.Run(static () =>
    {
        using var world = new TestRealm(TestRealm.Ann, TestRealm.Bob);
        using var connection = Enter(world.Realm, Ann, out var ann);
        using var other = Enter(world.Realm, Bob, out var bob);

        // Ann enters the same room again. She disappears until her client reports that the room is loaded.
        connection.Send(ClientMessageID.ClientChangeWorldReq, new Client_Change_World_Req { Roomid = Realm.FirstRoom });
        Headless.Until(() => bob.GameMessages.Has(ServerMessageID.ServerCreatureDisappear));
        SayInRoom(bob, "Ann is a gossip");
        // Private lines still reach Ann. This one is said after the line to the room, so when it
        // arrives alone, the other was held back and isn't just late.
        bob.Client.Messages.SendText(ChatServer.UserOf(Ann), "Where are you?");
        Headless.Until(() => ann.Received.Contains("Where are you?"));
        Assert.Single(ann.Received);
        // Ann becomes visible again with this message, and only then does the service deliver the
        // line that it held back.
        connection.Send(ClientMessageID.ClientReadyNtf, new Client_Ready_Ntf());
        Headless.Until(() => ann.Received.Contains("Ann is a gossip"));
    });

    /// <summary>Somebody is still playing the character.</summary>
    [Fact]
    public void DeletedCharacter_IsKickedFromTheChat() => FreshClient.Run(static () =>
    {
        using var service = new ServiceUnderTest(cuts: 0);
        var (ann, bob) = (service.AddMember("Ann"), service.AddOnlineMember("Bob"));
        using var connection = service.Connect();
        RequestLogin(connection, ann);
        // The response to the login has to be read first, which also shows that Ann was connected
        // when her character was deleted.
        Assert.Equal(LoginStatus.KDefault, Receive<LoginRsp>(connection).Status);
        service.Delete(ann);
        Assert.Equal(NetStatus.KKicked, Receive<NetStatusClient>(connection).Status);
        bool isSent = false;
        bob.Client.Messages.SendTextToChannel(GuildChannel, "guild", "here", _ => isSent = true);
        Headless.Until(() => isSent);
        // Read returns 0 only at the end of the stream. The service has thus closed the connection
        // and sent nothing after the kick, not even Bob's line.
        Assert.Equal(0, connection.GetStream().Read(new byte[1]));
        using var next = service.Connect();
        RequestLogin(next, ann);
        // The token was valid a moment ago, but the character no longer exists.
        Assert.Equal(LoginStatus.KInvalid, Receive<LoginRsp>(next).Status);
    });

    [Fact]
    public void Logout_DoesNotWaitForASilentService() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        // Port 0 lets the system choose a free one. The listener accepts connections but never
        // answers.
        using var silent = new TcpListener(IPAddress.Loopback, 0);
        silent.Start();
        var client = new ChatClientManager();

        // If the client waited for a response until the timeout, it would log a warning.
        var warnings = new ConcurrentQueue<string>();
        // Log lines may come from other threads, hence the concurrent queue. The handler stays
        // registered for the rest of this client's run.
        Log.Written += (level, line) =>
        {
            if (level == LogLevel.Warning)
                warnings.Enqueue(line);
        };
        for (int role = 1; role <= 10; role++)
        {
            client.AsyncLogin($"http://{silent.LocalEndpoint}/proxy", new LoginReq { Uid = ChatServer.UserOf((ulong)role) });
            using var connection = silent.AcceptTcpClient();
            // Logout must meet a request that is already waiting for its response, so the test
            // reads the first letter of 'GET' before it goes on.
            Assert.Equal('G', connection.GetStream().ReadByte()); // A GET request has arrived.
            Headless.Frame();
            client.Logout();
        }
        Assert.Empty(warnings);
    });

    /// <summary>Enters the room and logs in to the chat.</summary>
    static RemotePlayer Enter(Realm realm, ulong role, out ChatUser user)
    {
        // Passed to the connection before it opens, so that no early message is lost.
        var messages = new ReceivedMessages();
        var connection = RemotePlayer.Enter(realm, realm.Players.Find(role)!, messages);
        messages.Await(ServerMessageID.ServerReadyRsp, Server_Ready_Rsp.Parser);
        // Relies on the token having arrived by the time the server reports that it is ready;
        // otherwise Last would find nothing.
        string token = messages.Last(ServerMessageID.ServerChatTokenRsp, Server_Chat_Token_Rsp.Parser)!.ChatToken;
        user = new ChatUser(new LoginReq { Uid = ChatServer.UserOf(role), Token = token }) { GameMessages = messages };
        user.Client.AsyncLogin(realm.Chat.Url + "/proxy", user.Login);
        return connection;
    }

    /// <summary>
    /// Returns only when the service has answered, so that whatever a test does next happens after
    /// the line.
    /// </summary>
    static void SayInRoom(ChatUser user, string text)
    {
        bool isSent = false;
        user.Client.Messages.SendTextToChannel(ChatServer.Near, Realm.FirstRoom, text, _ => isSent = true);
        Headless.Until(() => isSent);
    }

    /// <summary>Checks that a player with a slow client can log in, and gets a friend's line despite all lines from strangers.</summary>
    static void AssertCanLogIn(int strangers, int lines, string text, string portrait)
    {
        using var service = new ServiceUnderTest(cuts: 0);
        var (ann, friend) = (service.AddMember("Ann"), service.AddOnlineMember("Zoe"));
        int answers = 0;
        for (int stranger = 0; stranger < strangers; stranger++)
        {
            // Names go from 'AAAA' upwards, to 'TTTT' for 20 strangers, so each one gets an
            // account of its own.
            var other = service.AddOnlineMember(new string((char)('A' + stranger), 4), portrait);
            for (int i = 0; i < lines; i++)
                Assert.True(other.Client.Messages.SendText(ann.Login.Uid, text, _ => answers++));
        }
        friend.Client.Messages.SendText(ann.Login.Uid, "here", _ => answers++);
        // With 20 strangers and 250 lines each, this waits for 5,001 answers, the last being that
        // to the friend. Only then does Ann log in, so everything lies ready for her.
        Headless.Until(() => answers == strangers * lines + 1);

        // The service handles one login after the other. When Bob is logged in, it has sent everything to Ann,
        // whose client hasn't read anything yet.
        using var connection = service.Connect();
        RequestLogin(connection, ann);
        // The first bytes show that the service has begun with Ann's login, so Bob's comes after
        // it.
        Headless.AwaitOthers(() => connection.Available > 0, () => "");
        service.AddOnlineMember("Bob");
        // Takes the lists one by one until one holds just the friend's line. Lists with lines from
        // strangers are passed over.
        Headless.Until(() => Receive<MsgInfoList>(connection).DataList is [{ Content: "here" }]);
        var reply = new MsgInfo { Guid = "1", ToType = GuildChannel, ToId = "guild", Data = new MsgData { Content = "hello" } };
        // A slow reader must not have been disconnected: the same connection still has to take a
        // line and answer it.
        Assert.Equal(AckStatus.KOk, Send(connection, reply).Status);
    }

    static void RequestLogin(TcpClient connection, ChatUser user) =>
        connection.GetStream().Write(NetStream.Write((int)CmdClientProtoId.KChatClientLoginReq, user.Login));

    /// <summary>
    /// Takes the next answer as the one to this line, so only one line at a time may be under way
    /// on the connection.
    /// </summary>
    static MsgDataServerAck Send(TcpClient connection, MsgInfo line)
    {
        connection.GetStream().Write(NetStream.Write((int)CmdClientProtoId.KChatClientMsgInfo, line));
        return Receive<MsgDataServerAck>(connection);
    }

    /// <summary>Waits for the next message of that type.</summary>
    static T Receive<T>(TcpClient connection) where T : class
    {
        T? received = null;
        // A frame starts with its length in two bytes, which don't count themselves: a length of
        // 10 means 12 bytes in all.
        var length = new byte[sizeof(ushort)];
        while (received == null)
        {
            connection.GetStream().ReadExactly(length);
            var frame = new byte[sizeof(ushort) + BitConverter.ToUInt16(length)];
            // NetStream.Read expects the whole frame, so the length goes back in front of the
            // rest.
            length.CopyTo(frame, 0);
            connection.GetStream().ReadExactly(frame.AsSpan(sizeof(ushort)));
            // Messages of other types are dropped, so a test must ask for messages in the order in
            // which it needs them.
            NetStream.Read(frame, message => received ??= message as T);
        }
        return received;
    }

    /// <summary>Returns when the service has handled both the login and the logout.</summary>
    static void LogInAndOut(TcpClient connection, ChatUser user)
    {
        var stream = connection.GetStream();
        stream.Write(NetStream.Write((int)CmdClientProtoId.KChatClientLoginReq, user.Login));
        // Closes only the sending side. The service reads the login and then the end of the
        // stream, while its answers can still come back.
        connection.Client.Shutdown(SocketShutdown.Send);
        // Reads until the service closes its side, which it does after it has dealt with both.
        stream.CopyTo(Stream.Null);
    }

    /// <summary>The sample service behind a proxy that cuts connections.</summary>
    sealed class ServiceUnderTest : IDisposable
    {
        readonly string folder = Directory.CreateTempSubdirectory("chat-").FullName;
        readonly Database database;
        readonly CharacterStore players;
        readonly ChatServer server;
        /// <summary>
        /// Includes the clients of restarted games, so that Dispose logs out all of them.
        /// </summary>
        readonly List<ChatUser> users = [];

        public ServiceUnderTest(int cuts)
        {
            Headless.Prepare();
            database = new Database(folder);
            players = new CharacterStore(database);
            server = new ChatServer(players, database, "chat", new TestClock());
            server.Start();
            // Needs the port of the service, which is known only after its start.
            Proxy = new CuttingProxy(server.Port, cuts);
        }

        public CuttingProxy Proxy { get; }

        /// <summary>The saved records of all conversations, as JSON.</summary>
        public string[] Records => [.. SavedWorld.All(folder).Where(static record => record.Name.StartsWith("chat/")).Select(static record => record.Json)];

        /// <summary>
        /// Puts a record into the database directly, past the running service, which doesn't learn
        /// of it. Only a successor reads it.
        /// </summary>
        public void WriteRecord(string conversation, string json) => database.Change("chat", conversation, () => json);

        public ChatUser AddOnlineMember(string name, string portrait = "")
        {
            var user = AddMember(name, portrait);
            LogIn(user);
            return user;
        }

        /// <summary>Creates a member of the channel who isn't connected yet.</summary>
        public ChatUser AddMember(string name, string portrait = "")
        {
            ulong role = players.Create(name, new Role_Base_Info { Name = name, IconMd5 = portrait })!.Card.RoleId;
            // Calls to the service go through the database's Run, as do the other changes to
            // members and tokens in this class.
            Run(() => server.Join(role, GuildChannel, "guild"));
            var user = new ChatUser(new LoginReq { Uid = ChatServer.UserOf(role), Token = database.Run(() => server.AllowLogin(role)) });
            users.Add(user);
            return user;
        }

        /// <summary>Returns a new client for the same player, who has restarted the game.</summary>
        public ChatUser RestartGame(ChatUser user)
        {
            // Both clients share the same login object, so a token renewed for one is there for
            // the other too.
            users.Add(new ChatUser(user.Login));
            return users[^1];
        }

        /// <summary>Removes a player from the channel.</summary>
        public void RemoveFromChannel(ChatUser user) => Run(() => server.Leave(RoleOf(user), GuildChannel, "guild"));

        /// <summary>
        /// Unlike Join, JoinOnly also takes the player out of the channel of that type in which he
        /// was before.
        /// </summary>
        public void MoveToChannel(ChatUser user, string channel, uint type = GuildChannel) =>
            Run(() => server.JoinOnly(RoleOf(user), type, channel));

        public void Delete(ChatUser user) => Run(() =>
        {
            // The account is looked up before the character is deleted, as it can't be found by
            // its role afterwards. The service hears of the deletion within the same Run.
            Assert.True(players.Delete(players.Find(RoleOf(user))!.Account, RoleOf(user)));
            server.RemoveRole(RoleOf(user));
        });

        /// <summary>Reports to the service that only these players are still online.</summary>
        public void KeepOnline(params ChatUser[] online) => Run(() => server.RemoveAbsent(online.Select(RoleOf)));

        /// <inheritdoc cref="Database.Run(Action)"/>
        public void Run(Action action) => database.Run(action);

        public void LogIn(ChatUser user)
        {
            user.Client.AsyncLogin(Proxy.Url + "/proxy", user.Login);
            // Runs frames until the client is connected, so a refused login makes the test fail
            // here.
            Headless.Until(() => user.Client.Status == ChatClientManager.ConnectStatus.Connect);
        }

        /// <summary>Starts another service, which only knows what this one has saved, and allows a player to log in there.</summary>
        public ChatServer StartSuccessor(ChatUser user)
        {
            // The successor reads only what is saved, so a failed save would make its test
            // meaningless.
            Assert.True(database.Save());
            var next = new ChatServer(players, database, "chat", new TestClock());
            next.Start();
            // Replaces the token in the user's login, so from now on that user logs in at the
            // successor.
            Run(() => user.Login.Token = next.AllowLogin(RoleOf(user)));
            return next;
        }

        /// <summary>
        /// A user id is the role's number after one leading character: '#7001' gives 7001.
        /// </summary>
        public static ulong RoleOf(ChatUser user) => ulong.Parse(user.Login.Uid[1..]);

        /// <summary>Connects to the service without the proxy.</summary>
        public TcpClient Connect() => new("127.0.0.1", server.Port);

        public void Dispose()
        {
            // Clients go first, so that they don't try to reconnect while the rest ends. The
            // database outlives the service that writes to it, and the folder goes last.
            foreach (var user in users)
                user.Client.Logout();
            Proxy.Dispose();
            server.Dispose();
            database.Dispose();
            Directory.Delete(folder, recursive: true);
        }
    }

    sealed class ChatUser
    {
        public ChatUser(LoginReq login)
        {
            Login = login;
            // Lines come one at a time or, after a login, as a list. Both go into Received in the
            // order of arrival, and duplicates are kept for the tests to find.
            Client.Messages.msgInfoDelegate += line => Received.Add(line.Data.Content);
            Client.Messages.msgInfoListDelegate += list => Received.AddRange(list.DataList.Select(line => line.Content));
        }

        public LoginReq Login { get; }

        public ChatClientManager Client { get; } = new();

        /// <summary>Messages from the game server.</summary>
        public ReceivedMessages GameMessages { get; init; } = new();

        public List<string> Received { get; } = [];
    }
}
