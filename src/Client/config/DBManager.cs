namespace Game;

/// <summary>
/// Provides the config tables to the game and its scripts. The build generates two getters for each table: for a row, and for the table.
/// </summary>
[ForScripts]
public sealed partial class DBManager
{
    /// <summary>Null before the first call of <see cref="Getinstance"/>.</summary>
    public static DBManager? Instance
    {
        get => Singletons.Find<DBManager>();
        set => Singletons.Put(value ?? new DBManager());
    }

    public static DBManager Getinstance() => Singletons.Get<DBManager>();
}
