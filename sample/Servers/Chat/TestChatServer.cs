/*
 * Keeps accounts in a table in memory, which the constructor fills and requests to /chatservice
 * extend. Register adds the record that RoleOf later returns and passes the token to AllowLogin,
 * so a new account needs both steps. Requests to join or leave a channel arrive in HandleOther,
 * which answers first and then changes the membership.
 */
using System.Security.Cryptography;
using chat.base_define;
using chat.client;
using Tovrin;

namespace Servers;

/// <summary>
/// A chat server for testing clients: anyone can register under any name and join any channel. Some accounts for load tests already exist.
/// </summary>
public sealed class TestChatServer : ChatServer
{
    /// <summary>The port that the test screens use.</summary>
    public const int UsualPort = 15509;

    /// <summary>The token of the existing accounts.</summary>
    const string KnownToken = "100001";

    readonly Dictionary<string, RoleRecord> testers = [];

    public TestChatServer(Database database) : base(new CharacterStore(database), database, "chat", TimeProvider.System)
    {
        // Gives 32 names; the numbered ones run from Client00 to Client29.
        string[] users = ["Master", "TestLogInOut", .. Enumerable.Range(0, 30).Select(number => $"Client{number:00}")];
        foreach (string user in users)
            Register(user, KnownToken);
        On("/chatservice", registration =>
        {
            string token = RandomNumberGenerator.GetHexString(32);
            database.Run(() => Register((string?)registration["uid"] ?? "", token));
            return new { token };
        });
    }

    private protected override RoleRecord? RoleOf(string user) => testers.GetValueOrDefault(user);

    private protected override void HandleOther(ChatPeer peer, CmdClientProtoId id, byte[] body)
    {
        // Other messages are dropped without an answer.
        if (id != CmdClientProtoId.KChatClientChannelChangeMemberReq)
            return;
        var request = ChannelChangeMemberReq.Parser.ParseFrom(body);
        // Every other type counts as leaving.
        bool joins = request.ChangeType == ChannelModifyType.KChannelModifyTypeAdd;

        // Type 0 is for private messages.
        bool isChannel = request.ChannelType != 0 && request.Cid.Length > 0;
        // The request's fields go back unchanged. With type 0 or an empty Cid, Result is false and
        // no membership changes.
        peer.Send(CmdClientProtoId.KChatClientChannelChangeMemberRsp, new ChannelChangeMemberRsp
        {
            Result = isChannel, Appid = request.Appid, ChannelType = request.ChannelType, Cid = request.Cid, ChangeType = request.ChangeType,
        });
        if (isChannel && joins)
            Join(peer.User, request.ChannelType, request.Cid);
        else if (isChannel)
            Leave(peer.User, request.ChannelType, request.Cid);
    }

    void Register(string user, string token)
    {
        // A name that registers again keeps its first record, but its new token still goes to
        // AllowLogin.
        testers.TryAdd(user, new RoleRecord { Account = user, Card = new Role_Base_Info { Name = user }, Room = "" });
        AllowLogin(user, token);
    }
}
