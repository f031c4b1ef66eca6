using chat.client;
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
                ? ann.Client.Messages.SendPersonalMsgInfo(bob.User, $"{i}", 0, _ => answers++, "", MsgType.KMsgTypeText)
                : ann.Client.Messages.SendChannelMsgInfo(Channel, "guild", $"{i}", _ => answers++, "", MsgType.KMsgTypeText));

            // The service keeps the latest few hundred lines of a channel.
            Headless.Until(() => i - bob.Heard.Count < 200);
        }
        Headless.Until(() => answers == lines && bob.Heard.Count >= lines);
        Assert.Equal(0, world.Line.CutsLeft);

        // In each conversation they come in order.
        Assert.Equal(Enumerable.Range(0, lines).Select(i => $"{i}").OrderBy(i => int.Parse(i) % 2), bob.Heard.OrderBy(i => int.Parse(i) % 2));
        Assert.Empty(ann.Heard);
    });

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
            server = new ChatServer(players, Path.Combine(folder, "chat"), TimeProvider.System);
            server.Start();
            Line = new CutLine(server.Port, cuts);
        }

        public CutLine Line { get; }

        public Talker Enter(string name)
        {
            ulong role = players.Create(name, new Role_Base_Info { Name = name })!.Card.RoleId;
            server.Join(role, Channel, "guild");
            var talker = new Talker(ChatServer.UserOf(role));
            talkers.Add(talker);
            talker.Client.AsyncLogin(Line.Url + "/proxy", new LoginReq { Uid = talker.User, Token = server.Expect(role) });
            Headless.Until(() => talker.Client.Status == ChatClientManager.ConnectStatus.Connect);
            return talker;
        }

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
        public Talker(string user)
        {
            User = user;
            Client.Messages.msgInfoDelegate += line => Heard.Add(line.Data.Content);
            Client.Messages.msgInfoListDelegate += list => Heard.AddRange(list.DataList.Select(line => line.Content));
        }

        public string User { get; }

        public ChatClientManager Client { get; } = new();

        public List<string> Heard { get; } = [];
    }
}
