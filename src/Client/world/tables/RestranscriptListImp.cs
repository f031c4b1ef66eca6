/*
 * Turns text cells of each dungeon's row into numbers, names and prefab placements, and stores the
 * results in the row itself.
 */
using System.Globalization;
using System.Numerics;
using Engine;
using Game;

namespace PallixResource;

/// <summary>The dungeons. The game reads them when it starts, so a faulty cell costs only itself.</summary>
public sealed partial class RestranscriptListImp
{
    public override void FormatData()
    {
        foreach (var row in Rows)
        {
            (row.DugeonType, row.SortIndex) = ReadPair(row.Type);
            (row.EnterMinxNum, row.EnterMaxNum) = ReadPair(row.SuggestPeople);
            ReadCondition(row);
            // Without this check, an empty cell would add one empty name, because Split returns
            // the whole text when it finds no separator.
            if (!string.IsNullOrWhiteSpace(row.EndBg))
                row.EndBackGrounds.AddRange(row.EndBg.Split(';', StringSplitOptions.TrimEntries));
            foreach (string group in row.BackgroundPrefab.Split(';', StringSplitOptions.RemoveEmptyEntries))
                row.prefabs.AddRange(ReadPrefabs(group));
        }
    }

    static (int, int) ReadPair(string cell)
    {
        // A missing number counts as 0, so a cell that yields only 3 gives (3, 0).
        int[] numbers = cell.ToIntsOrNone(',');
        return (numbers.ElementAtOrDefault(0), numbers.ElementAtOrDefault(1));
    }

    static void ReadCondition(Restranscript row)
    {
        // An entry that isn't a number leaves 0. EntryType then decides which field receives the
        // value; other types set none.
        _ = int.TryParse(row.Entry, NumberStyles.Integer, CultureInfo.InvariantCulture, out int needed);
        switch (row.EntryType)
        {
            case "1":
                row.NeedLevel = needed;
                break;
            case "2":
                row.NeedMission = needed;
                break;
            case "3":
                row.NeedCompletedDungeonID = needed;
                break;
        }
    }

    /// <param name="group">Names and animations by turns, and then the place where they all stand.</param>
    static IEnumerable<Restranscript.PrefabInfo> ReadPrefabs(string group)
    {
        string[] fields = group.Split(',');
        if (fields is not [.., var right, var up] || !float.TryParse(right, CultureInfo.InvariantCulture, out float x)
            || !float.TryParse(up, CultureInfo.InvariantCulture, out float y))
        {
            Log.Error($"Nothing can stand behind a dungeon at \"{group}\"");
            yield break;
        }
        // The last two fields are the shared place, so the loop stops before them:
        // "a,idle,b,run,3,1.5" gives a with idle and b with run, both at (3, 1.5, 0).
        for (int i = 0; i < fields.Length - 2; i += 2)
            yield return new Restranscript.PrefabInfo(fields[i], fields[i + 1], new Vector3(x, y, 0));
    }
}
