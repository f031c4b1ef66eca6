namespace Game;

/// <summary>A checker of one type; it has nothing to say about others.</summary>
public abstract class BaseResChecker<T> : IResChecker where T : class
{
    public virtual string Check<TAsked>(TAsked target) => typeof(TAsked) == typeof(T) ? CheckCondition(target as T) : "";

    public abstract string CheckCondition(T? target);

    public virtual string OnApplicationQuit() => "";
}
