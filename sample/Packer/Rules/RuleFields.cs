namespace Packer.Rules;

/// <summary>
/// The fields in the files of rules, whether clients or servers read them. Both ignore fields that they don't know, so nobody would notice
/// a misspelt one.
/// </summary>
static class RuleFields
{
    /// <summary>The fields of each file, on all levels.</summary>
    static readonly Dictionary<string, HashSet<string>> all = new Dictionary<string, string>
    {
        ["achievements"] = "count gifts what",
        ["actions"] = "animation lasts seconds strike tool type",
        ["areas"] = "across level open price rings side",
        ["buffs"] = "cause every health pain row seconds strength",
        ["creatures"] =
            "avatarcolor avatarlist B buff damage drops every families family fight flight G greeting grounds health hits kind "
            + "kinds looks modId neighbours nocturnal part pastime prefab R reach returns roams room shadow shy sight slack speed "
            + "turn value voice x z",
        ["dayandweather"] = "firstRain fullMoon monthDays partsBetweenRain phase phases seasonDays seconds warmth wet winter",
        ["dungeonrules"] =
            "buff damage drops every fight foes frozen furniture health height hits is lords prefab reach returns roams room shadow "
            + "sight sizes speed voice width x y",
        ["dungeons"] = "after first floor isFrozen levels lords people prizes",
        ["floors"] = "figure ground id needs",
        ["goals"] = "icon seek text",
        ["guilds"] = "honour maxMembers",
        ["homelevels"] = "house price",
        ["houseinterior"] = "is x y",
        ["items"] =
            "cook craft damage does grows guard health holds hunger icon id in isChosen isDrink isShared keeps light look makes "
            + "meal mind nameText needs order reach science seconds shoots skill slot stack strength tab",
        ["landmarks"] = "fog gathered name nears signs x z",
        ["limits"] = "blockedPlayers craftingSeconds friendRequests friends gearUpgrades secondsToNextRequest talents",
        ["npchomes"] = "furniture is turn x y",
        ["npcs"] = "chats favours isHidden number",
        ["questplaces"] = "id reach size x z",
        ["quests"] =
            "acceptTips after asks at begins by chapter combo completeTips ends gifts goals id isFavour isTrade keeps says seconds "
            + "story thanks to type video x z",
        ["resources"] = "action chips drops falls gives leaves returns room strokes",
        ["shop"] = "count good mending needs offers rarity wares wishes",
        ["skills"] = "animation buff casts damage health id reach rests sounds",
        ["structures"] =
            "actions burns busy colour cooks craft edge falloff figure forGuests goods icon id intensity isFlat joins lesson level "
            + "light looks most needs next once onlyGives order picture places plays price reach right room science seats seconds "
            + "soil space stages tab tech usedFrom x y yield",
        ["vitals"] =
            "health healthAfterDeath healthOfHungry healthPerLevel hunger mind portals secondsToCool secondsToFear secondsToHunger "
            + "secondsToSuffer x z",
    }.ToDictionary(file => file.Key, file => file.Value.Split(' ').ToHashSet());

    /// <summary>Files and fields that contain a rule for each name.</summary>
    static readonly HashSet<string> named =
    [
        "achievements", "actions", "buffs", "dungeons", "floors", "goals", "items", "landmarks", "npchomes", "npcs", "questplaces",
        "quests", "resources", "skills", "structures", "creatures.kinds", "dungeonrules.foes", "dungeonrules.furniture", "limits.friends",
        "structures.looks",
    ];

    /// <param name="parent">The field that contains it; empty at the top of the file.</param>
    public static bool IsKnown(string file, string parent, string field) =>
        named.Contains(parent == "" ? file : $"{file}.{parent}") || all.GetValueOrDefault(file)?.Contains(field) == true;
}
