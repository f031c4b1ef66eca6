using System.Security.Cryptography;
using chat.base_define;
using chat.client;
using Tovrin;

namespace Servers;

/// <summary>
/// A chat for trying out clients: whoever registers may come, under any name, and joins channels by himself. Some accounts for
/// tests of its load are known already.
/// </summary>
public sealed class ChatTrial : ChatServer
{
    /// <summary>Where test screens look for it.</summary>
    public const int UsualPort = 15509;

    /// <summary>The word of the accounts that needn't register.</summary>
    const string KnownWord = "100001";

    readonly Dictionary<string, RoleRecord> testers = [];

    public ChatTrial(string folder) : base(new PlayerBook(folder), Path.Combine(folder, "chat"), TimeProvider.System)
    {
        string[] known = ["Master", "TestLogInOut", .. Enumerable.Range(0, 30).Select(number => $"Client{number:00}")];
        foreach (string user in known)
            Register(user, KnownWord);
        On("/chatservice", question =>
        {
            string word = RandomNumberGenerator.GetHexString(32);
            Register((string?)question["uid"] ?? "", word);
            return new { token = word };
        });
    }

    private protected override RoleRecord? RoleOf(string user)
    {
        lock (testers)
            return testers.GetValueOrDefault(user);
    }

    private protected override void HandleOther(ChatPeer peer, CmdClientProtoId id, byte[] body)
    {
        if (id != CmdClientProtoId.KChatClientChannelChangeMemberReq)
            return;
        var wish = ChannelChangeMemberReq.Parser.ParseFrom(body);
        bool joins = wish.ChangeType == ChannelModifyType.KChannelModifyTypeAdd;

        // Type 0 is what two say to each other.
        bool isChannel = wish.ChannelType != 0 && wish.Cid.Length > 0;
        peer.Send(CmdClientProtoId.KChatClientChannelChangeMemberRsp, new ChannelChangeMemberRsp
        {
            Result = isChannel, Appid = wish.Appid, ChannelType = wish.ChannelType, Cid = wish.Cid, ChangeType = wish.ChangeType,
        });
        if (isChannel && joins)
            Join(peer.User, wish.ChannelType, wish.Cid);
        else if (isChannel)
            Leave(peer.User, wish.ChannelType, wish.Cid);
    }

    void Register(string user, string word)
    {
        lock (testers)
            testers.TryAdd(user, new RoleRecord { Account = user, Card = new Role_Base_Info { Name = user }, Room = "" });
        Expect(user, word);
    }
}
