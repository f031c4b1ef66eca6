namespace PallixResource;

/// <summary>The words that are forbidden in names. The table calls them "World".</summary>
public sealed partial class ResshieldworldListImp
{
    public bool CheckHaveBannedName(string name) =>
        name.Any(char.IsWhiteSpace) || Rows.Any(row => row.World != "" && name.Contains(row.World, StringComparison.Ordinal));
}
