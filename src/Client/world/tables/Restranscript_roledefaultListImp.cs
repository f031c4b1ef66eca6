/*
 * Has each row read its item limits, and finds the first row for a dungeon and difficulty, or
 * null.
 */
using Game;

namespace PallixResource;

/// <summary>What a player begins a dungeon with.</summary>
public sealed partial class Restranscript_roledefaultListImp
{
    public override void FormatData()
    {
        foreach (var row in Rows)
            row.SetCanTakeItemNum();
    }

    public Restranscript_roledefault? GetConfig(int dungeonID, int level) =>
        Rows.FirstOrDefault(row => row.TranscriptId == dungeonID && row.Difficulty == level);
}
