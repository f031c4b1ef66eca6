/*
 * Groups the ids of the goals by event; a row that names several events is listed under each.
 */
using System.Globalization;

namespace PallixResource;

/// <summary>The players' goals in dungeons.</summary>
public sealed partial class Restranscript_persondateListImp
{
    /// <summary>
    /// Shared by all lookups of unknown events, so callers must not add to it.
    /// </summary>
    static readonly List<int> emptyLst = [];

    readonly Dictionary<int, List<int>> sortedEventMatch = [];

    public override void FormatData()
    {
        // The lists are only appended to, so this order is what sorts them. Rows of equal rank
        // keep their table order.
        foreach (var row in Rows.OrderBy(row => row.Rank))
        {
            foreach (string piece in row.EventMatch.Split(','))
            {
                if (int.TryParse(piece, NumberStyles.Integer, CultureInfo.InvariantCulture, out int match))
                    AddEventMatchLst(match, row.Id);
            }
        }
    }

    /// <summary>The ids of all rows for an event, the lowest rank first.</summary>
    public List<int> GetEventMatch(int match) => sortedEventMatch.GetValueOrDefault(match, emptyLst);

    void AddEventMatchLst(int eventMatchId, int persondateId)
    {
        if (!sortedEventMatch.TryGetValue(eventMatchId, out var rows))
            sortedEventMatch[eventMatchId] = rows = [];
        rows.Add(persondateId);
    }
}
