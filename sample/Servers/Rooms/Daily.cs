namespace Servers;

/// <summary>A saved value that starts over each day.</summary>
sealed class Daily<T> where T : new()
{
    public int Day { get; set; }

    public T Value { get; set; } = new();

    /// <param name="day">The current <see cref="Room.Day"/>.</param>
    public T On(int day)
    {
        if (day != Day)
            (Day, Value) = (day, new T());
        return Value;
    }
}
