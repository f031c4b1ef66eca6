namespace PallixResource;

/// <summary>What structures at home can be made into; each is found by name at its first level.</summary>
public sealed partial class ReshomestructurelevelListImp
{
    public readonly Dictionary<string, Reshomestructurelevel> Dic = [];

    public override void FormatData()
    {
        foreach (var row in Rows)
            Dic.TryAdd(row.Structure, row);
    }

    public bool GetResData(string name, out Reshomestructurelevel? row) => Dic.TryGetValue(name, out row);
}
