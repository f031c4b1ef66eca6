/*
 * Builds the rows of the client's tables for items, weapons, recipes and dishes from the rules for
 * items and structures, which are read once per instance. Structures that can be crafted get rows
 * beside the items, under the id of their Craft instead of their own. Names become numbers on the
 * way: items and skills by looking up their ids, pages and pots by their position in Pages and
 * Pots. Write and WriteInBraces turn amounts into text, and other rules use this class for that
 * and for looking up items.
 */
using PallixResource;

namespace Packer.Rules;

/// <summary>Items and their recipes, as clients need them.</summary>
sealed class ItemRules(RuleFolder rules)
{
    /// <summary>The pages of the crafting window, by their numbers in the tables.</summary>
    public static readonly string[] Pages = ["", "tools", "food", "wear", "home"];

    /// <summary>The structures that make dishes, by their numbers in the cookbook.</summary>
    public static readonly string[] Pots = ["pot", "loom", "forge", "drying_rack"];

    readonly Dictionary<string, Item> items = rules.Read<Dictionary<string, Item>>("items");
    readonly Dictionary<string, Structure> structures = rules.Read<Dictionary<string, Structure>>("structures");

    /// <summary>
    /// Throws if there is no such item, so callers with a name that may be something else ask Has
    /// first.
    /// </summary>
    public Item this[string name] => items[name];

    public bool Has(string name) => items.ContainsKey(name);

    int SkillOf(string name) => rules.Read<Dictionary<string, Skill>>("skills")[name].Id;

    IEnumerable<(string Name, Item Item)> ById => items.OrderBy(item => item.Value.Id).Select(item => (item.Key, item.Value));

    /// <summary>Structures that can be crafted, which clients show like items.</summary>
    IEnumerable<(string Name, Structure Structure, Craft Craft)> Craftable =>
        from structure in structures let craft = structure.Value.Craft where craft != null
        orderby craft.Id select (structure.Key, structure.Value, craft);

    public IEnumerable<Resitem_template> Templates() =>
    [
        .. from entry in ById select new Resitem_template
        {
            // An item that grows refers to the structure by the structure's own id, not by the id
            // of its Craft. The name in Grows must exist among the structures.
            ID = entry.Item.Id, Name = entry.Name, Icon = entry.Item.Icon ?? entry.Name, Tag = entry.Item.Tab, Maxsize = entry.Item.Stack,
            Crop = entry.Item.Grows == "" ? 0 : structures[entry.Item.Grows].Id,
        },
        .. from entry in Craftable select new Resitem_template
        {
            ID = entry.Craft.Id, Name = entry.Name, Icon = entry.Craft.Icon ?? IconOf(entry.Name), Tag = Pages[^1],
        },
    ];

    public IEnumerable<Resitem_tips> Tips() =>
    [
        .. from entry in ById let meal = entry.Item.Meal ?? new Meal() select new Resitem_tips
        {
            // Items that can't be eaten get an empty meal, so their three food values are 0.
            ID = entry.Item.Id, Prefab = entry.Name, SucculentPicked = "goods." + entry.Name,
            FoodHungry = meal.Hunger, FoodHealth = meal.Health, FoodSanity = meal.Mind,
            EquipDamage = entry.Item.Damage, EquipAbsorb = entry.Item.Guard,
        },
        .. from entry in Craftable select new Resitem_tips
        {
            ID = entry.Craft.Id, Prefab = entry.Name, SucculentPicked = "goods." + entry.Name,
        },
    ];

    /// <summary>Items that belong to the account. Boxes have types of their own.</summary>
    public IEnumerable<Resitem_global> Shared() =>
        from entry in ById where entry.Item.IsShared select new Resitem_global
        {
            // The order of the tests matters: a box with a choice has contents too, but must get 3
            // and not 2. Items without contents get 1.
            ID = entry.Item.Id, Prefab = entry.Name, NameId = entry.Item.NameText, Icon = entry.Item.Icon ?? entry.Name,
            ItemType = entry.Item.IsChosen ? 3 : entry.Item.Holds != null ? 2 : 1,
        };

    /// <summary>The boxes from which players choose one of several things.</summary>
    public IEnumerable<Resitem_global_selfbox> Choices() =>
        from entry in ById where entry.Item.IsChosen select new Resitem_global_selfbox
        {
            // Every item with IsChosen needs Holds, or this throws. The entries are joined without
            // marking where one ends: one with item 104 twice and one with item 107 once give
            // "{104,2},{107,1}".
            Id = entry.Item.Id, Drop = string.Join(',', entry.Item.Holds!.Select(WriteInBraces)),
        };

    /// <summary>
    /// The first row is for "hand", which is added here and not taken from the items, so the skill
    /// "whirl" must exist. Items count as weapons only if they name a skill.
    /// </summary>
    public IEnumerable<Resweapon> Weapons() =>
    [
        new Resweapon { Name = "hand", SkillID = SkillOf("whirl") },
        .. from entry in items let item = entry.Value where item.Skill != "" select new Resweapon
        {
            Name = entry.Key, Attackrange = item.Reach, Projectile = item.Shoots == "" ? 0 : 1, SkillID = SkillOf(item.Skill),
        },
    ];

    /// <summary>
    /// For items, the page is that of the Craft, or else that of the item. Structures are always on
    /// the last page, and their materials are copied into the Craft first, because they are kept
    /// beside it. Sorting is stable, so recipes with the same order stay sorted by id, with items
    /// before structures.
    /// </summary>
    public IEnumerable<Resrecipe> Recipes() =>
        from recipe in
            (from entry in ById let craft = entry.Item.Craft where craft != null
             select Recipe(entry.Item.Id, craft, craft.Tab ?? entry.Item.Tab))
            .Concat(from entry in Craftable let craft = entry.Craft with { Needs = entry.Structure.Needs }
                    select Recipe(craft.Id, craft, Pages[^1], entry.Name))
        orderby recipe.Sort select recipe;

    /// <summary>
    /// Tab counts from 0, so a dish made in the "loom" gets 1. A structure missing from Pots would
    /// give -1 and come first.
    /// </summary>
    public IEnumerable<Rescookbook> Dishes() =>
        from entry in items let dish = entry.Value.Cook where dish != null
        orderby Array.IndexOf(Pots, dish.In) select new Rescookbook
        {
            ID = entry.Value.Id, Name = entry.Key, Necessary = WriteInBraces(dish.Needs), Cooktime = dish.Seconds,
            Tab = Array.IndexOf(Pots, dish.In),
        };

    /// <summary>The usual image of a structure in the crafting window.</summary>
    public static string IconOf(string structure) => $"ui://Craft/thing-{structure}";

    /// <summary>Writes the ids of items with amounts, such as "104,2;107,1".</summary>
    public string Write(Dictionary<string, int>? amounts) =>
        string.Join(';', (amounts ?? []).Select(amount => $"{items[amount.Key].Id},{amount.Value}"));

    /// <summary>Writes the ids of items with amounts, such as "{104,2},{107,1}".</summary>
    public string WriteInBraces(Dictionary<string, int>? amounts) =>
        string.Join(',', (amounts ?? []).Select(amount => $"{{{items[amount.Key].Id},{amount.Value}}}"));

    /// <summary>
    /// The page "food" gives 2 and an empty page 0, but a name that isn't in Pages gives -1 without
    /// an error. Placer stays empty for items.
    /// </summary>
    Resrecipe Recipe(int id, Craft craft, string page, string structure = "") => new()
    {
        Id = id, Tabid = Array.IndexOf(Pages, page), Sort = craft.Order, Tech = craft.Science, Numtogive = craft.Makes,
        MaterialIdNum = WriteInBraces(craft.Needs), Placer = structure,
    };
}
