/*
 * Indexes merged-button rows both ways, so that an action leads to its button and a button to its
 * row. FormatData fills both lookups from Rows, with AddActions parsing each row's list of
 * actions. The finders only read, so before that they return 0 or null. What FindMergeID returns
 * is the key that FindMergeMsg takes.
 */
using System.Globalization;
using Engine;

namespace PallixResource;

/// <summary>The buttons that stand for several actions at once.</summary>
public sealed partial class Resactionbutton_mergeListImp
{
    const int FirstButton = 10000;

    readonly Dictionary<int, Resactionbutton_merge> mergeActionLookup = [];
    readonly Dictionary<int, int> mergeAction2ActionLookup = [];

    public override void FormatData()
    {
        foreach (var row in Rows)
        {
            mergeActionLookup[CalMergeID(row.ID)] = row;
            AddActions(row);
        }
    }

    public int CalMergeID(int id) => id + FirstButton;

    /// <summary>The merged button of an action; 0 when it has its own.</summary>
    public int FindMergeID(int action) => mergeAction2ActionLookup.GetValueOrDefault(action);

    public Resactionbutton_merge? FindMergeMsg(int mergeId) => mergeActionLookup.GetValueOrDefault(mergeId);

    /// <summary>A piece that is no action is left out.</summary>
    void AddActions(Resactionbutton_merge row)
    {
        int button = CalMergeID(row.ID);
        // Row 3 with MergeID "{12,15}" gives button 10003: the braces become spaces, which the
        // integer parse skips, and actions 12 and 15 both map to 10003.
        foreach (string piece in row.MergeID.Replace('{', ' ').Replace('}', ' ').Split(','))
        {
            if (!int.TryParse(piece, NumberStyles.Integer, CultureInfo.InvariantCulture, out int action))
            {
                Log.Error("Error excel analyze.Error format MergeID.Can not Parse Int. " +
                    $"Error excel:actionbutton_merge,Error ID:{row.ID}");
                continue;
            }
            row.ActionIDLst.Add(action);
            if (mergeAction2ActionLookup.TryGetValue(action, out int before))
            {
                Log.Error("Error excel analyze.Repeat MergeID in multilines. " +
                    $"Before MergeID:{action},Before ID:{before},After MergeID:{action},After ID:{row.ID}");
            }
            // A repeated action is logged but still overwritten, so the later row wins.
            mergeAction2ActionLookup[action] = button;
        }
    }
}
