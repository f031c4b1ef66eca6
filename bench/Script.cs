/*
 * Measures loops of 100,000 calls between Lua and C#, in both directions. Two of the loops run
 * inside Lua, so a measured call enters Lua once and comes back to C# in each step. The third runs
 * in C# and calls a Lua function through a delegate. They share one environment and one Counter,
 * which Calls creates.
 */
using Engine.Scripting;

namespace Bench;

/// <summary>Calls between Lua and C#. Windows make thousands of them per frame.</summary>
static class Script
{
    const int Count = 100_000;

    public static readonly Budget[] Budgets =
    [
        new("script: 100,000 calls into C#", "ms", () => Budget.Milliseconds(Calls.IntoCSharp)),
        new("script: 100,000 properties read", "ms", () => Budget.Milliseconds(Calls.ToProperty)),
        new("script: 100,000 calls from C#", "ms", () => Budget.Milliseconds(Calls.FromCSharp)),
        new("script: calls into C#, allocated", 0, "B", () => Budget.Bytes(Calls.IntoCSharp)),
        new("script: calls from C#, allocated", 0, "B", () => Budget.Bytes(Calls.FromCSharp)),
    ];

    /// <summary>The calls to measure. The first use creates their environment.</summary>
    static class Calls
    {
        /// <summary>
        /// Has to stay above the fields that read from it, because static fields are initialized
        /// from top to bottom.
        /// </summary>
        static readonly LuaTable Globals = Prepare();
        static readonly Func<int, int, int> Add = Globals.Get<Func<int, int, int>>("add")!;

        public static readonly Action IntoCSharp = Globals.Get<Action>("callCSharp")!;
        public static readonly Action ToProperty = Globals.Get<Action>("readProperty")!;

        public static void FromCSharp()
        {
            for (int i = 0; i < Count; i++)
                Add(i, 2);
        }

        static LuaTable Prepare()
        {
            var env = new LuaEnv(new ExportedTypes().Add(typeof(Counter)));
            env.Globals["counter"] = new Counter();
            // Makes the loops in Lua as long as the one in FromCSharp.
            env.Globals["count"] = Count;
            env.Run("""
                function callCSharp() for i = 1, count do counter:Add(i, 2) end end
                function readProperty() local sum = 0 for i = 1, count do sum = sum + counter.Value end end
                function add(a, b) return a + b end
                """);
            return env.Globals;
        }
    }

    public sealed class Counter
    {
        public int Value { get; private set; }

        /// <summary>
        /// Also stores the sum, so Value is 100,002 after callCSharp.
        /// </summary>
        public int Add(int a, int b) => Value = a + b;
    }
}
