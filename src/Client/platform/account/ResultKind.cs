namespace Game;

/// <summary>A kind of result from the platform's library, and its observers.</summary>
[NotReplaceable]
public abstract class ResultKind(string service, string operation)
{
    /// <summary>The service and operation are only used in the log.</summary>
    public string Service => service;

    public string Operation => operation;

    /// <exception cref="FormatException">The text is invalid. Observers aren't notified.</exception>
    public abstract void Dispatch(string json);
}

/// <param name="events">The name of the observers in the log.</param>
/// <param name="optional">Whether it is normal to have no observers.</param>
[NotReplaceable]
public sealed class ResultKind<T>(string service, string operation, string name, string events, bool optional = false)
    : ResultKind(service, operation)
    where T : JsonSerializable, new()
{
    /// <summary>Replaced instead of changed, because some results arrive on the library's own thread.</summary>
    Action<T>[] observers = [];

    /// <summary>An observer can only be added once.</summary>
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

    /// <summary>
    /// Observers that are added meanwhile are notified, too. If an observer removes itself, the next one is skipped.
    /// </summary>
    public override void Dispatch(string json)
    {
        if (observers.Length == 0)
            (optional ? (Action<string>)OZRILog.LogWarning : OZRILog.LogError)($"No callback for {events} !");
        var result = JsonSerializable.Read<T>(json);
        for (int i = 0; observers is var current && i < current.Length; i++)
        {
            try
            {
                current[i](result);
            }
            catch (Exception e)
            {
                OZRILog.LogError(e.ToString());
            }
        }
    }
}
