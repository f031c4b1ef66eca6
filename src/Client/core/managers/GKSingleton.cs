namespace Game;

/// <summary>The one object of a class, made when somebody first asks for it.</summary>
[NotReplaceable]
public class GKSingleton<T> where T : class, new()
{
    static T? _instance;

    public static T Instance => _instance ??= new T();
}
