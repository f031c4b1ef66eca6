namespace Game;

/// <summary>
/// The door to the config tables for the game and its scripts: for each table one row by its key, and the whole table. The
/// build writes those members from the tables' schema.
/// </summary>
[ForScripts]
public sealed partial class DBManager
{
    /// <summary>None before somebody has called <see cref="Getinstance"/>.</summary>
    public static DBManager? Instance => Singletons.Find<DBManager>();

    public static DBManager Getinstance() => Singletons.Get<DBManager>();
}
