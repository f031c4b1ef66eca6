namespace Game;

/// <summary>The one manager of a class, which stays when the player leaves but forgets about them.</summary>
[NotReplaceable]
public abstract class ManagerCleanSingleton<T> : ManagerSingleton<T> where T : class, ILogout
{
    static T? listening;

    public static new T Instance
    {
        get
        {
            var instance = ManagerSingleton<T>.Instance;
            if (listening != instance)
            {
                listening = instance;
                Listen();
            }
            return instance;
        }
    }

    /// <summary>Listens again afterwards: the next player leaves too.</summary>
    static void Release()
    {
        if (!Exists)
            return;
        Instance.OnLogoutClean();
        Listen();
    }

    static void Listen()
    {
        ApplicationManager.OnApplicationRelease -= Release;
        ApplicationManager.OnApplicationRelease += Release;
    }
}
