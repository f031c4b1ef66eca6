/*
 * Searches for everything that a player can reach by growing two sets until they stop changing:
 * names that are known, and quests that are done. The rules are read from the JSON resources of
 * the server's assembly. Kinds are compared, not amounts, and a quest that is missing from the
 * second set at the end makes the test fail.
 */
using System.Text.Json.Nodes;
using Servers;

namespace Game.Tests;

/// <summary>Checks that the rules of the sample world allow players to finish it, starting with an empty bag.</summary>
public sealed class PlayableWorldTests
{
    /// <summary>Everything that the player can already get, build, meet and enter.</summary>
    readonly HashSet<string> known = [];

    [Fact]
    public void EveryQuest_CanBeFinished()
    {
        JsonObject resources = Rules("resources"), creatures = Rules("creatures"), quests = Rules("quests"), dungeons = Rules("dungeons");
        // The empty string stands for the predecessor of a quest that has no "after", so such
        // quests pass the check below.
        var done = new HashSet<string> { "" };
        known.UnionWith(["pot", "campfire", "workbench", "home"]); // they stand in the valley
        known.UnionWith(Rules("questplaces").Select(place => place.Key));
        known.UnionWith(creatures["neighbours"]!.AsArray().Select(creature => (string)creature!["kind"]!));
        foreach (var growth in resources)
            AddItems(growth.Value!, "gives", "drops");
        foreach (var kind in creatures["kinds"]!.AsObject())
            AddItems(kind.Value!, "drops");
        foreach (var dungeon in dungeons)
            AddItems(dungeon.Value!, "first");

        // Starting at -1 forces the first pass. Both sets can just grow, so an equal sum means
        // that a pass has found nothing new.
        for (int previousCount = -1; previousCount != known.Count + done.Count;)
        {
            previousCount = known.Count + done.Count;
            // The rows are filtered while the set is being filled, so an item can already serve as
            // an ingredient for a later row of the same pass.
            known.UnionWith(Rules("items").Where(row => CanMake(row.Value!["craft"]) || CanMake(row.Value["cook"])).Select(row => row.Key));
            known.UnionWith(Rules("structures").Where(row => CanMake(row.Value)).Select(row => row.Key));
            foreach (var (id, quest) in quests)
            {
                if (!done.Contains(quest!["after"]?.ToString() ?? "") || !HasAll(quest["goals"]))
                    continue;
                done.Add(id);
                AddItems(quest, "gifts");
            }
        }
        Assert.Empty(quests.Select(quest => quest.Key).Except(done));
    }

    static JsonObject Rules(string name) =>
        JsonNode.Parse(typeof(Realm).Assembly.GetManifestResourceStream(name + ".json")!)!.AsObject();

    /// <summary>
    /// A row without "needs" can't be made, whereas one with empty needs can.
    /// </summary>
    bool CanMake(JsonNode? recipe) => recipe?["needs"] is { } needs && HasAll(needs);

    /// <summary>
    /// Missing needs give null, which counts as fulfilled: a quest without goals is held back by
    /// its predecessor alone.
    /// </summary>
    bool HasAll(JsonNode? needs) => needs?.AsObject().All(need => known.Contains(need.Key)) != false;

    void AddItems(JsonNode from, params string[] parts)
    {
        foreach (string part in parts)
            known.UnionWith(from[part]?.AsObject().Select(item => item.Key) ?? []);
    }
}
