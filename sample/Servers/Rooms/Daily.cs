namespace Servers;

/// <summary>Something to be kept that begins anew each day.</summary>
sealed class Daily<T> where T : new()
{
    public int Day { get; set; }

    public T Value { get; set; } = new();

    /// <param name="day">As <see cref="Room.Day"/>.</param>
    public T On(int day)
    {
        if (Days.IsAnother(day, Day))
            (Day, Value) = (day, new T());
        return Value;
    }
}
