namespace Game;

/// <summary>The one manager of a class, made anew for the next player.</summary>
[NotReplaceable]
public abstract class ReleaseSingleton<T> where T : class
{
    public static T Instance => Singletons.GetOfThePlayer<T>();

    public static void ManualRelease() => ApplicationManager.ReleaseReManager(typeof(T).FullName!);
}
