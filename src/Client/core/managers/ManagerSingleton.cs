namespace Game;

/// <summary>The one manager of a class, made on first use and kept until it is released by hand.</summary>
[NotReplaceable]
public abstract class ManagerSingleton<T> where T : class
{
    public static T Instance => Singletons.Get<T>();

    public static void ManualRelease() => Singletons.Drop<T>();
}
