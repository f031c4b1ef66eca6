namespace PallixResource;

/// <summary>What the steps of a shadow book are worth.</summary>
public sealed partial class Resshadowbook_scoreListImp
{
    public readonly List<Resshadowbook_score> List = [];

    public override void FormatData()
    {
        List.Clear();
        List.AddRange(Rows);
    }
}
