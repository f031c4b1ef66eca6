namespace Game;

/// <summary>Two numbers that identify an event, such as the ids of an object and a property.</summary>
public readonly record struct PropKey(int Key1, int Key2)
{
    public override int GetHashCode() => Key1 ^ (Key2 << 20);
}
