/*
 * Compares the rules with the English texts and the images of the UI packages, and stops with an
 * error at the first mismatch. Find gathers the three sources into one job, which adds nothing to
 * the output. Check reads the rules, tests that ids are unique, and then goes through items,
 * structures, quests and recipe materials. Its local functions share the rules and the two sets,
 * and name the rule at fault in their errors.
 */
using Packer.Rules;

namespace Packer.Steps;

/// <summary>Finds items and buildings whose text or image is missing. Players would see the key of the text, or an empty slot.</summary>
public sealed class RuleChecks : Step
{
    /// <summary>
    /// English is enough here, because the Languages step rejects any language whose keys differ
    /// from it.
    /// </summary>
    const string Texts = "language/english.json";

    public override IEnumerable<Job> Find(SourceFolder content)
    {
        SourceFile[] rules = [.. content.In(RuleFolder.Folder, ".json")];
        if (rules.Length == 0 || content.In(Texts).FirstOrDefault() is not { } texts)
            yield break;
        var pictures = content.In("ui/", "/package.json").SelectMany(package => UIPackages.PicturesOf(package, content)).ToArray();
        yield return new Job("texts and images for rules", [.. rules, texts, .. pictures.Select(picture => picture.Drawing).Distinct()], _ =>
            Check(new RuleFolder(rules), [.. texts.Read<Dictionary<string, string>>().Keys], [.. pictures.Select(picture => picture.Url)]));
    }

    static void Check(RuleFolder rules, HashSet<string> texts, HashSet<string> pictures)
    {
        var items = rules.Read<Dictionary<string, Item>>("items");
        var structures = rules.Read<Dictionary<string, Structure>>("structures");
        var floors = rules.Read<Dictionary<string, Floor>>("floors");
        // Items and the recipes of structures share one range of ids, so an item and a structure's
        // recipe can't both have 7. The ids below are a separate range, where 7 may occur again.
        CheckIds([
            .. items.Select(item => (item.Value.Id, "items", item.Key)),
            .. structures.Where(structure => structure.Value.Craft != null)
                .Select(structure => (structure.Value.Craft!.Id, "structures", structure.Key)),
        ]);
        // An id of 0 means that the structure has none. Without the filter, two such structures
        // would be reported as duplicates.
        CheckIds([
            .. structures.Where(structure => structure.Value.Id != 0).Select(structure => (structure.Value.Id, "structures", structure.Key)),
            .. floors.Select(floor => (floor.Value.Id, "floors", floor.Key)),
        ]);
        foreach (var (name, item) in items)
        {
            CheckText("items", name, $"goods.{name}");
            CheckText("items", name, $"about.{name}");
            // An item without its own icon uses the image that has its name.
            CheckPicture("items", name, item.Icon ?? name, "Resources");
            // The recipe's tab takes precedence over the item's. "Less than 1" rejects both an
            // unknown tab (-1) and the first page (0), which is why the message lists the pages
            // from the second on.
            if (item.Craft != null && Array.IndexOf(ItemRules.Pages, item.Craft.Tab ?? item.Tab) < 1)
                throw rules.Error("items", name, $"The recipe needs a \"tab\": {string.Join(", ", ItemRules.Pages[1..])}");
            if (item.Cook != null && !ItemRules.Pots.Contains(item.Cook.In))
                throw rules.Error("items", name, $"Only these make dishes: {string.Join(", ", ItemRules.Pots)}");
            // Here the key of the text is the number itself, for example "1204"; 0 means that
            // there is none.
            if (item.NameText != 0)
                CheckText("items", name, $"{item.NameText}");
        }
        foreach (var (name, structure) in structures)
        {
            // A name is needed if the structure has an id or a recipe. The description is only
            // needed with a recipe, and the image in "Build" only with an id.
            if (structure.Id != 0 || structure.Craft != null)
                CheckText("structures", name, $"goods.{name}");
            if (!HomeRules.Pages.Contains(structure.Tab))
                throw rules.Error("structures", name, $"\"tab\" must be one of these: {string.Join(", ", HomeRules.Pages[1..])}");
            if (structure.Id != 0)
                CheckPicture("structures", name, structure.Icon ?? name, "Build");
            if (structure.Craft != null)
            {
                CheckText("structures", name, $"about.{name}");
                CheckPicture("structures", name, structure.Craft.Icon ?? ItemRules.IconOf(name), "Resources");
            }
        }

        foreach (var (file, rule, text) in new QuestRules(rules).Texts())
            CheckText(file, rule, $"{text}");

        // The crafting window says where to find materials.
        var recipes = items.Values.SelectMany(item => new[] { item.Craft?.Needs, item.Cook?.Needs })
            .Concat(structures.Values.Where(structure => structure.Craft != null).Select(structure => structure.Needs));
        // Needs is null for items that have no recipe or dish, so those count as empty. A material
        // used by many recipes is checked once.
        foreach (string material in recipes.SelectMany(needs => needs ?? []).Select(need => need.Key).Distinct())
            CheckText("items", material, $"found.{material}");

        // Clients would only find one of two rules with the same id.
        void CheckIds((int Id, string File, string Rule)[] ids)
        {
            // The error is placed at the second rule and names the first, in the order of the
            // list: with the ids 3, 5, 3 it points at the third entry.
            if (ids.GroupBy(rule => rule.Id).FirstOrDefault(same => same.Count() > 1)?.ToArray() is [var first, var second, ..])
                throw rules.Error(second.File, second.Rule, $"\"{first.Rule}\" also has the id {first.Id}");
        }

        void CheckText(string file, string rule, string text)
        {
            if (!texts.Contains(text))
                throw rules.Error(file, rule, $"No language has the text \"{text}\"");
        }

        void CheckPicture(string file, string rule, string icon, string package)
        {
            string url = icon.Contains("://") ? icon : $"ui://{package}/{icon}";
            if (!pictures.Contains(url))
                throw rules.Error(file, rule, $"There is no image {url}");
        }
    }
}
