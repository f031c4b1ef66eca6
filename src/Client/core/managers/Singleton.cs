namespace Game;

/// <summary>The one object of a class, made when the class is first used.</summary>
[NotReplaceable]
public class Singleton<T> where T : new()
{
    static readonly T sInstance = new();

    public static T Instance => sInstance;
}
