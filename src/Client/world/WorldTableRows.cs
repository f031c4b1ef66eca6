/*
 * Parses text cells of two config tables into collections on their rows, which the tables'
 * FormatData methods trigger. Analyze is strict and throws if the coin amounts are malformed.
 * SetCanTakeItemNum fills the slots that GetEquipNum reads, so it has to run first.
 */
using System.Globalization;
using PallixResource;

namespace Game;

/// <summary>Reads the ingredients and the price of a dish.</summary>
[ForScripts]
public static class Ressullbeck_new_orderExtension
{
    /// <exception cref="FormatException">An amount isn't a number, or there isn't one amount for each type of coin.</exception>
    public static void Analyze(this Ressullbeck_new_order row)
    {
        // Removing spaces first lets "}, {" count as a separator too. For example,
        // {"egg",2},{"milk",1} becomes egg,2@milk,1 and then the lists [egg, 2] and [milk, 1].
        string ingredients = row.Ingredients.Trim().Replace(" ", "").Replace("},{", "@");
        foreach (string group in WithoutBraces(ingredients).Replace("\"", "").Split('@'))
            row.IngredientsLst.Add([.. group.Split(',', StringSplitOptions.TrimEntries)]);
        // Must come before the amounts, whose number is checked against this list.
        row.CoinsIconLst.AddRange(WithoutBraces(row.CoinsType).Split(',', StringSplitOptions.TrimEntries));
        ReadAmounts(row, row.Coins, "Coins", "Coins", row.NormalCoinsNumLst);
        ReadAmounts(row, row.SilverCoins, "Silver_coins", "Silver Coins", row.SliverCoinsNumLst);
    }

    static string WithoutBraces(string text) => text.Replace("{", "").Replace("}", "");

    static void ReadAmounts(Ressullbeck_new_order row, string cell, string column, string kind, List<int> amounts)
    {
        // An empty cell still gives one empty piece, so it ends in an exception, not in an empty
        // list.
        string[] pieces = cell.Split(',');
        if (pieces.Length != row.CoinsIconLst.Count)
            throw Error($"{kind} Number is Wrong.");
        foreach (string piece in pieces)
        {
            if (!int.TryParse(piece, NumberStyles.Integer, CultureInfo.InvariantCulture, out int amount))
                throw Error("Can not Parse Number.");
            amounts.Add(amount);
        }

        FormatException Error(string detail) =>
            new($"Error format.{detail}Please find the designers. excel sullbeck_new_order,type {column}.ID {row.ID}.");
    }
}

/// <summary>How many items players can take into a dungeon.</summary>
[ForScripts]
public static class Restranscript_roledefaultExtension
{
    public static void SetCanTakeItemNum(this Restranscript_roledefault row)
    {
        foreach (var (slot, count) in row.Equipment.Trim().ToPairsOrNone())
            row.equipSlot[slot] = count;
    }

    /// <summary>
    /// A slot that the row doesn't list gives 0.
    /// </summary>
    public static int GetEquipNum(this Restranscript_roledefault row, int type) => row.equipSlot.GetValueOrDefault(type);
}
