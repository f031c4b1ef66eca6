using Google.Protobuf;
using Servers;
using Tovrin;

namespace Game.Tests;

public sealed class SampleServerTests
{
    const string SecondLine = "Second";

    [Fact]
    public void RolesAreKeptAsReadableFiles()
    {
        string folder = Directory.CreateTempSubdirectory("players-").FullName;
        try
        {
            var book = new PlayerBook(folder);
            string[] accounts = ["ann", "../ann", "Ann/.", "Ännchen"];
            foreach (string account in accounts)
            {
                var made = book.Create(account, new Role_Base_Info { Name = "Role of " + account, ModId = 2 })!;
                made.X = -50;
                book.Save(made);
            }
            Assert.Null(book.Create("ann", new Role_Base_Info { Name = "Role of ann" }));
            Assert.Equal(accounts.Length, Directory.GetFiles(Path.Combine(folder, "accounts")).Length);
            Assert.Contains("\"name\": \"Role of ann\"", File.ReadAllText(Path.Combine(folder, "roles", "7001.json")));

            var reopened = new PlayerBook(folder);
            foreach (string account in accounts)
            {
                var role = Assert.Single(reopened.RolesOf(account));
                Assert.Equal(("Role of " + account, 2, -50), (role.Card.Name, role.Card.ModId, role.X));
            }
            string pass = reopened.IssuePass(7001);
            Assert.Null(reopened.Admit(7002, pass));
            Assert.Equal("ann", reopened.Admit(7001, pass)!.Account);
            Assert.False(reopened.Delete("Ännchen", 7001));
            Assert.True(reopened.Delete("ann", 7001));
            Assert.Empty(reopened.RolesOf("ann"));
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    [Fact]
    public void PlayersSeeEachOtherComeWalkAndGo() => FreshClient.Run(static () =>
    {
        using var backend = new Backend();
        backend.EnterGame();
        var seen = new List<string>();
        GNetManager.Instance.AddNetMsgReceiver(typeof(Server_Creature_Appear),
            e => seen.Add("comes " + ((Server_Creature_Appear)e.Data!).Creature.Name));
        GNetManager.Instance.AddNetMsgReceiver(typeof(Server_Pos_Sync), e => seen.Add("at " + ((Server_Pos_Sync)e.Data!).X));
        GNetManager.Instance.AddNetMsgReceiver(typeof(Server_Creature_Disappear), _ => seen.Add("goes"));

        var bob = backend.Players.Create("bob", new Role_Base_Info { Name = "Bob" })!.Card.RoleId;
        var line = OpenSecondLine(backend.Game.Port);
        Send(ClientMessageID.ClientAuthGameRequest,
            new Client_AuthGameRequest { RoleId = bob, Token = backend.Players.IssuePass(bob) });
        Send(ClientMessageID.ClientReadyNtf, new Client_Ready_Ntf());
        Send(ClientMessageID.ClientRoleMove, new Client_Role_Move { X = 250 });
        Headless.Until(() => seen.Count == 2);
        line.Close(byReset: false);
        Headless.Until(() => seen.Count == 3);
        Assert.Equal(["comes Bob", "at 250", "goes"], seen);
        Assert.Equal(250, Assert.Single(backend.Players.RolesOf("bob")).X);
    });

    /// <summary>Another player's connection, without the client's own manager.</summary>
    static GTCPConnect OpenSecondLine(int port)
    {
        var line = new GTCPConnect(sendLength: 30000) { IP = "127.0.0.1", Port = port };
        GNetManager.Instance.AddConnect(SecondLine, line);
        line.AddProtocol(new GTovrinSharedImpl());
        var node = NetCryptMgr.Instance.GetConnectMsg(SecondLine);
        node.Crypt(true, (int)ClientMessageID.ClientExchangeKeyRequest, (int)ServerMessageID.ServerExchangeKeyResponse);
        line.ConnectAsync();
        Headless.Until(() => line.Connected);
        Send(ClientMessageID.ClientExchangeKeyRequest, new Client_ExchangeKeyRequest { PublicKey = node.GenerateClientPublicKey() });
        Headless.Until(() => node.Cipher != null);
        return line;
    }

    static void Send(ClientMessageID id, IMessage message) =>
        Assert.True(GNetUtil.SendNetMessage((uint)id, message, SecondLine));
}
