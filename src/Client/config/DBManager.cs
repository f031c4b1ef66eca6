namespace Game;

/// <summary>
/// The door to the config tables for the game and its scripts: for each table one row by its key, and the whole table. The
/// build writes those members from the tables' schema.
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
