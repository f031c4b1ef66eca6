using Google.Protobuf;
using PallixResource;

namespace Packer.Rules;

/// <summary>The tables that clients get from the rules. A file in "tables" can add columns and rows.</summary>
static class RuleTables
{
    public static readonly Dictionary<string, Func<RuleFolder, IEnumerable<IMessage>>> All = new()
    {
        [nameof(Resitem_template)] = rules => new ItemRules(rules).Templates(),
        [nameof(Resitem_tips)] = rules => new ItemRules(rules).Tips(),
        [nameof(Resitem_global)] = rules => new ItemRules(rules).Shared(),
        [nameof(Resitem_global_selfbox)] = rules => new ItemRules(rules).Choices(),
        [nameof(Resweapon)] = rules => new ItemRules(rules).Weapons(),
        [nameof(Resrecipe)] = rules => new ItemRules(rules).Recipes(),
        [nameof(Rescookbook)] = rules => new ItemRules(rules).Dishes(),
        [nameof(Reshomestructure)] = rules => new HomeRules(rules).Costs(),
        [nameof(Reshomestructure_global)] = rules => new HomeRules(rules).Looks(),
        [nameof(Reshomestructurelevel)] = rules => new HomeRules(rules).Upgrades(),
        [nameof(Resdecoration)] = rules => new HomeRules(rules).Decorations(),
        [nameof(Reshome_interactive_building)] = rules => new HomeRules(rules).Seats(),
        [nameof(ResHomeStructureAvatar)] = rules => new HomeRules(rules).Skins(),
        [nameof(Reshomeresource)] = rules => new HomeRules(rules).Plants(),
        [nameof(Reshomelevel)] = rules => new HomeRules(rules).Levels(),
        [nameof(Reshomeareaopen)] = rules => new HomeRules(rules).LandPrices(),
        [nameof(Reshomeareastart)] = rules => new HomeRules(rules).LandRows(),
        [nameof(ResTask)] = rules => new QuestRules(rules).Quests(),
        [nameof(ResTask_trace)] = rules => new QuestRules(rules).Destinations(),
        [nameof(Restrigger)] = rules => new QuestRules(rules).Areas(),
        [nameof(Resnpcscript)] = rules => new QuestRules(rules).Npcs(),
        [nameof(Resskill)] = WorldRules.Skills,
        [nameof(Resbuff_status)] = WorldRules.Buffs,
        [nameof(Resachievement)] = WorldRules.Achievements,
        [nameof(Restranscript)] = WorldRules.Dungeons,
        [nameof(Resroguelike_size)] = WorldRules.DungeonRooms,
        [nameof(Resgamesetting)] = WorldRules.Settings,
        [nameof(Resfriend)] = WorldRules.FriendLimits,
        [nameof(Reslootdropper)] = WorldRules.Sources,
    };
}
