/*
 * Exercises voice messages and live voice channels end to end against a headless game client. Most
 * tests assign a LocalVoice to OVTManager.Context first and only then call InitOVT, because the
 * managers they drive are singletons that work through that context. Voice calls start work whose
 * outcome shows up later as state on a message, a member list or a toast, so the tests advance
 * frames and poll with Headless.Until instead of asserting at once. Message tests go through
 * ChatManager or OfflineVoiceManager, while channel tests go through ChatVoiceManager with a
 * second LocalVoice or raw sockets as the other side. Each test body runs inside FreshClient.Run.
 */
using System.Net;
using System.Net.Sockets;
using System.Security.Cryptography;
using System.Text;
using Engine;
using Engine.Audio;
using Engine.Ui;
using Play;
using Servers;
using Tovrin;
using chat.client;

namespace Game.Tests;

public sealed class VoiceTests
{
    [Fact]
    public void GameWithoutVoiceService_LogsNoWarning() => FreshClient.Run(static () =>
    {
        var warnings = new List<string>();
        // Subscribed before InitOVT, since a warning logged during that call would otherwise be
        // missed. No Context is assigned in this test.
        Log.Written += (level, text) =>
        {
            if (level == LogLevel.Warning)
                warnings.Add(text);
        };
        OVTManager.Instance.InitOVT("1");
        Assert.Empty(warnings);
    });

    [Fact]
    public void VoiceMessage_IsRecordedSentAndPlayed() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var chat = ChatManager.GetInstance();
        var voices = OfflineVoiceManager.Instance;
        OVTManager.Context = new LocalVoice(usesMicrophone: false);
        OVTManager.Instance.InitOVT(chat.CurrentUserID);
        // Selecting the channel has to wait for the connection and for the channel to be shown,
        // because its display name is read right after and used for lookups in the whole test.
        Headless.Until(() => chat.status == ChatClientManager.ConnectStatus.Connect
            && chat.GetBaseChatMsgFromType(ChatChannelType.Current)!.BShow);
        chat.SetCurrentBaseMsg(ChatChannelType.Current);
        string channel = chat.CurrentBaseMsg!.DisplayName;

        // If the recording can't be saved, the callback gets an error.
        var messages = OVTManager.Context.GetPttCtrl();
        // Starts at 0, so the wait below can only end once the callback has delivered -1.
        int result = 0;
        messages.OnRecordFileComplete += (code, _) => result = code;
        messages.StartRecording(Folders.Persistent);
        Pass(1);
        messages.StopRecording();
        Headless.Until(() => result == -1);

        // The recording is too short. The player is told so once, even if something else fails then.
        var toasts = new List<string>();
        // The list stays subscribed until the end of the test, and the check for ChatTests.NotSent
        // further down reads it too.
        GameEvents.GameMsg_ShowToast.Add(toasts.Add);
        chat.RecordVoice();
        Pass(0.3);
        chat.StopVoice();
        Headless.Until(() => toasts.Count == 1);
        // No file exists under this id, so the download ends in Failed. The toast count must still
        // be 1 afterwards, which shows that the failed download raised no second toast.
        var lost = new OVTMessageData { serverFileId = "lost" };
        voices.OnDownLoad(lost);
        Headless.Until(() => lost.state == MessageState.Failed);
        Assert.Single(toasts);
        Assert.Empty(Voices());

        // The message goes to the channel that was selected when the recording began.
        for (int i = 0; i < 2; i++)
        {
            // Each round selects the current channel again, because the previous round left the
            // world channel selected. Voices() reads only the first channel, so a message sent to
            // the world channel would never end the wait below.
            chat.SetCurrentBaseMsg(ChatChannelType.Current);
            chat.RecordVoice();
            chat.SetCurrentBaseMsg(ChatChannelType.World);
            Pass(2 + i);
            chat.StopVoice();
            // Waiting for the finished message keeps the rounds apart: the second recording starts
            // only when the first one is in the chat with its length set.
            Headless.Until(() => Voices().Length == i + 1 && Voices()[i].time > 0);
        }
        // The time is in milliseconds and is rounded to seconds, so a recording that is one 0.1 s
        // frame longer or shorter still counts as 2 or 3.
        Assert.Equal([2, 3], Voices().Select(voice => (int)Math.Round(voice.time / 1000.0)));

        // Playing the second message stops the first one.
        voices.OnPlay(Voices()[0]);
        Assert.True(voices.IsPlaying);
        voices.OnPlay(Voices()[1]);
        Headless.Until(() => Voices()[0].playState == PlayState.End && Voices()[1].playState == PlayState.IsPlaying);
        // The condition itself runs Pass, so that frames and the speakers advance between checks
        // until the second message has played to its end.
        Headless.Until(() =>
        {
            Pass(0.1);
            return !voices.IsPlaying && Voices()[1].playState == PlayState.End;
        });

        // A message that was begun in one room isn't sent to the next one.
        var near = chat.GetBaseChatMsgFromType(ChatChannelType.Current)!;
        // Has the same channel type as the current one but another id, so only the room behind
        // that type changes.
        var other = new Channel_Info { Ctype = near.ChannelType, Cid = "other" };
        client.Realm.Database.Run(() => client.Realm.Chat.Join(client.Role.Card.RoleId, other.Ctype, other.Cid));
        chat.SetCurrentChatTarget(near);
        chat.RecordVoice();
        // Sent after the recording began, so the change of room reaches the client while the
        // player is still speaking.
        client.SendFromServer((ServerMessageID.ServerChannelInfo, new Server_Channel_Info { ChannelInfo = other }));
        Pass(2);
        chat.StopVoice();
        Headless.Until(() => toasts.Contains(ChatTests.NotSent), seen: () => $"{chat.LinesOf(near).Count} lines there");
        Assert.Empty(chat.LinesOf(near));

        // Logging out ends the recording. The recording succeeds, but isn't sent to the chat.
        chat.RecordVoice();
        Pass(2);
        // Kept in a local variable, because the chat is reset below and this message must still be
        // observed afterwards.
        var unsaid = chat.messageData!;
        GameApp.Instance.ForgetPlayer();
        // A result other than 0 means there was no recording left to stop, so ForgetPlayer had
        // already ended it.
        Assert.NotEqual(0, messages.StopRecording());
        // The chat is set up again for the same user, after which the finished upload has a chat
        // it could wrongly appear in.
        chat.Init(client.Room.Player.Comm.UserId, "Ann");
        Headless.Until(() => unsaid.state == MessageState.Success);
        Assert.Empty(Voices());

        // Reads the chat again on each call and drops lines without voice, so an index counts
        // voice messages and not chat lines. A channel without messages gives an empty array.
        OVTMessageData[] Voices() =>
            [.. (chat.GetChatMsg(channel) ?? []).Where(line => line.VoiceMsg != null).Select(line => line.VoiceMsg!)];
    });

    /// <summary>
    /// Lets game time go by in frames of 0.1 s, with the server and the speakers advancing in every
    /// frame.
    /// </summary>
    static void Pass(double seconds)
    {
        // The sum of 0.1 steps isn't exact. Ten steps give slightly less than 1, so Pass(1) runs
        // 11 frames, while Pass(0.3) runs 3 and Pass(2) runs 20. Checks of a length should
        // therefore allow for one extra frame.
        for (double passed = 0; passed < seconds; passed += 0.1)
        {
            Headless.FrameWithServer(0.1);
            Speakers.Update();
        }
    }

    [Fact]
    public void VoiceMessage_IsOnlySentWithAClick() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var chat = ChatManager.GetInstance();
        OVTManager.Context = new LocalVoice(usesMicrophone: false);
        OVTManager.Instance.InitOVT(chat.CurrentUserID);
        // A low limit lets the recording below end by itself, without a second click.
        OfflineVoiceManager.Instance.InitOffLineVioceData(maxLength: 2000);
        var near = chat.GetBaseChatMsgFromType(ChatChannelType.Current)!;
        Headless.Until(() => chat.status == ChatClientManager.ConnectStatus.Connect && near.ChannelType != 0);
        // The window must be opened first, because the button is looked up in its content.
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('FriendsWnd', false)");
        var speak = (GButton)((LuaWindow)GRoot.Instance.GetChild("FriendsWnd")!).ContentPane!.GetChild("speak")!;

        speak.FireClick();
        Headless.Until(() =>
        {
            Pass(0.1);
            return chat.messageData!.state == MessageState.Success; // It has reached the maximum length.
        });
        // The recording is complete, yet nothing is in the chat until the second click.
        Assert.Empty(chat.LinesOf(near));
        speak.FireClick();
        // The pattern wants exactly two lines with the voice message last. The first line may be
        // anything.
        Headless.Until(() => chat.LinesOf(near) is [_, { VoiceMsg: not null }]);

        speak.FireClick();
        Pass(1);
        LuaInstance.luaEnv.Run("uiMgr:CloseWindow('FriendsWnd', true)");
        // Closing the window in the middle of a recording must both drop the message and stop the
        // recorder, which the two asserts check separately.
        Assert.False(chat.HasUnsentVoice);
        Assert.NotEqual(0, OVTManager.Context.GetPttCtrl().StopRecording());
    });

    /// <summary>Any client can claim that it has sent a voice message.</summary>
    [Fact]
    public void MissingVoiceMessage_DoesNotBlockTheNext() => FreshClient.Run(static () =>
    {
        using var client = new ClientInRoom();
        var chat = ChatManager.GetInstance();
        OVTManager.Context = new LocalVoice(usesMicrophone: false);
        OVTManager.Instance.InitOVT(chat.CurrentUserID);
        var spoken = new OVTMessageData();
        // Records a real message, only to get a serverFileId that can be downloaded.
        OfflineVoiceManager.Instance.OnRecord(spoken);
        Headless.Frame(1);
        OfflineVoiceManager.Instance.OnStop();
        Headless.Until(() => spoken.time > 0 && chat.status == ChatClientManager.ConnectStatus.Connect);
        ulong bob = client.Realm.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!.Card.RoleId;
        chat.SetCurrentChatTarget(chat.BuildFriendsChannel($"{bob}", "Bob"));
        LuaInstance.luaEnv.Run("require 'Chat'.SetAutoPlay(CS.ChatManager.GetInstance().CurrentBaseMsg, true)");
        // A second chat client logs in as Bob, so the messages arrive through the chat server like
        // those of any other player.
        var other = new ChatClientManager();
        other.AsyncLogin(client.Realm.Chat.Url + "/proxy",
            new LoginReq { Uid = ChatServer.UserOf(bob), Token = client.Realm.ChatTokenFor(bob) });
        // The order matters: the missing message comes first, so the real one can only start
        // playing if the failure doesn't hold up automatic playback.
        foreach (string id in new[] { "lost", spoken.serverFileId })
            other.Messages.SendPersonalMsgInfo(
                ChatServer.UserOf(client.Role.Card.RoleId), id, areaId: 0, answered: null, extra: "", MsgType.KMsgTypeAudio);
        Headless.Until(() => chat.GetFriendsChatMsgs($"{bob}") is [_, { VoiceMsg.state: MessageState.Failed }, { VoiceMsg.playState: PlayState.IsPlaying }]);

        string? message = null;
        GameEvents.GameMsg_ShowToast.Add(text => message = text);
        // The C# index counts from 0 in Lua as well, so [1] is the failed message. Playing it by
        // hand must tell the player that it is lost.
        LuaInstance.luaEnv.Run($"require 'Chat'.Play(CS.ChatManager.GetInstance():GetFriendsChatMsgs('{bob}')[1].VoiceMsg)");
        Headless.Until(() => message == LoginDriver.Text("chat.lost"));
    });

    [Fact]
    public void ResponseOfTheVoiceService_ReachesTheRightMessage() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        OVTManager.Context = new LocalVoice(usesMicrophone: false);
        OVTManager.Instance.InitOVT("7");
        var voices = OfflineVoiceManager.Instance;
        int transcriptions = 0;
        // Only results that are strings count as transcriptions. Other results add 0.
        GameEvents.OnMessageResultNotify.Add(result => transcriptions += result is string ? 1 : 0);
        OVTMessageData[] messages = [.. Enumerable.Range(0, 2).Select(_ => new OVTMessageData())];

        // The messages last 1 s and 2 s.
        foreach (var message in messages)
        {
            voices.OnRecord(message);
            // Ten frames of 0.1 s for the first message and ten of 0.2 s for the second give 1 s
            // and 2 s. The second recording starts without waiting for the first result, so the
            // differing lengths reveal a response that reached the wrong message.
            for (int i = 0; i < 10; i++)
                Headless.Frame(0.1 * (1 + Array.IndexOf(messages, message)));
            voices.OnStop();
        }
        Headless.Until(() => messages.All(message => message.time > 0));
        Assert.Equal([1, 2], messages.Select(message => (int)Math.Round(message.time / 1000.0)));
        Assert.Equal(2, messages.Select(message => message.serverFileId).Distinct().Count());
        Headless.Until(() => transcriptions == 2);

        // Pauses aren't recorded, and cancelled recordings aren't sent.
        var service = OVTManager.Context.GetPttCtrl();
        var cancelled = new OVTMessageData();
        voices.OnRecord(cancelled);
        Headless.Frame(2);
        service.CancelRecording();
        Assert.NotEqual(0, service.StopRecording());
        var interrupted = new OVTMessageData();
        voices.OnRecord(interrupted);
        // Records 1 s, pauses for 5 s and records 2 s more. The expected length is 3 s, whereas a
        // recorded pause would make it 8 s.
        Headless.Frame(1);
        service.PauseRecording();
        Headless.Frame(5);
        service.ResumeRecording();
        Headless.Frame(2);
        voices.OnStop();
        Headless.Until(() => interrupted.time > 0);
        Assert.Equal((3, ""), ((int)Math.Round(interrupted.time / 1000.0), cancelled.fileLocalPath));

        // The service gets the message while it is being recorded. Its length is known before anybody downloads it.
        var spoken = new OVTMessageData();
        voices.OnStreamingRecord(spoken);
        Headless.Frame(2);
        voices.OnStop();
        Headless.Until(() => spoken.serverFileId.Length > 0);
        Assert.Equal(2, (int)Math.Round(spoken.time / 1000.0));

        // Other files can't be requested, nor messages that would last for hours.
        string endless = $"{Guid.NewGuid():N}";
        // A file of 1 GiB (1 << 30 bytes) really exists under this id, so its refusal isn't due to
        // a missing file. File.Create needs the folder to exist already, and the using block
        // closes the file before it is requested.
        using (var file = File.Create(Path.Combine(
            Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData), "tovrin-voices", endless)))
            file.SetLength(1 << 30);
        foreach (string id in new[] { "../../etc/passwd", endless })
        {
            var wrong = new OVTMessageData { serverFileId = id };
            voices.OnDownLoad(wrong);
            Headless.Until(() => wrong.state == MessageState.Failed);
            Assert.Equal(ErrorInfoCode.DownloadPath, wrong.errorCode);
        }
    });

    [Fact]
    public void VoiceChannel_KnowsItsMembersAndWhoSpeaks() => FreshClient.Run(static () =>
    {
        const int HalfVolume = 12; // A voice at half volume is always quieter than this, one at full volume gets louder.
        Headless.Start(new GameApp());
        OVTManager.Context = new LocalVoice(usesMicrophone: false);
        var room = ChatVoiceManager.Instance;
        var audio = OVTManager.Context.GetAudioCtrl();
        string roomName = $"{Guid.NewGuid()}"; // All games on this machine share their voice channels.
        OVTManager.Instance.InitOVT("7");
        var other = new LocalVoice(usesMicrophone: false);
        other.Init(UserConfig.APPID, "8");
        // The token is made for this app, user 8 and exactly this room name, so the same bytes
        // must fail for the name with "2" appended.
        byte[] token = UserConfig.GetAuthBuffer(UserConfig.APPID, "8", roomName, "");

        // A token only lets the player into one channel.
        Assert.NotEqual(0, other.EnterRoom(roomName + "2", IXQFRoomType.IXQF_ROOM_TYPE_FLUENCY, token));
        Assert.Equal(0, other.EnterRoom(roomName, IXQFRoomType.IXQF_ROOM_TYPE_FLUENCY, token));
        room.InitChatVoice(roomName);
        // The keys are sorted before the comparison, because a dictionary promises no order.
        Until(() => room.membersDic.Keys.Order().SequenceEqual(["7", "8"]) && room.userNum.AllUser == 2);
        other.EnableMic(true);
        Until(() => room.IsSpeaking("8") && audio.GetSpeakerLevel() > HalfVolume && room.audioNumber.AudioStreams == 1);
        other.SetMicVolume(50);
        // The lower bound matters as much as the upper one: without it, silence would pass as half
        // volume.
        Until(() => audio.GetVolumeById("8") is > 0 and < HalfVolume);

        // The player mutes user 8, but can still see that they speak.
        room.OnChangeOtherMicrophone(room.membersDic["8"]);
        // These values are checked without waiting, so muting has to take effect within the call.
        // The total speaker level drops to 0 while the level of user 8 stays above 0.
        Assert.True(room.membersDic["8"].isMircophone);
        Assert.Equal((0, true), (audio.GetSpeakerLevel(), audio.GetVolumeById("8") > 0));

        // Others can mute a player, but not turn on their microphone.
        Assert.Equal(0, other.EnableMic(true, "7"));
        // The call by user 8 returns 0, but it only leaves a request with the sender and the
        // wanted value. The microphone stays off until the player turns it on below.
        Until(() => room.imrm is { SenderID: "8", OperateValue: true });
        Assert.False(audio.GetMicState());
        room.OnMicrophone(true);
        Until(() => other.GetSpeakerLevel() > HalfVolume);
        Assert.Equal(0, other.EnableMic(false, "7"));
        Until(() => !room.IsSpeaking("7") && other.GetSpeakerLevel() == 0);

        // Nobody hears players whose game is paused.
        room.OnMicrophone(true);
        // User 8 has just switched this microphone off, so it is turned on again and heard first.
        // Otherwise the silence after Pause would prove nothing.
        Until(() => other.GetSpeakerLevel() > HalfVolume);
        OVTManager.Context.Pause();
        Until(() => other.GetSpeakerLevel() == 0);
        OVTManager.Context.Resume();
        Until(() => other.GetSpeakerLevel() > HalfVolume);
        other.ExitRoom();
        Until(() => !room.membersDic.ContainsKey("8"));
        room.ExitRoom();
        Until(() => room.membersDic.Count == 0);
        room.InitChatVoice(roomName);
        // User 8 has left, so after joining again the player is the only member.
        Until(() => room.membersDic.Count == 1);

        // Every check first advances the game by 0.05 s and polls the other client, which isn't
        // the game's Context and so has to be driven here.
        void Until(Func<bool> condition) => Headless.Until(() =>
        {
            Headless.Frame(0.05);
            other.Poll();
            return condition();
        });
    });

    [Fact]
    public void VoiceChannel_IgnoresFakeMembers() => FreshClient.Run(static () =>
    {
        // The ports that games use for voice channels.
        const int FirstPort = 47610;
        // The range includes both ends, which makes 24 ports.
        const int LastPort = 47633;
        Headless.Start(new GameApp());
        OVTManager.Context = new LocalVoice(usesMicrophone: false);
        var room = ChatVoiceManager.Instance;
        string roomName = $"{Guid.NewGuid()}";
        OVTManager.Instance.InitOVT("7");
        room.InitChatVoice(roomName);
        Headless.Until(() => room.membersDic.Count == 1);

        // Only ports that games use are accepted, each for a single user. So user 9 can join, but users 8 and 10 can't.
        using var elsewhere = new Socket(AddressFamily.InterNetwork, SocketType.Dgram, ProtocolType.Udp);
        // This socket is bound below to one of the ports for games. The one above is never bound
        // explicitly, so the system picks its port on the first send.
        using var game = new Socket(AddressFamily.InterNetwork, SocketType.Dgram, ProtocolType.Udp);
        Greet(elsewhere, "8");
        // Searches downwards from the last port until a bind succeeds.
        for (int port = LastPort; !game.IsBound; port--)
        {
            try
            {
                game.Bind(new IPEndPoint(IPAddress.Loopback, port));
            }
            catch (SocketException)
            {
                // Another test is using this port.
            }
        }
        Greet(game, "9");
        // User 9 already belongs to the other socket, so this greeting from a foreign port must
        // not take the name over. The next one tries to add a second user on the port of user 9.
        Greet(elsewhere, "9");
        Greet(game, "10");
        Greet(game, "9", VoiceActivity.Speaking);
        // The speaking message was sent last, so waiting for it gives the earlier greetings their
        // chance to appear before the members are compared.
        Headless.Until(() => room.IsSpeaking("9"));
        Assert.Equal(["7", "9"], room.membersDic.Keys.Order());

        // Builds a greeting that is correctly encrypted for this room and sends it to every port
        // in the range, because the game may be listening on any of them. The refused users
        // therefore fail because of where they send from, not because of an unreadable message.
        void Greet(Socket from, string user, VoiceActivity activity = VoiceActivity.Silent)
        {
            var message = new MemoryStream();
            var writer = new BinaryWriter(message);
            writer.Write((byte)activity);
            // BinaryWriter puts the length before the text, so "9" takes 2 bytes. With the
            // activity byte the message has 3 bytes, and the datagram has 28 + 3 = 31.
            writer.Write(user);

            // The nonce, the tag that protects the message from changes, and the message.
            byte[] encrypted = new byte[28 + message.Length];
            // The key is the SHA-256 hash of the room name, 32 bytes long. In the datagram, bytes
            // 0 to 11 are the nonce, 12 to 27 the tag, and the encrypted message starts at 28. The
            // receiver depends on this layout.
            using var cipher = new AesGcm(SHA256.HashData(Encoding.UTF8.GetBytes(roomName)), 16);
            cipher.Encrypt(encrypted.AsSpan(0, 12), message.ToArray(), encrypted.AsSpan(28), encrypted.AsSpan(12, 16));
            for (int port = FirstPort; port <= LastPort; port++)
                from.SendTo(encrypted, new IPEndPoint(IPAddress.Loopback, port));
        }
    });
}
