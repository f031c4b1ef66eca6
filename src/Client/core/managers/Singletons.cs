namespace Game;

/// <summary>
/// Every object of which there is one, by the name of its class. The game owns them; with another store all begin anew.
/// </summary>
[NotReplaceable]
public sealed class Singletons
{
    static readonly Lock changing = new();

    /// <summary>What empties <see cref="Latest{T}"/>, by the name of the class.</summary>
    static readonly Dictionary<string, Action> forget = [];

    static volatile Singletons current = new();

    /// <summary>There before the game: the launcher needs some of them.</summary>
    public static Singletons Current
    {
        get => current;
        set
        {
            lock (changing)
            {
                current = value;
                foreach (var one in forget.Values)
                    one();
            }
        }
    }

    /// <summary>Those that stay as long as the game.</summary>
    public Dictionary<string, object> Staying { get; } = [];

    /// <summary>Those that are dropped when the player leaves.</summary>
    public Dictionary<string, object> OfThePlayer { get; } = [];

    /// <summary>
    /// The one that stays, made when somebody first asks for it. Many are asked for in each frame, which costs no more than
    /// reading a static field.
    /// </summary>
    public static T Get<T>() where T : class => Latest<T>.One ?? Make<T>(ofThePlayer: false);

    /// <summary>The one that the next player gets anew.</summary>
    public static T GetOfThePlayer<T>() where T : class => Latest<T>.One ?? Make<T>(ofThePlayer: true);

    /// <returns>None before it is made.</returns>
    public static T? Find<T>() where T : class
    {
        if (Latest<T>.One is { } known)
            return known;
        lock (changing)
            return (T?)current.Staying.GetValueOrDefault(typeof(T).FullName!);
    }

    /// <summary>Takes one that was made elsewhere.</summary>
    public static T Put<T>(T one) where T : class
    {
        lock (changing)
        {
            current.Staying[typeof(T).FullName!] = one;
            Remember(one);
        }
        return one;
    }

    /// <summary>The next who asks gets another one.</summary>
    public static void Drop<T>() where T : class => Remove(current.Staying, typeof(T).FullName!);

    internal static object Get(Dictionary<string, object> list, string name, Type? type = null)
    {
        lock (changing)
        {
            if (list.TryGetValue(name, out object? one))
                return one;
        }

        // It may need others, and wait for threads that need some, too.
        object made = Activator.CreateInstance(type ?? ApplicationManager.FindType(name), nonPublic: true)!;
        lock (changing)
            return list.TryAdd(name, made) ? made : list[name];
    }

    internal static void Remove(Dictionary<string, object> list, string name)
    {
        lock (changing)
        {
            list.Remove(name);
            forget.GetValueOrDefault(name)?.Invoke();
        }
    }

    static T Make<T>(bool ofThePlayer) where T : class
    {
        lock (Latest<T>.Making)
        {
            var store = current;
            var one = (T)Get(ofThePlayer ? store.OfThePlayer : store.Staying, typeof(T).FullName!, typeof(T));
            lock (changing)
            {
                // Another store may have come meanwhile.
                if (store == current)
                    Remember(one);
            }
            return one;
        }
    }

    static void Remember<T>(T one) where T : class
    {
        Latest<T>.One = one;
        forget[typeof(T).FullName!] = static () => Latest<T>.One = null;
    }

    /// <summary>The one of the current store, once somebody has asked for it.</summary>
    static class Latest<T> where T : class
    {
        public static readonly Lock Making = new();
        public static T? One;
    }
}
