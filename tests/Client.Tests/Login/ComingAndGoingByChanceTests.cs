/*
 * Plays random evenings in which two accounts log in, move about and log out while connections and
 * servers fail, and checks that the way into the room stays open. The test hands Chance.Play a
 * seed, a number of deeds and a factory for evenings. An Evening has a world of its own but shares
 * one player with the other evenings. Its Do picks a deed that fits the player's stage, and GetIn
 * removes the lasting faults and acts on what the window offers until Lacking finds nothing
 * missing. The dictionaries roles and letters hold the expected numbers, which Compare and Lacking
 * hold against the client and the servers.
 */
using Engine;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>
/// Players come, go and come back in any order, and whatever can break does. As soon as all is well again, who has the right password
/// stands in his room as himself, and whoever wants to can reach him there.
/// </summary>
public sealed class ComingAndGoingByChanceTests
{
    [Fact]
    public void WhateverHasHappenedPlayersGetIn() => FreshClient.Run(static () =>
    {
        // Created when the first evening asks for its value, and then shared. By that time, the
        // field initializer of the evening has already built a world, so there are servers to log
        // in to.
        var player = new Lazy<Player>(static () => new Player());
        for (int seed = 1; seed <= 3; seed++)
            Chance.Play(seed, deeds: 25, () => new Evening(player));
    });

    /// <summary>Ann and Bob play on one machine, never both at the same time.</summary>
    sealed class Evening : IEvening
    {
        /// <summary>What somebody does or meets with, and at which stages of his way he can; none: at all.</summary>
        static readonly (string What, string[] Stages, Action<Evening, Random> Do)[] deeds =
        [
            ("logs in", ["login"], static (one, _) => one.LogIn()),
            ("mistakes his password", ["login"], static (one, _) => one.Decide($"LogIn('{one.who}', 'wrong')")),
            ("signs up with a name that is taken", ["login"], static (one, _) => one.Decide($"SignUp('{one.who}', 'other')")),
            ("gives way to the other", ["login"], static (one, _) => one.who = one.who == "ann" ? "bob" : "ann"),
            ("chooses a realm", ["servers"], static (one, _) => one.Decide("ChooseServer(1)")),
            ("turns back", ["servers", "queue", "roles", "reconnecting"], static (one, _) => one.Decide("LogOut()")),
            ("makes a role", ["roles"], static (one, chance) => one.Create(chance.Next(3))),
            ("enters", ["roles"], static (one, _) => one.Enter()),
            ("goes home", ["room"], static (one, _) => one.Decide("GoHome()")),
            ("goes to the harbour", ["room"], static (one, _) => one.Decide("ChangeRoom('harbour')")),
            ("changes his mind on the way home", ["room"], static (one, _) => one.Decide("GoHome() flow.LeaveRoom()")),
            ("leaves the room", ["room"], static (one, _) => one.Decide("LeaveRoom()")),
            ("ends his game", ["room"], static (one, _) => one.Decide("Leave()")),
            ("gets a letter", [], static (one, _) => one.Write()),
            ("logs in elsewhere, too", [], static (one, _) => one.LogInElsewhere()),
            ("loses all lines", [], static (one, _) => one.world.DropAll()),
            ("loses the lobby as it hears him", [], static (one, chance) => DropWhenHeard(one.Realm.Lobby, chance.Next(8))),
            ("loses the room as it hears him", [], static (one, chance) => DropWhenHeard(one.Realm.Games[0], chance.Next(8))),
            ("gets no answer from the login service", [], static (one, _) => one.world.Servers.Login.Faults = new Faults { Cut = 10 }),
            ("finds the realm full", [], static (one, _) => one.Fill()),
            ("sees the servers begin anew", [], static (one, _) => one.world.Restart()),
            ("shuts the machine for an hour", [], static (_, _) => Headless.Frame(3600)),
            .. Enumerable.Repeat<(string, string[], Action<Evening, Random>)>(("wants to get in", [], static (one, _) => one.GetIn()), 4),
        ];

        /// <summary>
        /// Takes the only place in a full realm. No deed logs in with this account.
        /// </summary>
        const string Stranger = "eve";

        readonly TestWorld world = new();
        readonly Player player;

        /// <summary>So many roles each was shown.</summary>
        readonly Dictionary<string, long> roles = [];

        /// <summary>So many letters were sent to each role, besides the first that everybody gets.</summary>
        readonly Dictionary<ulong, int> letters = [];

        /// <summary>
        /// The account that plays now. It changes only at the stage "login", so nobody takes over
        /// another's session.
        /// </summary>
        string who = "ann";

        /// <summary>
        /// The shared player may come from an earlier evening with another world, so the address is
        /// set up again and the player is sent to the login before the first deed.
        /// </summary>
        public Evening(Lazy<Player> player)
        {
            this.player = player.Value;
            ServerManager.Instance.InitGameURL();
            this.player.Do("LogOut()", "login");
        }

        /// <summary>
        /// Looked up on each use and not kept, because a deed can restart the world in the middle
        /// of an evening.
        /// </summary>
        Realm Realm => world.Servers.Realms[0];

        /// <summary>
        /// Gives each deed a random rank and takes the first that fits the stage. Deeds without
        /// stages fit everywhere, so there is always one. In the room, 18 entries fit, and 4 of
        /// them are "wants to get in", which makes its chance 4 in 18.
        /// </summary>
        public string Do(Random chance)
        {
            // In an order that doesn't depend on what was done before.
            var deed = deeds.OrderBy(_ => chance.Next()).First(deed => deed.Stages.Length == 0 || deed.Stages.Contains(player.Stage));
            // Put together before the deed runs, because the deed can change both the account and
            // the stage.
            string done = $"{who}, {player.Stage}, {deed.What}";
            // From 0 to 18 frames. In two of five cases it is 0, and the next deed meets a client
            // that is still busy with this one.
            int frames = chance.Next(3) * chance.Next(10);
            deed.Do(this, chance);
            for (int i = 0; i < frames; i++)
                Pass();
            return done;
        }

        /// <summary>Nobody loses a role.</summary>
        public void Compare()
        {
            if (player.Stage != "roles")
                return;
            // An account that hasn't been seen yet is compared with 0. The number may grow but not
            // shrink: after 2 roles, a list with 1 fails.
            Assert.InRange(player.RoleCount, roles.GetValueOrDefault(who), long.MaxValue);
            roles[who] = player.RoleCount;
        }

        public void Dispose()
        {
            // The player outlives this world, and so leaves it before its servers are gone.
            player.Do("LogOut()", "login");
            world.Dispose();
        }

        /// <summary>Time passes, and no faster than servers answer.</summary>
        static void Pass()
        {
            Headless.Frame(0.05);
            // Real time, which the servers need for their answers while the client's clock moves
            // on by 0.05 seconds a frame.
            Thread.Sleep(10);
        }

        /// <summary>After so many messages: what was said last counts, and nobody hears the answer.</summary>
        static void DropWhenHeard(MessageServer server, int messages) => server.Watcher = (_, _) =>
        {
            // Counts down with each message heard. With 2, the first two pass and the third drops
            // all lines. Then the number is negative and the watcher does nothing more.
            if (messages-- != 0)
                return;
            foreach (var peer in server.Peers)
                peer.Drop();
        };

        void Decide(string call) => player.Decide(call);

        void LogIn() => Decide($"LogIn('{who}', 'secret')");

        /// <summary>
        /// Deeds pass 0 to 2 and GoOn passes 0, so the same name, such as "ann 0", can be asked for
        /// again.
        /// </summary>
        void Create(int number) => Decide($"CreateRole({{ name = '{who} {number}', mod_id = 2 }})");

        void Enter()
        {
            // Lua counts from 1, so the call enters with the last role of the list. In an empty
            // list, there would be nothing to take the id from.
            if (player.RoleCount > 0)
                Decide("EnterGame(flow.roles[#flow.roles].role_id)");
        }

        void Write()
        {
            // Matches only if the account has a role, and takes the first one. Otherwise, nothing
            // is sent or counted.
            if (Realm.Players.RolesOf(who) is not [{ Card.RoleId: var role }, ..])
                return;
            Realm.Mail.Send(role, "worm");
            // Must keep pace with Send, because Lacking expects exactly this many letters and the
            // first one.
            letters[role] = letters.GetValueOrDefault(role) + 1;
        }

        void LogInElsewhere()
        {
            foreach (var role in Realm.Players.RolesOf(who))
                Realm.Kick(role, ClientKickOffStatus.AnotherLogin);
        }

        void Fill()
        {
            // The stranger's token takes the single place, so whoever comes next has to wait until
            // GetIn raises the number again.
            Realm.Queue.Places = 1;
            Realm.LobbyTokens.Issue(Stranger);
        }

        /// <summary>Nothing is in his way any more.</summary>
        void GetIn()
        {
            const double Patience = 5;
            // Faults, watchers and the full realm outlast the deeds that caused them. If one
            // stayed, the wait below might never end well.
            world.Servers.Login.Faults = new Faults();
            foreach (var server in world.Lines)
                server.Watcher = null;
            Realm.Queue.Places = 1000;

            var (last, since, way) = ("", 0.0, "");
            Headless.Until(
                () =>
                {
                    Pass();
                    string now = $"{player.Stage} {player.RoleCount} {player.Message}";
                    // GoOn acts when the stage, the number of roles or the message has changed,
                    // and again after 5 seconds without a change. A request that got lost is thus
                    // repeated, but not in each frame.
                    bool isLong = Clock.RealTime - since > Patience;
                    if (now != last || isLong)
                    {
                        (last, since, way) = (now, Clock.RealTime, $"{way}\n{now}");
                        GoOn(isLong);
                    }
                    return player.Stage == "room" && Lacking() == "";
                },
                $"{who} is in his room", () => Lacking() + way);
        }

        /// <summary>Does what the window offers.</summary>
        /// <param name="isLong">Nothing has happened for a while.</param>
        void GoOn(bool isLong)
        {
            Compare();
            switch (player.Stage)
            {
                case "login":
                    LogIn();
                    break;
                case "servers":
                    Decide("ChooseServer(1)");
                    break;
                case "roles" when player.RoleCount == 0:
                    Create(0);
                    break;
                case "roles":
                    Enter();
                    break;
                // The client first gets time to reconnect by itself. At stages without a case,
                // such as "queue" or "entering", waiting is all there is to do.
                case "reconnecting" when isLong:
                    Decide("LogOut()");
                    break;
            }
        }

        /// <returns>What he must have in a room and hasn't yet; nothing when all is well.</returns>
        string Lacking()
        {
            if (Realm.Players.Find(ServerManager.Instance.mGameServerRoleInfo?.role_id ?? 0) is not { } role)
                return "a role";
            ulong id = role.Card.RoleId;
            var chat = ChatManager.GetInstance();
            // The first check that fails names what is missing. After two letters from Write, the
            // last one expects 3 mails.
            return role.Account != who || RoleManager.Instance.GetRoleNickName() != role.Card.Name ? "a role of his own"
                : GameApp.Instance.GameData.CurLevelData.CurRoomID != role.Room ? $"the way to {role.Room}"
                : !Realm.Lobby.IsOnline(id) ? "friends who know that he is there"
                : chat.status != ChatClientManager.ConnectStatus.Connect || chat.CurrentUserID != $"{id}" ? "the chat"
                : MailManager.Instance.GetMails().Count != letters.GetValueOrDefault(id) + 1 ? "his letters, and nobody else's"
                : "";
        }
    }
}
