namespace PallixResource;

/// <summary>What can be built at home.</summary>
public sealed partial class ReshomestructureListImp
{
    public readonly Dictionary<string, Reshomestructure> Dic = [];

    public override void FormatData()
    {
        foreach (var row in Rows)
            Dic.TryAdd(row.Structurename, row);
    }

    public bool GetResData(string name, out Reshomestructure? row) => Dic.TryGetValue(name, out row);

    /// <exception cref="KeyNotFoundException">Nothing of that name can be built.</exception>
    public Reshomestructure GetResData(string name) => Dic[name];
}
