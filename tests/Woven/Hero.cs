/*
 * Gives replacement tests small methods of many shapes, among them overloads, generics, ref, out
 * and in parameters, async, iterators and spans. Giant adds an override that calls its base, Cell
 * a struct method and Pool a generic class. Their results are easy to predict, so a changed one
 * stands out.
 */
namespace Woven;

/// <summary>Has methods of every kind, for tests in which scripts replace them.</summary>
public class Hero
{
    int health = 100;

    public Hero() => Origin = "built in";

    /// <summary>
    /// Runs the parameterless constructor first, so Origin is "built in" here too.
    /// </summary>
    public Hero(string name) : this() => Name = name;

    public string Origin { get; set; }
    public string Name { get; init; } = "hero";
    public int Health { get => health; set => health = value; }

    public static int Clamp(int value, int max) => value > max ? max : value;

    public virtual string Describe(string who) => who + " sees a hero";

    public string Hit(int damage) => "hit for " + damage;
    public string Hit(int damage, string weapon) => "hit for " + damage + " with " + weapon;

    public T Same<T>(T value) => value;

    /// <summary>
    /// Leaves health unchanged: with health 100, an amount of 30 sets left to 70.
    /// </summary>
    public bool TryHeal(int amount, out int left, string with = "a potion")
    {
        left = health - amount;
        return with.Length > 0;
    }

    public void Swap(ref int a, ref int b) => (a, b) = (b, a);

    public int Read(in Cell cell) => cell.X;

    public async Task<int> Later(int value)
    {
        await Task.Yield();
        return value + 1;
    }

    public IEnumerable<int> CountTo(int last)
    {
        // The bound is inclusive: 3 yields 1, 2, 3, and 0 yields nothing.
        for (int i = 1; i <= last; i++)
            yield return i;
    }

    public byte[] Echo(byte[] bytes) => bytes;

    public int Length(ReadOnlySpan<char> text) => text.Length;

    public void Fail() => throw new InvalidOperationException("boom");
}

public class Giant : Hero
{
    public override string Describe(string who) => base.Describe(who) + " with a club";
}

public struct Cell
{
    public int X;
    public int Y;

    public readonly int Sum() => X + Y;
}

public class Pool<T> where T : new()
{
    readonly Stack<T> items = new();

    public int Count => items.Count;
    public T Take() => items.Count > 0 ? items.Pop() : new T();
}
