namespace Game;

/// <summary>The one manager of a class, made anew for the next player.</summary>
[NotReplaceable]
public abstract class ReleaseSingleton<T> where T : class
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
            {
                if (_instance == null)
                {
                    _instance = (T)ApplicationManager.GetReManager(typeof(T).FullName!);
                    ApplicationManager.OnApplicationRelease -= Release;
                    ApplicationManager.OnApplicationRelease += Release;
                }
                return _instance;
            }
        }
    }

    public static void ManualRelease()
    {
        if (_instance == null)
            return;
        ApplicationManager.ReleaseReManager(typeof(T).FullName!);
        _instance = null;
    }

    static void Release() => _instance = null;
}
