using Engine;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>
/// Players log in and out in any order, and everything that can fail does. As soon as the servers work again, a player with the right
/// password gets into the right room with the right character, and receives chat and mail there.
/// </summary>
public sealed class RandomLoginTests
{
    [Fact]
    public void LoginAfterFaults_Succeeds() => FreshClient.Run(static () =>
    {
        var player = new Lazy<LoginDriver>(static () => new LoginDriver());
        for (int seed = 1; seed <= 3; seed++)
            RandomPlay.Run(seed, actions: 25, () => new LoginSession(player));
    });

    /// <summary>Ann and Bob take turns on one computer.</summary>
    sealed class LoginSession : IRandomSession
    {
        /// <summary>What can happen, and at which stages of the login. Events without stages can happen at any time.</summary>
        static readonly (string What, string[] Stages, Action<LoginSession, Random> Do)[] actions =
        [
            ("logs in", ["login"], static (session, _) => session.LogIn()),
            ("enters a wrong password", ["login"], static (session, _) => session.Call($"LogIn('{session.account}', 'wrong')")),
            ("signs up with a name that is taken", ["login"], static (session, _) => session.Call($"SignUp('{session.account}', 'other')")),
            ("lets the other player use the computer", ["login"], static (session, _) => session.account = session.account == "ann" ? "bob" : "ann"),
            ("chooses a realm", ["servers"], static (session, _) => session.Call("ChooseServer(1)")),
            ("cancels", ["servers", "queue", "roles", "reconnecting"], static (session, _) => session.Call("LogOut()")),
            ("creates a character", ["roles"], static (session, chance) => session.Create(chance.Next(3))),
            ("enters the room", ["roles"], static (session, _) => session.Enter()),
            ("goes home", ["room"], static (session, _) => session.Call("GoHome()")),
            ("goes to the harbour", ["room"], static (session, _) => session.Call("ChangeRoom('harbour')")),
            ("cancels on the way home", ["room"], static (session, _) => session.Call("GoHome() flow.LeaveRoom()")),
            ("leaves the room", ["room"], static (session, _) => session.Call("LeaveRoom()")),
            ("quits the game", ["room"], static (session, _) => session.Call("LogOutAndForgetPassword()")),
            ("gets a letter", [], static (session, _) => session.SendLetter()),
            ("logs in on another computer", [], static (session, _) => session.LogInElsewhere()),
            ("loses all connections", [], static (session, _) => session.world.DropAll()),
            ("loses the lobby after a request", [], static (session, chance) => DropAfterMessages(session.Realm.Lobby, chance.Next(8))),
            ("loses the room after a request", [], static (session, chance) => DropAfterMessages(session.Realm.Games[0], chance.Next(8))),
            ("gets no response from the login service", [], static (session, _) => session.world.Servers.Login.Faults = new Faults { Cut = 10 }),
            ("finds the realm full", [], static (session, _) => session.FillRealm()),
            ("sees the servers restart", [], static (session, _) => session.world.Restart()),
            ("suspends the computer for an hour", [], static (_, _) => Headless.Frame(3600)),

            // This is four times as likely as each of the others.
            .. Enumerable.Repeat<(string, string[], Action<LoginSession, Random>)>(
                ("wants to reach the room", [], static (session, _) => session.ReachRoom()), 4),
        ];

        const string Stranger = "eve";

        readonly TestWorld world = new();
        readonly LoginDriver player;

        /// <summary>How many characters each account had in its list.</summary>
        readonly Dictionary<string, long> roles = [];

        /// <summary>How many letters each character was sent, besides the welcome letter.</summary>
        readonly Dictionary<ulong, int> letters = [];

        string account = "ann";

        public LoginSession(Lazy<LoginDriver> player)
        {
            this.player = player.Value;
            ServerManager.Instance.InitGameURL();
            this.player.CallAndAwait("LogOut()", "login");
        }

        Realm Realm => world.Servers.Realms[0];

        public string DoRandomAction(Random chance)
        {
            // The choice depends only on the random numbers and the current stage.
            var action = actions.OrderBy(_ => chance.Next()).First(action => action.Stages.Length == 0 || action.Stages.Contains(player.Stage));
            string done = $"{account}, {player.Stage}, {action.What}";
            int frames = chance.Next(3) * chance.Next(10);
            action.Do(this, chance);
            for (int i = 0; i < frames; i++)
                Advance();
            return done;
        }

        /// <summary>Fails if a character has disappeared from the list.</summary>
        public void Check()
        {
            if (player.Stage != "roles")
                return;
            Assert.InRange(player.CharacterCount, roles.GetValueOrDefault(account), long.MaxValue);
            roles[account] = player.CharacterCount;
        }

        public void Dispose()
        {
            player.CallAndAwait("LogOut()", "login");
            world.Dispose();
        }

        /// <summary>Lets time pass, but slowly enough for the servers to respond.</summary>
        static void Advance()
        {
            Headless.Frame(0.05);
            Thread.Sleep(10);
        }

        /// <summary>Ends the connections after this many messages. The last one is handled, but its response is lost.</summary>
        static void DropAfterMessages(MessageServer server, int messages) => server.Watcher = (_, _) =>
        {
            if (messages-- != 0)
                return;
            foreach (var peer in server.Peers)
                peer.Drop();
        };

        void Call(string call) => player.Call(call);

        void LogIn() => Call($"LogIn('{account}', 'secret')");

        void Create(int number) => Call($"CreateRole({{ name = '{account} {number}', mod_id = 2 }})");

        void Enter()
        {
            if (player.CharacterCount > 0)
                Call("EnterGame(flow.roles[#flow.roles].role_id)");
        }

        void SendLetter()
        {
            if (Realm.Players.RolesOf(account) is not [{ Card.RoleId: var role }, ..])
                return;
            Realm.Database.Run(() => Realm.Mail.Send(role, "worm"));
            letters[role] = letters.GetValueOrDefault(role) + 1;
        }

        void LogInElsewhere()
        {
            foreach (var role in Realm.Players.RolesOf(account))
                Realm.Kick(role, ClientKickOffStatus.AnotherLogin);
        }

        void FillRealm()
        {
            Realm.Queue.Capacity = 1;
            Realm.LobbyTokenFor(Stranger);
        }

        /// <summary>Removes all faults and waits until the player is in the room.</summary>
        void ReachRoom()
        {
            const double Patience = 5;
            world.Servers.Login.Faults = new Faults();
            foreach (var server in world.MessageServers)
                server.Watcher = null;
            Realm.Queue.Capacity = 1000;

            var (last, since, history) = ("", 0.0, "");
            Headless.Until(
                () =>
                {
                    Advance();
                    string now = $"{player.Stage} {player.CharacterCount} {player.Message}";
                    bool isStuck = Clock.RealTime - since > Patience;
                    if (now != last || isStuck)
                    {
                        (last, since, history) = (now, Clock.RealTime, $"{history}\n{now}");
                        ContinueLogin(isStuck);
                    }
                    return player.Stage == "room" && Missing() == "";
                },
                $"{account} is in the room", () => Missing() + history);
        }

        /// <summary>Chooses the next step at the login.</summary>
        /// <param name="isStuck">Whether nothing has happened for a while.</param>
        void ContinueLogin(bool isStuck)
        {
            Check();
            switch (player.Stage)
            {
                case "login":
                    LogIn();
                    break;
                case "servers":
                    Call("ChooseServer(1)");
                    break;
                case "roles" when player.CharacterCount == 0:
                    Create(0);
                    break;
                case "roles":
                    Enter();
                    break;
                case "reconnecting" when isStuck:
                    Call("LogOut()");
                    break;
            }
        }

        /// <returns>What the player still misses in the room; empty if all is well.</returns>
        string Missing()
        {
            if (Realm.Players.Find(ServerManager.Instance.mGameServerRoleInfo?.role_id ?? 0) is not { } role)
                return "a character";
            ulong id = role.Card.RoleId;
            var chat = ChatManager.GetInstance();
            return role.Account != account || RoleManager.Instance.GetRoleNickName() != role.Card.Name ? "their own character"
                : GameApp.Instance.GameData.CurLevelData.CurRoomID != role.Room ? $"the way to {role.Room}"
                : !Realm.Lobby.IsOnline(id) ? "being online for friends"
                : chat.status != ChatClientManager.ConnectStatus.Connect || chat.CurrentUserID != $"{id}" ? "the chat"
                : MailManager.Instance.GetMails().Count != letters.GetValueOrDefault(id) + 1 ? "their own letters"
                : "";
        }
    }
}
