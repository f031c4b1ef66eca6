using Game;

namespace PallixResource;

/// <summary>The looks that a player's own world can have.</summary>
public sealed partial class Respersonalworld_themeListImp
{
    public readonly List<Respersonalworld_theme> List = [];

    public override void FormatData()
    {
        List.AddRange(Rows);
        foreach (var row in List)
            row.Settings.AddRange(row.Setting.Split(',', StringSplitOptions.RemoveEmptyEntries).Select(ExtentionFunction.ToInt));
    }

    /// <summary>Unlocked ones first.</summary>
    public void Sort() => List.Sort((one, other) => (!one.Unlock, one.PRI).CompareTo((!other.Unlock, other.PRI)));
}
