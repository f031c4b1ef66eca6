using Engine.Scripting;
using Woven;

namespace Engine.Tests.Scripting;

[Collection(nameof(EngineThread))]
public sealed class ReplaceableMethodsTests : IDisposable
{
    static readonly ExportedTypes Types = new(typeof(Hero).Assembly.GetExportedTypes());

    readonly LuaEnv env = new(Types);

    public ReplaceableMethodsTests() => ReplaceableMethods.AddTo(env, Types);

    public void Dispose() => env.Dispose();

    /// <summary>What is replaced by what; the answer before and after, and while it is replaced.</summary>
    public static TheoryData<string, string, Func<object?>, object?, object?> Replacements => new()
    {
        { "Hero", "Clamp', function(v, most) return v + most end", () => Hero.Clamp(50, 7), 7, 57 },
        { "Hero", "get_Health', function(self) return 5 end", () => new Hero().Health, 100, 5 },
        { "Hero", "Same', function(self, v) return v .. '!' end", () => new Hero().Same("a"), "a", "a!" },
        { "Pool", "get_Count', function(self) return 42 end", () => new Pool<Hero>().Count, 0, 42 },
        { "Hero", "Hit(int, string)', function(self, n, w) return w .. n end", () => new Hero().Hit(1, "axe"), "hit for 1 with axe", "axe1" },
        { "Hero", "Hit(int, string)', function() return '' end", () => new Hero().Hit(1), "hit for 1", "hit for 1" },
        { "Hero", "TryHeal', function(self, n, with) return true, n + #with end", () => (new Hero().TryHeal(1, out int left), left), (true, 99), (true, 9) },
        { "Hero", "Swap', function(self, a, b) return a, a end", () => Swapped(1, 2), (2, 1), (1, 1) },
        { "Hero", "Read', function(self, cell) return cell.Y end", () => new Hero().Read(new Cell { X = 1, Y = 2 }), 1, 2 },
        { "Hero", "set_Name', function(self, name) end", () => new Hero { Name = "Ann" }.Name, "Ann", "hero" },
        { "Hero", "Later', function(self, v) return nil end", () => new Hero().Later(1)?.GetAwaiter().GetResult(), 2, null },
        { "Cell", "Sum', function(self) return self.X * 100 end", () => new Cell { X = 2 }.Sum(), 2, 200 },
        { "Hero", ".ctor()', function(self) self.Made = self.Made .. ', then by script' end", () => new Hero("x").Made, "built in", "built in, then by script" },
        { "Hero", ".ctor(string)', function(self, name) self.Made = self.Name .. name end", () => new Hero("x").Made, "built in", "xx" },
    };

    [Theory]
    [MemberData(nameof(Replacements))]
    public void AReplacementRunsUntilItIsRestored(string type, string replacement, Func<object?> ask, object? own, object? replaced)
    {
        for (int i = 0; i < 100; i++)
        {
            Assert.Equal(own, ask()); // often enough that the method is compiled into its callers
        }
        env.Run($"replace('{type}', '{replacement})");
        Assert.Equal(replaced, ask());
        Assert.Equal(own, OnAnotherThread(ask));

        env.Run($"replace('{type}', '{replacement.Split('\'')[0]}')");
        Assert.Equal(own, ask());
    }

    [Fact]
    public void AReplacementCanCallTheBodyAndThatOfTheBaseClass()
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
        Assert.Equal((false, 100), (new Hero().TryHeal(1, out int left), left));
        Assert.Equal(-1, new Pool<Cell>().Count);
        env.Dispose();
        Assert.Equal("I sees a hero with a club", new Giant().Describe("I"));
    }

    [Theory]
    [InlineData("replace('Hero', 'Hit', print)", "one of these does: Hit(int); Hit(int, string)")]
    [InlineData("replace('Hero', 'Hit(float)', print)", "one of these does: Hit(int); Hit(int, string)")]
    [InlineData("replace('Hero', 'Jump', print)", "Hero declares no method 'Jump'")]
    [InlineData("replace('Villain', 'Jump', print)", "there is no class 'Villain'")]
    [InlineData("replace('Hero', 'Length', print)", "Hero.Length(ReadOnlySpan<char>) can't be replaced")]
    [InlineData("replace('Closed', 'Answer', print)", "Closed.Answer() can't be replaced")]
    [InlineData("replace('Host', 'Answer', print)", "Host.Answer() can't be replaced")]
    public void WhatCantBeReplacedIsRefused(string script, string message) =>
        Assert.Contains(message, Assert.Throws<LuaException>(() => env.Run(script)).Message);

    [Fact]
    public void AnEnvironmentReplacesOnlyWhenAllowed()
    {
        using var other = new LuaEnv(Types);
        Assert.Null(other.Globals["replace"]);
    }

    [Fact]
    public void StackTracesKeepTheirSourceLines()
    {
        var error = Assert.Throws<InvalidOperationException>(new Hero().Fail);
        Assert.Contains("Hero.cs:line 51", error.StackTrace);
        Assert.Equal([1, 2, 3], new Hero().CountTo(3));
    }

    static object? OnAnotherThread(Func<object?> ask)
    {
        object? answer = null;
        var thread = new Thread(() => answer = ask());
        thread.Start();
        thread.Join();
        return answer;
    }

    static (int, int) Swapped(int a, int b)
    {
        new Hero().Swap(ref a, ref b);
        return (a, b);
    }
}
