namespace Game;

/// <summary>Checks objects of a single type and ignores others.</summary>
public abstract class BaseResChecker<T> : IResChecker where T : class
{
    public virtual string Check<TAsked>(TAsked target) => typeof(TAsked) == typeof(T) ? CheckCondition(target as T) : "";

    public abstract string CheckCondition(T? target);

    public virtual string OnApplicationQuit() => "";
}
