namespace Game;

/// <summary>The one object of a class, made when somebody first asks for it.</summary>
[NotReplaceable]
public class Singleton<T> where T : class, new()
{
    public static T Instance => Singletons.Get<T>();
}
