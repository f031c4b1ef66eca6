namespace Game;

/// <summary>A manager that is recreated for each player.</summary>
[NotReplaceable]
public abstract class ReleaseSingleton<T> where T : class
{
    public static T Instance => Singletons.GetPerPlayer<T>();

    public static void ManualRelease() => ApplicationManager.ReleaseReManager(typeof(T).FullName!);
}
