namespace Game;

/// <summary>A manager that is created on first use and kept until <see cref="ManualRelease"/>.</summary>
[NotReplaceable]
public abstract class ManagerSingleton<T> where T : class
{
    public static T Instance => Singletons.Get<T>();

    public static void ManualRelease() => Singletons.Drop<T>();
}
