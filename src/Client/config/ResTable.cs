using Google.Protobuf;

namespace Game;

/// <summary>The base of config tables. The build generates a subclass for each.</summary>
public abstract class ResTable<TRow> : ResDBBaseClass where TRow : class, IMessage
{
    readonly Dictionary<object, object>.AlternateLookup<long> byNumber;

    protected ResTable() => byNumber = dictTable.GetAlternateLookup<long>();

    /// <summary>A new list of all rows, in the order of the file.</summary>
    public List<TRow> Rows => [.. dictTable.Values.Cast<TRow>()];

    /// <summary>Finds a row, or null. Unlike the getters of <see cref="DBManager"/>, this allocates nothing.</summary>
    public TRow? Find(long id) => byNumber.TryGetValue(id, out object? row) ? (TRow)row : null;

    /// <summary>Indexes the rows by another value. If several rows have the same value, the last one is used.</summary>
    protected Dictionary<TKey, TRow> RowsBy<TKey>(Func<TRow, TKey> key) where TKey : notnull
    {
        var found = new Dictionary<TKey, TRow>();
        foreach (var row in Rows)
            found[key(row)] = row;
        return found;
    }

    /// <param name="cell">Names separated by semicolons, possibly on several lines.</param>
    protected static IEnumerable<string> SplitNames(string cell) =>
        cell.Replace("\n", "").Split(';', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries);

    protected abstract IEnumerable<TRow> RowsOf(IMessage list);

    /// <param name="number">The row number, starting at 1.</param>
    protected abstract object KeyOf(TRow row, long number);

    /// <summary>If several rows have the same key, the last one replaces the others.</summary>
    internal override void Fill(IMessage list)
    {
        long number = 0;
        foreach (var row in RowsOf(list))
            dictTable[KeyOf(row, ++number)] = row;
    }
}
