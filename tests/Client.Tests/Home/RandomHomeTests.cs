/*
 * Sends random requests from two players in one home, and compares the materials in the saved
 * records before and after. RandomPlay.Run creates a HomeSession for a seed; the session's
 * DoRandomAction makes one move and describes it, and Check compares the current sum with the one
 * from the start. For a valid comparison, Count breaks each item and structure down into its basic
 * materials, so crafting and building don't change the sum. KnownValue fills the random messages
 * with values that often fit, so that many requests get past the first checks.
 */
using System.Text.Json.Nodes;
using Google.Protobuf.Reflection;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>
/// Ann builds, crafts and rearranges her home while a friend is there. Both also send invalid requests. The sum of all materials must stay
/// the same, even when the servers are killed.
/// </summary>
public sealed class RandomHomeTests
{
    [Fact]
    public void RandomChangesAtHome_LoseAndDuplicateNothing() => FreshClient.Run(static () =>
    {
        // The seeds are fixed, and each run gets a session of its own, so a failure can be traced
        // to its seed.
        for (int seed = 1; seed <= 3; seed++)
            RandomPlay.Run(seed, actions: 200, static () => new HomeSession());
    });

    sealed class HomeSession : IRandomSession
    {
        /// <summary>
        /// This is a part of an object, without braces around it, because it is inserted into the
        /// records of both players.
        /// </summary>
        const string Items = """
            "belongings": { "worn": [{ "kind": "backpack", "place": 4 }], "bag": [
                { "kind": "log", "place": 1, "count": 20 }, { "kind": "log", "place": 2, "count": 20 }, { "kind": "plank", "place": 3, "count": 40 },
                { "kind": "stone", "place": 4, "count": 40 }, { "kind": "stone", "place": 5, "count": 40 }, { "kind": "rope", "place": 6, "count": 9 },
                { "kind": "cutgrass", "place": 7, "count": 40 }, { "kind": "flint", "place": 8, "count": 9 }, { "kind": "seeds", "place": 9, "count": 9 }
            ] }
            """;

        /// <summary>
        /// One of these is picked at random for each request. ClientHomeBuildReq appears twice and
        /// thus has a chance of 2 in 14.
        /// </summary>
        static readonly ClientMessageID[] requests =
        [
            ClientMessageID.ClientHomeBuildReq, ClientMessageID.ClientHomeBuildReq, ClientMessageID.ClientMakeBuildingReq,
            ClientMessageID.ClientPlaceBuildingReq, ClientMessageID.ClientRecycleBuildingReq, ClientMessageID.ClientMoveBuildingReq,
            ClientMessageID.ClientUpgradeBuildingReq, ClientMessageID.ClientChangeBuildskinReq, ClientMessageID.ClientManufactureInstanceReq,
            ClientMessageID.ClientCreateNewLayoutReq, ClientMessageID.ClientChangeHomeLayoutReq, ClientMessageID.ClientHomeLayoutOverlayReq,
            ClientMessageID.ClientManufactureReq, ClientMessageID.ClientItemLoseLandReq,
        ];

        /// <summary>
        /// Structures are mixed with plain items, so that some requests name something that can't
        /// be built.
        /// </summary>
        static readonly string[] kinds = ["fence", "crate", "workbench", "floor_homewood", "carrot_plant", "campfire", "rope", "axe"];

        /// <summary>
        /// Both players start in Ann's home, and each is in the other's list of friends. Only Ann
        /// owns the home, so Bob's requests test what a guest may do.
        /// </summary>
        readonly TestRealm world = new(
            ("roles/7001", $$"""{ "account": "ann", "card": { "roleId": "7001", "name": "Ann" }, "room": "home 7001", {{Items}} }"""),
            ("roles/7002", $$"""{ "account": "bob", "card": { "roleId": "7002", "name": "Bob" }, "room": "home 7001", {{Items}} }"""),
            ("friends/7001", """{ "friends": [7002] }"""), ("friends/7002", """{ "friends": [7001] }"""),
            ("rooms/home%207001", """{ "structures": [{ "kind": "chest", "x": 100, "z": 100, "by": 7001 }, { "kind": "workbench", "x": -200, "z": 0 }] }"""));

        readonly PlayerWithBags[] players;
        /// <summary>
        /// The sum at the start, as text. It stays the same for the whole session.
        /// </summary>
        readonly string before;

        public HomeSession()
        {
            // Ann must come first, because DoRandomAction takes index 0 for the owner. The array
            // is filled at once, so each player is created only once.
            players = [.. new ulong[] { 7001, 7002 }.Select(role => new PlayerWithBags(world.Realm, world.Realm.Players.Find(role)!))];
            before = Count();
        }

        public string DoRandomAction(Random chance)
        {
            // Next(3) gives 0, 1 or 2, and the integer division turns these into 0, 0 and 1, so
            // Ann acts in two of three cases.
            int index = chance.Next(3) / 2; // The owner acts more often, because a guest can do less.
            var player = players[index];
            string action = "moves some things";
            // Of six numbers, 0 reconnects, 1 moves things, and the remaining four send a request.
            switch (chance.Next(6))
            {
                case 0:
                    player.Reconnect();
                    action = "loses the connection, and reconnects";
                    break;
                case 1:
                    player.DoRandomAction(chance);
                    break;
                default:
                    var id = requests[chance.Next(requests.Length)];
                    var request = RandomPlay.RandomMessage(id, chance, field => KnownValue(player, chance, field));
                    player.Send(id, request);
                    action = $"requests {id} {request}";
                    break;
            }
            player.Sync();
            Headless.Time.Advance(2);
            return $"{(index == 0 ? "Ann" : "Bob")} {action}";
        }

        public void Check()
        {
            // Both texts list the materials in the same order, so comparing them compares all
            // amounts, and a failure shows both sums.
            string now = Count();
            Assert.True(now == before, $"There was {before}; now there is {now}");
        }

        public void Dispose()
        {
            // The players leave before the realm they are connected to is disposed.
            foreach (var player in players)
                player.Dispose();
            world.Dispose();
        }

        /// <summary>
        /// Chooses a value by the field's name alone. The result can still be useless: null if the
        /// kind has no plan, or 0 if the player has no such item and no seeds either.
        /// </summary>
        static object? KnownValue(PlayerWithBags player, Random chance, FieldDescriptor field)
        {
            string kind = kinds[chance.Next(kinds.Length)];
            return field.Name switch
            {
                "x" or "z" => chance.Next(-12, 13) * 50,
                "building_id" => Plan.Of(kind)?.Id,
                "layout_id" or "id1" or "id2" => chance.Next(3),
                "item_obj_id" or "instance_id" => player.IdsOf(kind).Concat(player.IdsOf("seeds")).FirstOrDefault(),
                "obj_id" => player.EntityIdOf(kind),
                _ => kind,
            };
        }

        /// <summary>Counts the materials in the saved records.</summary>
        string Count()
        {
            // Sorted by name, so that the text doesn't depend on the order of the records.
            var all = new SortedDictionary<string, double>();
            foreach (var (_, record) in world.Records)
                Add(JsonNode.Parse(record));
            return string.Join(", ", all.Select(static item => $"{item.Value} {item.Key}"));

            void Add(JsonNode? node)
            {
                // Lists have no materials of their own, only their entries.
                if (node is JsonArray list)
                {
                    foreach (var entry in list)
                        Add(entry);
                }
                if (node is not JsonObject record)
                    return;
                // An entry without a count stands for one piece. Its parts are visited afterwards
                // as well, so the contents of a container are added to the container itself.
                if (record["kind"] is { } kind)
                    AddMaterials($"{kind}", record["count"]?.GetValue<double>() ?? 1);
                foreach (var (part, value) in record)
                {
                    // The store maps kinds directly to numbers, without "kind" entries, so the
                    // general search would overlook it.
                    if (part == "store")
                        value!.AsObject().ToList().ForEach(stored => AddMaterials(stored.Key, stored.Value!.GetValue<double>()));
                    else if (part != "layouts") // Layouts contain only positions, no materials.
                        Add(value);
                }
            }

            // Replaces a kind by its ingredients until only basic materials are left. With a
            // recipe that makes 4 pieces from 2 logs, 6 pieces would count as 6 * 2 / 4 = 3 logs.
            // Such divisions can leave fractions, hence double.
            void AddMaterials(string kind, double count)
            {
                var recipe = Recipe.Of(kind);
                // The recipe takes precedence. Without one, the cost of the plan is used, which is
                // for a single structure, so the division below is by 1.
                KeyValuePair<string, int>[] parts = recipe == null ? [.. Plan.CostOf(kind)] : [.. recipe.Needs];
                foreach (var (part, needed) in parts)
                    AddMaterials(part, count * needed / (recipe?.Makes ?? 1));
                // Only kinds without ingredients are added up, or a crafted thing would count both
                // as itself and as its materials.
                if (parts.Length == 0)
                    all[kind] = all.GetValueOrDefault(kind) + count;
            }
        }
    }
}
