namespace Game;

/// <summary>One kind of answer from the platform's library, and who hears it.</summary>
[NotReplaceable]
public abstract class ResultKind(string service, string operation)
{
    /// <summary>For the log.</summary>
    public string Service => service;

    public string Operation => operation;

    /// <exception cref="FormatException">The text is no such answer; nobody hears of it.</exception>
    public abstract void Dispatch(string json);
}

/// <param name="events">What the log calls those who hear it.</param>
/// <param name="optional">Nothing is wrong when nobody does.</param>
[NotReplaceable]
public sealed class ResultKind<T>(string service, string operation, string name, string events, bool optional = false)
    : ResultKind(service, operation)
    where T : JsonSerializable, new()
{
    /// <summary>Changed as a whole: some answers come on the library's own thread.</summary>
    Action<T>[] observers = [];

    /// <summary>Once, however often it is asked.</summary>
    public void Add(Action<T> observer)
    {
        if (observers.Contains(observer))
            return;
        OZRILog.Log($"Add {name} Observer");
        observers = [.. observers, observer];
    }

    public void Remove(Action<T> observer)
    {
        if (!observers.Contains(observer))
            return;
        OZRILog.Log($"Remove {name} Observer");
        observers = [.. observers.Where(other => other != observer)];
    }

    /// <summary>Who is added meanwhile hears it too; when one removes itself, the next is passed over.</summary>
    public override void Dispatch(string json)
    {
        if (observers.Length == 0)
            (optional ? (Action<string>)OZRILog.LogWarning : OZRILog.LogError)($"No callback for {events} !");
        var result = JsonSerializable.Read<T>(json);
        for (int i = 0; observers is var now && i < now.Length; i++)
        {
            try
            {
                now[i](result);
            }
            catch (Exception e)
            {
                OZRILog.LogError(e.ToString());
            }
        }
    }
}
