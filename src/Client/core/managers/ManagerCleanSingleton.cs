namespace Game;

/// <summary>The one manager of a class, which stays when the player leaves but forgets about them.</summary>
[NotReplaceable]
public abstract class ManagerCleanSingleton<T> : ManagerSingleton<T> where T : class, ILogout
{
    protected ManagerCleanSingleton() => Listen();

    /// <summary>Listens again afterwards: the next player leaves too.</summary>
    static void Release()
    {
        if (Singletons.Find<T>() is not { } manager)
            return;
        manager.OnLogoutClean();
        Listen();
    }

    static void Listen()
    {
        ApplicationManager.OnApplicationRelease -= Release;
        ApplicationManager.OnApplicationRelease += Release;
    }
}
