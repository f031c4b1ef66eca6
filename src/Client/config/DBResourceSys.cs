using Google.Protobuf;
using Protocol;

namespace Game;

/// <summary>Owns the config tables: each is read when somebody first asks for it, and stays until all are dropped.</summary>
public sealed partial class DBResourceSys
{
    /// <summary>None before somebody has called <see cref="Getinstance"/>.</summary>
    public static DBResourceSys? Instance => Singletons.Find<DBResourceSys>();

    readonly Dictionary<Type, ResDBBaseClass> tables = [];
    DBResourceMessageMap? registry;

    /// <summary>Scripts may look tables up in it. Nothing else does, so it is made when somebody asks.</summary>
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

    /// <exception cref="InvalidDataException">There is no sound file of that table.</exception>
    public TLookup GetTable<TLookup, TList>()
        where TLookup : ResDBBaseClass, new() where TList : Pooled<TList>, IMessage, new()
    {
        if (!tables.TryGetValue(typeof(TLookup), out var table))
            tables[typeof(TLookup)] = table = InitTable<TLookup>(Load<TList>());
        return (TLookup)table;
    }

    /// <summary>The row of that key, or null.</summary>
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

    /// <summary>Rows are kept by 64-bit integers, which 32-bit ones find too.</summary>
    public object changeKey(object key) => key switch
    {
        int number => (long)number,
        uint number => (long)number,
        _ => key,
    };

    /// <summary>Lets all tables be read anew, from wherever the newest are by then.</summary>
    public void ClearTables()
    {
        foreach (var table in tables.Values)
            table.ClearData();
        tables.Clear();
        UnloadFiles();
    }
}
