namespace Game;

/// <summary>Two numbers that name an event together, such as an object and one of its properties.</summary>
public readonly record struct PropKey(int Key1, int Key2)
{
    public override int GetHashCode() => Key1 ^ (Key2 << 20);
}
