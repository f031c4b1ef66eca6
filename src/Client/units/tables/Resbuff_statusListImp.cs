/*
 * Works out for each buff row where it is shown and which effect it draws.
 */
using Game;

namespace PallixResource;

/// <summary>The buffs that units can have.</summary>
public sealed partial class Resbuff_statusListImp
{
    public override void FormatData() => AnalyzeEffectField();

    public void AnalyzeEffectField()
    {
        foreach (var row in Rows)
        {
            row.SplitBuffPositionField();
            // Searches the positions that the call before has just filled in, so it must come
            // second.
            row.SplitEffectField();
        }
    }
}
