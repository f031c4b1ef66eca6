/*
 * Checks that Lua scripts can replace C# methods while the program runs, call the original ones
 * and restore them. The constructor adds the Lua functions replace and original to a new
 * environment, and disposing of it brings the built-in methods back. Replacements holds a row per
 * case, which one theory runs before, during and after the replacement. The helpers at the end
 * turn out and ref results into tuples, so that a row can compare them as one value.
 */
using System.Runtime.CompilerServices;
using Engine.Scripting;
using Woven;

namespace Engine.Tests.Scripting;

[Collection(nameof(EngineThread))]
public sealed class ReplaceableMethodsTests : IDisposable
{
    /// <summary>
    /// Shared by all cases, as the filter accepts every type of Hero's assembly and the set doesn't
    /// change afterwards.
    /// </summary>
    static readonly ExportedTypes Types = new ExportedTypes().Add(typeof(Hero).Assembly, _ => true);

    readonly LuaEnv env = new(Types);

    public ReplaceableMethodsTests() => ReplaceableMethods.AddTo(env, Types);

    public void Dispose() => env.Dispose();

    /// <summary>
    /// Out and ref results are returned after the method's own result. An out parameter isn't
    /// passed to the script: TryHeal gets n = 1 and an omitted argument of length 8, which gives 9.
    /// If Swap returns only 5, a becomes 5 and b keeps its 2. A constructor's script runs after the
    /// built-in code, so Origin is already "built in" and Name is already "x". In the row where
    /// TryHeal restores itself, the running script still delivers its results.
    /// </summary>
    public static TheoryData<string, string, string, Func<object?>, object?, object?> Replacements => new()
    {
        // class, method, replacement; a call, its original result and its result with the replacement
        { "Hero", "Clamp", "(v, most) return v + most", () => Hero.Clamp(50, 7), 7, 57 },
        { "Hero", "get_Health", "(self) return 5", () => HealthOf(new Hero()), 100, 5 },
        { "Hero", "set_Name", "(self, name)", () => new Hero { Name = "Ann" }.Name, "Ann", "hero" },
        { "Hero", "Same", "(self, v) return v .. '!'", () => new Hero().Same("a"), "a", "a!" },
        { "Pool", "get_Count", "(self) return 42", () => new Pool<Hero>().Count, 0, 42 },
        { "Cell", "Sum", "(self) return self.X * 100", () => new Cell { X = 2 }.Sum(), 2, 200 },
        { "Hero", "Hit(int, string)", "(self, n, s) return s", () => new Hero().Hit(1, "axe"), "hit for 1 with axe", "axe" },
        { "Hero", "Hit(int, string)", "() return 'wrong'", () => new Hero().Hit(1), "hit for 1", "hit for 1" },
        { "Hero", "TryHeal", "(self, n, with) return false, n + #with", () => Healed(1), (true, 99), (false, 9) },
        { "Hero", "TryHeal", "(self, n) replace('Hero', 'TryHeal') return false, 1", () => Healed(1), (true, 99), (false, 1) },
        { "Hero", "Swap", "(self, a, b) return a, a", () => Swapped(1, 2), (2, 1), (1, 1) },
        { "Hero", "Swap", "(self, a, b) return 5", () => Swapped(1, 2), (2, 1), (5, 2) },
        { "Hero", "Read", "(self, cell) return cell.Y", () => new Hero().Read(new Cell { X = 1, Y = 2 }), 1, 2 },
        { "Hero", "Later", "(self, v) return nil", () => new Hero().Later(1)?.GetAwaiter().GetResult(), 2, null },
        { "Hero", "Echo", "(self, bytes) return bytes:reverse()", () => new Hero().Echo([0, 200])[0], (byte)0, (byte)200 },
        { "Hero", ".ctor()", "(self) self.Origin = self.Origin .. '!'", () => new Hero("x").Origin, "built in", "built in!" },
        { "Hero", ".ctor(string)", "(self, name) self.Origin = self.Name .. name", () => new Hero("x").Origin, "built in", "xx" },
    };

    /// <summary>
    /// The built-in result is checked first, so a replacement left behind by an earlier case would
    /// show up here.
    /// </summary>
    [Theory]
    [MemberData(nameof(Replacements))]
    public void ReplacedMethod_RunsTheScriptUntilItIsRestored(
        string type, string method, string function, Func<object?> call, object? builtIn, object? replaced)
    {
        Assert.Equal(builtIn, call());
        env.Run($"replace('{type}', '{method}', function{function} end)");
        Assert.Equal(replaced, call());
        // A replacement applies only on the thread of the environment; other threads keep running
        // the built-in code.
        Assert.Equal(builtIn, OnAnotherThread(call));

        // Without a function, replace restores the method. For the row that has already restored
        // itself, this second time must do no harm.
        env.Run($"replace('{type}', '{method}')");
        Assert.Equal(builtIn, call());
    }

    /// <summary>
    /// The original of Hero.Describe runs Hero's own code even for a Giant, without virtual
    /// dispatch, so the two halves of the text differ. Classes can be given by name or as a type
    /// such as CS.Hero.
    /// </summary>
    [Fact]
    public void Replacement_CanCallTheOriginalAndBaseMethods()
    {
        env.Run("""
            local describe, base = original('Giant', 'Describe'), original(CS.Hero, 'Describe')
            replace('Giant', 'Describe', function(self, who) return describe(self, who) .. ' | ' .. base(self, who) end)
            local heal = original('Hero', 'TryHeal')
            replace('Hero', 'TryHeal', function(self, amount) local ok, left = heal(self, amount) return not ok, left + 1 end)
            local count = original('Pool', 'get_Count')
            replace('Pool', 'get_Count', function(self) return count(self) - 1 end)
            """);
        Assert.Equal("I sees a hero with a club | I sees a hero", new Giant().Describe("I"));
        Assert.Equal("I sees a hero", new Hero().Describe("I"));
        // The original gives true and 99, which the script turns into false and 99 + 1.
        Assert.Equal((false, 100), Healed(1));
        // One replacement covers the generic class for different type arguments: Pool<Cell> counts
        // 0 - 1 here, and Pool<Hero> is used in the table above.
        Assert.Equal(-1, new Pool<Cell>().Count);
        // Disposing must restore the methods. xUnit calls Dispose again after the test, so a
        // second call has to be harmless.
        env.Dispose();
        Assert.Equal("I sees a hero with a club", new Giant().Describe("I"));
    }

    /// <summary>
    /// A bare name is enough only if the class has one method of that name. Otherwise the message
    /// lists the signatures to choose from.
    /// </summary>
    [Theory]
    [InlineData("replace('Hero', 'Hit', print)", "Use one of these: Hit(int); Hit(int, string)")]
    [InlineData("replace('Hero', 'Hit(float)', print)", "Use one of these: Hit(int); Hit(int, string)")]
    [InlineData("replace('Hero', 'Jump', print)", "Hero declares no method 'Jump'")]
    [InlineData("replace('Villain', 'Jump', print)", "there is no class 'Villain'")]
    [InlineData("replace('Hero', 'Length', print)", "Hero.Length(ReadOnlySpan<char>) can't be replaced")]
    [InlineData("replace('Closed', 'Answer', print)", "Closed.Answer() can't be replaced")]
    public void InvalidReplacement_IsRejected(string script, string message) =>
        Assert.Contains(message, Assert.Throws<LuaException>(() => env.Run(script)).Message);

    /// <summary>
    /// Exporting types isn't enough: replace exists only in environments that were passed to AddTo.
    /// </summary>
    [Fact]
    public void EnvironmentWithoutReplaceableMethods_HasNoReplaceFunction()
    {
        using var other = new LuaEnv(Types);
        Assert.Null(other.Globals["replace"]);
    }

    /// <summary>
    /// The stack trace must point at a fixed place in Hero.cs, so moving the throw in Hero.Fail
    /// means changing this test too.
    /// </summary>
    [Fact]
    public void ReplaceableMethod_KeepsItsLineNumbers()
    {
        var error = Assert.Throws<InvalidOperationException>(new Hero().Fail);
        Assert.Contains("Hero.cs:line 51", error.StackTrace);
        Assert.Equal([1, 2, 3], new Hero().CountTo(3));
    }

    /// <summary>
    /// Join waits for the call, so result is set before it is read. An exception in the call would
    /// be unhandled on that thread and end the process.
    /// </summary>
    static object? OnAnotherThread(Func<object?> call)
    {
        object? result = null;
        var thread = new Thread(() => result = call());
        thread.Start();
        thread.Join();
        return result;
    }

    /// <summary>This method is optimized at once, as if it were called often, so that the getter is inlined.</summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    static int HealthOf(Hero hero) => hero.Health;

    /// <summary>
    /// Tuple elements are evaluated from left to right, so left is set by the call before it is
    /// read.
    /// </summary>
    static (bool, int) Healed(int amount) => (new Hero().TryHeal(amount, out int left), left);

    /// <summary>
    /// The parameters are local copies that Swap changes by reference, so the tuple shows what it
    /// wrote to them.
    /// </summary>
    static (int, int) Swapped(int a, int b)
    {
        new Hero().Swap(ref a, ref b);
        return (a, b);
    }
}
