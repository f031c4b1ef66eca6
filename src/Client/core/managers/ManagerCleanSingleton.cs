namespace Game;

/// <summary>A manager that clears its data when the player logs out.</summary>
[NotReplaceable]
public abstract class ManagerCleanSingleton<T> : ManagerSingleton<T> where T : class, ILogout
{
    protected ManagerCleanSingleton() => Listen();

    /// <summary>Subscribes again for the next player, because the event removes its subscribers.</summary>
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
