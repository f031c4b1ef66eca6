/*
 * Feeds single server messages to the client's protocol handlers and checks what its managers
 * remember afterwards. Receive turns a message into the frame that DealProtocol expects and offers
 * it to two newly created protocols, so whatever lasts from one message to the next is held
 * elsewhere, mostly in the singletons that the assertions read. The tests of responses run inside
 * FreshClient.Run and call Headless.Start before the first message. Steps within a test build on
 * each other: a rejected response is checked against the values that an earlier accepted one left
 * behind.
 */
using Google.Protobuf;
using Tovrin;

namespace Game.Tests;

/// <summary>What the client remembers from the responses to a login.</summary>
public sealed class LoginResponseTests
{
    /// <summary>
    /// A property rather than a field, so the instance is looked up at each use and not kept from
    /// the first one.
    /// </summary>
    static ServerManager Login => ServerManager.Instance;

    [Fact]
    public void LobbyResponses_ContainCharacterAndRoom() => FreshClient.Run(static () =>
    {
        Headless.Start();
        const int NoError = 0;
        const int Rejected = 5;
        // The first character in the list becomes the current one, here Ann and not Bob. Voices
        // are sent as text, and " 3 " must be read as 3 in spite of its spaces.
        Authenticate(NoError, "7", ("Ann", " 3 "), ("Bob", "4"));
        AssertPlays("7", "Ann", voice: 3);

        // A response without characters only changes the account, and one with an error changes nothing.
        Authenticate(NoError, "8");
        AssertPlays("8", "Ann", voice: 3);
        Authenticate(Rejected, "9", ("Bob", "4"));
        AssertPlays("8", "Ann", voice: 3);

        // An invalid voice is ignored, and scripts still receive the response.
        int responses = 0;
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerRoleCreateRes, _ => responses++);
        // RoleBaseInfo isn't set in this message, so the handler has to cope with null and leave
        // Ann in place.
        Receive(ServerMessageID.ServerRoleCreateRes, new Server_RoleCreate_res());
        AssertPlays("8", "Ann", voice: 3);
        // The name is taken over although "soft" isn't a number. The voice becomes 0 and doesn't
        // stay at Ann's 3.
        Receive(ServerMessageID.ServerRoleCreateRes, new Server_RoleCreate_res { RoleBaseInfo = Card("Eve", "soft") });
        AssertPlays("8", "Eve", voice: 0);
        Assert.Equal(2, responses);

        Receive(ServerMessageID.ServerEnterGameRes, new Server_EnterGame_res { RoleId = 3, RoomType = 2, Url = "a:1", Token = "t" });
        // If the error code were overlooked, role 4 would replace role 3 and the assertion below
        // would fail.
        Receive(ServerMessageID.ServerEnterGameRes, new Server_EnterGame_res { ErrCode = 5, RoleId = 4 });
        AssertMovedTo(role: 3, roomType: 2, "a:1", "t");

        static void Authenticate(int error, string account, params (string Name, string Voice)[] roles) =>
            Receive(ServerMessageID.ServerAuthRes, new Server_Auth_res
            {
                ErrCode = error,
                Accountid = account,
                RoleBaseInfo = { roles.Select(role => Card(role.Name, role.Voice)) },
            });

        static Role_Base_Info Card(string name, string voice) => new() { Name = name, SoundName = voice };

        static void AssertPlays(string account, string name, int voice) => Assert.Equal((account, name, voice),
            (Login.m_strAccountId, RoleManager.Instance.GetRoleNickName(), GameApp.Instance.GameData.mRoleSoundName));
    });

    [Fact]
    public void GameServerResponses_ContainServerAndNextRoom() => FreshClient.Run(static () =>
    {
        Headless.Start();
        var connections = GameApp.Instance.ConnectManager;
        Receive(ServerMessageID.ServerEnterGameNormalRsp,
            new Server_Enter_Game_Normal_Rsp { ServerId = 7, PartitionId = 12, Version = "2" });
        // Apart from the error code this response has only default values, which would overwrite
        // 7, 12 and "2" if it were accepted.
        Receive(ServerMessageID.ServerEnterGameNormalRsp, new Server_Enter_Game_Normal_Rsp { Errorcode = 1 });
        Assert.Equal(("7", "12", "2"), (connections.serverID, connections.izoneAreaID, Login.strServerVersion));

        // The client keeps its connection if the next room is on the same server, if there was an error, or if the address is missing.
        Receive(ServerMessageID.ServerChangeWorld, new Server_Change_World { Issame = true, Url = "a:1" });
        // Staying on the same server is a normal case, so it must not be logged. The list also has
        // to be empty here for the exact comparison below.
        Assert.Empty(Headless.Errors);
        Receive(ServerMessageID.ServerChangeWorld, new Server_Change_World { ErrCode = 5, Url = "a:1" });
        Receive(ServerMessageID.ServerChangeWorld, new Server_Change_World());
        // The first message does have an address, so the error code alone must stop it. The second
        // has no error code, so the missing address must.
        Assert.Equal(["ON_Server_Change_World ErrCode = 5", "ON_Server_Change_World Url is nil"], Headless.Errors);
        Assert.Null(Login.mGameServerRoleInfo);
        Assert.DoesNotContain(GameMessage.LevelMsg_ServerChangeWorldNewUrl, Headless.Events);

        Receive(ServerMessageID.ServerChangeWorld,
            new Server_Change_World { RoleId = 3, Roomtype = WorldType.WorldHome, Url = "b:2", Token = "n" });
        // Counts just the events equal to this one. Others may have been raised, but the change of
        // server must be announced exactly once.
        Assert.Single(Headless.Events, GameMessage.LevelMsg_ServerChangeWorldNewUrl);
        AssertMovedTo(role: 3, (uint)WorldType.WorldHome, "b:2", "n");
    });

    [Fact]
    public void SignInDays_AreCountedFromOne() => FreshClient.Run(static () =>
    {
        Headless.Start();
        var days = SignInManager.Instance;
        Receive(ServerMessageID.ServerDailySignInInfo, new Server_Daily_SignIn_Info { SignInTimes = 2, Isfirst = true });
        Assert.Equal((2, true, true), (days.m_iDailySignInTimes, days.m_bNeedShowDailySignWnd, days.m_bNeedShowDailySignAnim));

        // The list has no day numbers: its first entry is day 1, which is signed in, and its
        // second is day 2, which isn't.
        Receive(ServerMessageID.ServerActivitySignInInfo,
            new Server_Activity_SignIn_Info { ActivitySigninInfo = { new SignInStatus { Status = true }, new SignInStatus() } });

        // The reward for the first day counts as taken when the server reports it without an error. There are no days 0 and 3.
        Reward(1, error: 1);
        Reward(0);
        Reward(3);
        // Checked before the successful response, because afterwards nobody could tell whether the
        // failed one had already marked day 1.
        Assert.False(days.GetActivitySignInRewardGet(1));
        Reward(1);
        // Asks for days 0 to 3, one more than the list has at each end. Days outside it must give
        // false and not throw.
        Assert.Equal([false, true, false, false], Enumerable.Range(0, 4).Select(days.GetActivitySignInRewardGet));
        Assert.Equal([false, true, false, false], Enumerable.Range(0, 4).Select(days.GetActivitySignInStatus));

        // An error of 0 is success, so Reward(0) and Reward(3) are refused for their day alone.
        static void Reward(int day, int error = 0) =>
            Receive(ServerMessageID.ServerActivityRewardRsp, new Server_Activity_Reward_Rsp { Times = day, Ret = error });
    });

    [Fact]
    public void ServerTexts_AreInThePlayersLanguage() => FreshClient.Run(static () =>
    {
        Headless.Start();
        Receive(ServerMessageID.ServerDoConfigLocalLanguageReq, Text("old"));
        // Has the same id as the message before, so "hello" must replace "old". The German text in
        // both messages must not be chosen.
        Receive(ServerMessageID.ServerDoConfigLocalLanguageReq, Text("hello"));

        // The client finds texts from the server by their id, here 5.
        Assert.Equal("hello", GTovrinProtocolImpl.GetCurLanById("server_key_⍁_5"));
        Assert.Equal("", GTovrinProtocolImpl.GetCurLanById("server_key_⍁_6"));

        static Server_DoConfigLocalLanguageReq Text(string english) => new()
        {
            ConfigId = 5,
            LanguageList =
            {
                new sLanguageLocal { Language = "de", Text = "hallo" },
                new sLanguageLocal { Language = "en", Text = english },
            },
        };
    });

    [Fact]
    public void Notices_AreShownInOrder()
    {
        // This test has a manager of its own, so it needs neither FreshClient nor the notices of
        // the singleton.
        var notices = new NoticeManager();
        notices.AddLocalFaceNoticeList(gift: 5, "picture", "title", "subtitle", times: 3, priority: 1);
        notices.AddLocalFaceNoticeList(gift: 6, "", "", "", times: 1, priority: 1);
        var first = notices.GetFaceNoticeData()!;
        // The gift and the number of times are stored as text, so 5 and 3 come back as "5" and
        // "3".
        Assert.Equal(("5", "3"), (first.extraInfo!.notice_skipid, first.extraInfo.notice_frequency));
        Assert.Equal(("picture", "subtitle"), (first.pictureList![0].picHash, first.contentInfos![0].content));
        notices.RemoveFaceNoticeData();
        // Two notices were added, yet one removal leaves none: the one for gift 6 isn't waiting
        // behind the one for gift 5.
        Assert.Null(notices.GetFaceNoticeData());

        // Null comes first, and then the latest notice.
        var late = new PlatformNoticeData { startTime = 2 };
        var early = new PlatformNoticeData { startTime = 1 };
        // A negative result puts the first argument in front. Start time 2 against 1 gives -1, the
        // reverse gives 1, and equal times give 0. A null as first argument gives -1 even if the
        // second is null too.
        Assert.Equal([-1, 1, 0, -1, -1, 1], new[]
        {
            notices.NoticeDataCompare(late, early), notices.NoticeDataCompare(early, late), notices.NoticeDataCompare(late, late),
            notices.NoticeDataCompare(null, late), notices.NoticeDataCompare(null, null), notices.NoticeDataCompare(late, null),
        });
    }

    /// <summary>
    /// Works for entering a game and for changing the world, since both store their target in the
    /// same object. One of them must have succeeded before, or there is no object to read.
    /// </summary>
    static void AssertMovedTo(ulong role, uint roomType, string url, string token)
    {
        var next = Login.mGameServerRoleInfo!;
        Assert.Equal((role, roomType, url, token), (next.role_id, next.room_type, next.url, next.token));
    }

    /// <summary>Receives a message. Exactly one of the protocols must know its id.</summary>
    static void Receive(ServerMessageID id, IMessage message)
    {
        GProtocol[] protocols = [new GGame_ClientProtocolImpl(), new GTovrinProtocolImpl()];
        var frame = new ProtocolStruct(new MsgHead { Id = (uint)id, Data = message.ToByteString() });
        foreach (var protocol in protocols)
            protocol.Connect = new GTCPConnect(sendLength: 1);
        // The assertion also does the work: its predicate hands the frame to each protocol, and
        // the handler runs during that call. Without this line no message would be received.
        Assert.Single(protocols, protocol => protocol.DealProtocol(frame));
    }
}
