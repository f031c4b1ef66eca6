namespace PallixResource;

/// <summary>The tags that states of a property show as.</summary>
public sealed partial class ResstateTabListImp
{
    readonly Dictionary<int, Dictionary<int, uint>> m_dic = [];

    public override void FormatData()
    {
        foreach (var row in Rows)
        {
            if (!m_dic.TryGetValue(row.ValueType, out var tags))
                m_dic[row.ValueType] = tags = [];
            tags[row.State] = (uint)row.MeisuState;
        }
    }

    /// <summary>0 for an unknown state; all bits for an unknown property.</summary>
    public uint GetMeisuTag(int ValueType, int state) =>
        m_dic.TryGetValue(ValueType, out var tags) ? tags.GetValueOrDefault(state) : uint.MaxValue;
}
