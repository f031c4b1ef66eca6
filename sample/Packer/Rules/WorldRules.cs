using PallixResource;

namespace Packer.Rules;

/// <summary>Skills, achievements, dungeons and other rules of which clients need a few values. Tables contain the rest.</summary>
static class WorldRules
{
    public static IEnumerable<Resskill> Skills(RuleFolder rules) =>
        rules.Read<Dictionary<string, Skill>>("skills").Values
            .Select(skill => new Resskill { ID = skill.Id, CD = skill.Rests, Spelltime = skill.Casts });

    /// <summary>Several buffs can have the same row, because clients show them in the same way.</summary>
    public static IEnumerable<Resbuff_status> Buffs(RuleFolder rules) =>
        rules.Read<Dictionary<string, Buff>>("buffs").Values.DistinctBy(buff => buff.Row)
            .Select(buff => new Resbuff_status { ID = buff.Row, Duration = buff.Seconds * 1000 });

    public static IEnumerable<Resachievement> Achievements(RuleFolder rules) =>
        from achievement in rules.Read<Dictionary<int, Achievement>>("achievements") let gift = achievement.Value.Gifts.First()
        select new Resachievement
        {
            ID = achievement.Key, Condition1 = achievement.Value.What, TargetNum = achievement.Value.Count,
            Award = gift.Key, Count = gift.Value,
        };

    public static IEnumerable<Restranscript> Dungeons(RuleFolder rules)
    {
        const string AfterDungeon = "3";
        foreach (var (id, dungeon) in rules.Read<Dictionary<int, Dungeon>>("dungeons"))
        {
            var row = new Restranscript
            {
                ID = id, SuggestPeople = $"1,{dungeon.People}",
                Difficulty = string.Join(';', dungeon.Levels.Select((level, index) => $"{index + 1},{level}")),
            };
            if (dungeon.After != 0)
                (row.EntryType, row.Entry) = (AfterDungeon, $"{dungeon.After}");
            yield return row;
        }
    }

    public static IEnumerable<Resroguelike_size> DungeonRooms(RuleFolder rules) =>
        rules.Read<DungeonSettings>("dungeonrules").Sizes
            .Select((size, index) => new Resroguelike_size { ID = index + 1, Height = size.Height, Width = size.Width });

    public static IEnumerable<Resgamesetting> Settings(RuleFolder rules)
    {
        var (limits, land) = (rules.Read<Limits>("limits"), rules.Read<Land>("areas"));
        (int Id, string Key, FormattableString Value)[] settings =
        [
            (106, "centerarea", $"{(land.Across * land.Across + 1) / 2}"), (107, "arearange", $"{land.Side}"),
            (201, "CraftingSeconds", $"{limits.CraftingSeconds}"), (202, "GearUpgrades", $"{limits.GearUpgrades}"),
            (203, "Talents", $"{limits.Talents}"), (204, "BackpackSlots", $"{limits.BackpackSlots}"),
        ];
        return settings.Select(setting =>
            new Resgamesetting { ID = setting.Id, Key = setting.Key, Value = FormattableString.Invariant(setting.Value) });
    }

    public static IEnumerable<Resfriend> FriendLimits(RuleFolder rules)
    {
        var limits = rules.Read<Limits>("limits");
        string friends = string.Join(';', limits.Friends.Select(limit => $"{limit.Key},{limit.Value}"));
        return
        [
            new Resfriend { ID = 1, Key = "FriendsByLevel", Value = friends },
            new Resfriend { ID = 2, Key = "MostBlocked", Value = $"{limits.BlockedPlayers}" },
            new Resfriend { ID = 3, Key = "MostApplications", Value = $"{limits.FriendRequests}" },
            new Resfriend { ID = 4, Key = "ApplicationExpires", Value = $"{limits.SecondsToNextRequest}" },
            new Resfriend { ID = 5, Key = "ApplicationBlocked", Value = $"{limits.SecondsToNextRequest}" },
        ];
    }

    /// <summary>The items that plants, rocks and creatures give. First those that players can pick by hand, last the creatures.</summary>
    public static IEnumerable<Reslootdropper> Sources(RuleFolder rules)
    {
        var items = new ItemRules(rules);
        var resources = rules.Read<Dictionary<string, Source>>("resources");
        var creatures = rules.Read<Creatures>("creatures").Kinds.Values;
        (string Name, Dictionary<string, int>? Items)[] sources =
        [
            // First what players can pick without a tool.
            .. resources.OrderBy(static resource => resource.Value.Action != "pick")
                .Select(static resource => (resource.Key, resource.Value.Gives)),
            .. creatures.Select(creature => (creature.Prefab, creature.Drops)),
        ];
        return sources.Where(source => source.Items != null).DistinctBy(source => source.Name).Select((source, index) =>
            new Reslootdropper { ID = index + 1, Name = source.Name, SetLoot = items.WriteInBraces(source.Items) });
    }

    sealed record Buff(int Row, int Seconds = 0);

    sealed record Achievement(string What, int Count, Dictionary<string, int> Gifts);

    sealed record Dungeon(int People, int[] Levels, int After = 0);

    sealed record DungeonSettings(Size[] Sizes);

    sealed record Limits(
        double CraftingSeconds, int GearUpgrades, int Talents, Dictionary<int, int> Friends, int BlockedPlayers, int FriendRequests,
        int SecondsToNextRequest, int BackpackSlots);

    sealed record Land(int Side, int Across);

    sealed record Size(int Width, int Height);

    sealed record Creatures(Dictionary<string, Source> Kinds);

    /// <param name="Prefab">The name by which clients find a creature.</param>
    sealed record Source(string Prefab = "", string Action = "", Dictionary<string, int>? Gives = null, Dictionary<string, int>? Drops = null);
}

sealed record Skill(int Id, float Rests, float Casts = 0);
