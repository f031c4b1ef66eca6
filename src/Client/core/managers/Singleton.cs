namespace Game;

/// <summary>A single instance that is created on first use.</summary>
[NotReplaceable]
public class Singleton<T> where T : class, new()
{
    public static T Instance => Singletons.Get<T>();
}
