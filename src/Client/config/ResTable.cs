using Google.Protobuf;

namespace Game;

/// <summary>What all config tables have in common; the build makes a lookup class of it for each.</summary>
public abstract class ResTable<TRow> : ResDBBaseClass where TRow : class, IMessage
{
    readonly Dictionary<object, object>.AlternateLookup<long> byNumber;

    protected ResTable() => byNumber = dictTable.GetAlternateLookup<long>();

    /// <summary>A new list of all rows, in the order of the file.</summary>
    public List<TRow> Rows => [.. dictTable.Values.Cast<TRow>()];

    /// <summary>The row of that number, or null. It allocates nothing, unlike the getters that take any kind of key.</summary>
    public TRow? Find(long id) => byNumber.TryGetValue(id, out object? row) ? (TRow)row : null;

    /// <summary>The rows by something else than their key. Of several with the same the last one counts.</summary>
    protected Dictionary<TKey, TRow> RowsBy<TKey>(Func<TRow, TKey> key) where TKey : notnull
    {
        var found = new Dictionary<TKey, TRow>();
        foreach (var row in Rows)
            found[key(row)] = row;
        return found;
    }

    /// <param name="cell">"oak; fir", perhaps over several lines.</param>
    protected static IEnumerable<string> SplitNames(string cell) =>
        cell.Replace("\n", "").Split(';', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries);

    protected abstract IEnumerable<TRow> RowsOf(IMessage list);

    /// <param name="number">The row's place in the file, from 1.</param>
    protected abstract object KeyOf(TRow row, long number);

    /// <summary>Of two rows with the same key the later one stays, in the place of the earlier.</summary>
    internal override void Fill(IMessage list)
    {
        long number = 0;
        foreach (var row in RowsOf(list))
            dictTable[KeyOf(row, ++number)] = row;
    }
}
