namespace Game;

/// <summary>The one manager of a class, made on first use and kept until it is released by hand.</summary>
[NotReplaceable]
public abstract class ManagerSingleton<T> where T : class
{
    static readonly Lock _lock = new();
    static T? _instance;

    public static T Instance
    {
        get
        {
            if (_instance != null)
                return _instance;
            lock (_lock)
                return _instance ??= (T)ApplicationManager.GetApplicationManager(typeof(T).FullName!);
        }
    }

    protected static bool Exists => _instance != null;

    public static void ManualRelease()
    {
        if (_instance == null)
            return;
        ApplicationManager.ReleaseApplicationManager(typeof(T).FullName!);
        _instance = null;
    }
}
