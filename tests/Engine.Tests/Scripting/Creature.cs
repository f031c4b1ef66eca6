/*
 * Gives LuaEnvTests a class whose members cover the ways in which values and calls cross between
 * Lua and C#: fields, properties, overloads, optional and ref parameters, delegates, operators and
 * exceptions. Overloads return a word that tells which one was chosen. The expected results there
 * depend on the initial values here, so both have to change together.
 */
using Google.Protobuf;

namespace Engine.Tests.Scripting;

/// <summary>An example class for scripts.</summary>
public class Creature : IOwned
{
    public const int Legs = 4;

    public string Name = "wolf";
    public List<int> Marks = [10, 20, 30];
    public Action<int>? Heard;

    public long Id { get; set; } = 9007199254740993; // too large to be exact as a double
    public ulong Largest => ulong.MaxValue;
    public Mood Mood { get; set; } = Mood.Angry;
    public Spot Spot { get; set; } = new() { X = 1, Y = 2 };
    public ByteString Seal { get; set; } = ByteString.CopyFrom(1, 255);
    /// <summary>
    /// Fails on reading, to show that exceptions from a getter reach the script too.
    /// </summary>
    public int Broken => throw new FormatException("broken");
    public Creature[] Pack => [this];
    /// <summary>
    /// Declared as object and of a type that LuaEnvTests doesn't export, so scripts can reach Owner
    /// through IOwned but not Word.
    /// </summary>
    public object Hidden => new Secret();
    public nint Address => 4096;
    /// <summary>
    /// Implemented explicitly, so it belongs to the interface and not to the public members of the
    /// class.
    /// </summary>
    string IOwned.Owner => "nobody";

    public int Add(int a, int b) => a + b;
    public static int Sum(int a, int b) => a + b;
    public static int Alive { get; set; } = 1;
    public int Total(int first, params int[] others) => first + others.Sum();
    public int Longest(string[]? names) => names?.Max(n => n.Length) ?? 0;
    public string Greet(string name, string with = "hello") => with + " " + name;

    public string Find<T>() => typeof(T).Name;
    public string Find(string name) => name;

    public string Pick(int a) => "int";
    public string Pick(long a) => "long";
    public string Pick(double a) => "double";
    public string Pick(string a) => "string";
    public string Pick(Creature a) => "creature";
    public string Pick(Action a) => "function";
    public string Pick(IReadOnlyList<string> names, int index) => names[index];

    public string Keep(string text) => "text";
    public string Keep(byte[] bytes) => "bytes";

    public bool Has(int mark) => Marks.Contains(mark);
    /// <summary>
    /// The index is -1 for a missing mark. Scripts get it as a second result: Has(30) gives true
    /// and 2.
    /// </summary>
    public bool Has(int mark, out int index) => (index = Marks.IndexOf(mark)) >= 0;

    public string Order(string what) => what;
    /// <summary>
    /// A missing value for now leaves nothing after the last space, as in "2 tea ".
    /// </summary>
    public string Order(string what, int count, bool? now = null) => $"{count} {what} {now}";

    /// <summary>
    /// With loads 1 and 2 and names ab = 10 and 5 = 100, this is 3 + 2 x 10 + 1 x 100 = 123.
    /// </summary>
    public int Weigh(List<int> loads, Dictionary<string, int> names) => loads.Sum() + names.Sum(n => n.Key.Length * n.Value);

    public bool Try(int a, out int next, ref string text)
    {
        next = a + 1;
        text += "!";
        return true;
    }

    public void Fail() => throw new InvalidOperationException("boom");
    public byte[] Echo(byte[] bytes) => bytes;
    public void Listen(Action<int> listener) => Heard += listener;
    public void Forget(Action<int> listener) => Heard -= listener;
    public object? Run(Func<object?> function) => function();

    public string Split(Divide divide)
    {
        // The delegate gets 17 and may replace it. One that returns v % 2 == 0, v // 5 and v % 5
        // leads to "False 3 2".
        int value = 17;
        bool even = divide(ref value, out int rest);
        return $"{even} {value} {rest}";
    }
}

public delegate bool Divide(ref int value, out int rest);

public interface IOwned
{
    string Owner { get; }
}

public enum Mood
{
    Calm,
    Angry = 5,
}

public struct Spot
{
    public int X;
    public int Y;

    public static Spot operator +(Spot a, Spot b) => new() { X = a.X + b.X, Y = a.Y + b.Y };
    public static bool operator ==(Spot a, Spot b) => a.Equals(b);
    public static bool operator !=(Spot a, Spot b) => !a.Equals(b);
    public override readonly bool Equals(object? other) => other is Spot spot && spot.X == X && spot.Y == Y;
    /// <summary>
    /// Must agree with Equals, because scripts use a Spot as a dictionary key and look it up with
    /// another copy.
    /// </summary>
    public override readonly int GetHashCode() => HashCode.Combine(X, Y);
}

public class Secret : IOwned
{
    public string Owner => "me";
    public string Word => "secret";
}

public static class CreatureExtensions
{
    public static string Shout(this Creature creature, int times) =>
        string.Concat(Enumerable.Repeat(creature.Name.ToUpperInvariant(), times));
}
