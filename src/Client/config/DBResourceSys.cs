using Google.Protobuf;
using Protocol;

namespace Game;

/// <summary>Loads config tables on first use, and keeps them until <see cref="ClearTables"/>.</summary>
public sealed partial class DBResourceSys
{
    /// <summary>Null before the first call of <see cref="Getinstance"/>.</summary>
    public static DBResourceSys? Instance => Singletons.Find<DBResourceSys>();

    readonly Dictionary<Type, ResDBBaseClass> tables = [];
    DBResourceMessageMap? registry;

    /// <summary>For scripts. Created on first use.</summary>
    public DBResourceMessageMap messagemap
    {
        get
        {
            if (registry == null)
                DBResourceMessageRegister.RegisterCmd(registry = new DBResourceMessageMap());
            return registry;
        }
    }

    public static DBResourceSys Getinstance() => Singletons.Get<DBResourceSys>();

    /// <exception cref="InvalidDataException">There is no valid file for this table.</exception>
    public TLookup GetTable<TLookup, TList>()
        where TLookup : ResDBBaseClass, new() where TList : Pooled<TList>, IMessage, new()
    {
        if (!tables.TryGetValue(typeof(TLookup), out var table))
            tables[typeof(TLookup)] = table = InitTable<TLookup>(Load<TList>());
        return (TLookup)table;
    }

    /// <summary>Returns a row, or null.</summary>
    public object? GetEntry<TLookup, TList>(object key)
        where TLookup : ResDBBaseClass, new() where TList : Pooled<TList>, IMessage, new() =>
        GetTable<TLookup, TList>().dictTable.GetValueOrDefault(changeKey(key));

    public TLookup InitTable<TLookup>(IMessage list) where TLookup : ResDBBaseClass, new()
    {
        var table = new TLookup();
        table.Fill(list);
        table.FormatData();
        return table;
    }

    /// <summary>Converts 32-bit integers to 64 bits, because the tables use these as keys.</summary>
    public object changeKey(object key) => key switch
    {
        int number => (long)number,
        uint number => (long)number,
        _ => key,
    };

    /// <summary>Drops all tables, so that the newest files are loaded on the next use.</summary>
    public void ClearTables()
    {
        foreach (var table in tables.Values)
            table.ClearData();
        tables.Clear();
        UnloadFiles();
    }
}
