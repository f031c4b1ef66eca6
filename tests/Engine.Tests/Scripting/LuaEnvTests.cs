/*
 * Checks LuaEnv from both sides: scripts that use C# objects, and C# code that uses Lua functions
 * and tables. The test framework creates an instance of the class for each case, so every case
 * starts with its own environment and a new Creature in the global c, and Dispose closes it
 * afterwards. Most tests run a script and compare its first result, often through Evaluate. Tests
 * about closing create a second environment, which shares only the exported types with the first.
 */
using Engine.Scripting;

namespace Engine.Tests.Scripting;

[Collection(nameof(EngineThread))]
public sealed class LuaEnvTests : IDisposable
{
    /// <summary>
    /// The namespace lets scripts write CS.Spot for Engine.Tests.Scripting.Spot, even though
    /// Other.Spot is exported too. Secret is left out by its name, so that tests can meet an object
    /// whose type isn't exported.
    /// </summary>
    static readonly ExportedTypes Types = new ExportedTypes("Engine.Tests.Scripting")
        .Add(typeof(Other.Spot), typeof(Other.Stone<>), typeof(Other.Stone))
        .Add(typeof(Creature).Assembly, name => name.StartsWith("Engine.Tests.Scripting.") && !name.EndsWith("Secret"));

    readonly LuaEnv env = new(Types);

    public LuaEnvTests() => env.Globals["c"] = new Creature();

    public void Dispose() => env.Dispose();

    /// <summary>
    /// Puts return before the text, so it has to be an expression. Statements need a function that
    /// is called at once, as in many of the cases below. Further results are dropped.
    /// </summary>
    object? Evaluate(string expression) => env.Run("return " + expression)[0];

    /// <summary>
    /// Lua integers have 64 bits and arrive as long, hence the L in the expected values. Indexes of
    /// C# lists start at 0, so c.Marks.Count + c.Marks[1] is 3 + 20. Setting a dictionary entry to
    /// nil removes it, so d.a + (d.b or 5) + d.Count is 1 + 5 + 1. An overload is chosen by the
    /// value: 1 &lt;&lt; 40 doesn't fit into an int and takes long, and '\255' isn't valid UTF-8
    /// and takes bytes.
    /// </summary>
    [Theory]
    // types and members
    [InlineData("CS.Creature():Add(3, 4)", 7L)]
    [InlineData("CS.Engine.Tests.Scripting.Creature.Sum(3, 4)", 7L)]
    [InlineData("CS.Creature.Legs + CS.Mood.Angry", 9L)]
    [InlineData("c:Sum(3, 4) + c.Legs", 11L)]
    [InlineData("(function() c.Alive = 5 return CS.Creature.Alive end)()", 5L)]
    [InlineData("CS.Spot == CS.Engine.Tests.Scripting.Spot and CS.Spot ~= CS.Other.Spot", true)]
    [InlineData("CS.Stone == CS.Other.Stone and tostring(CS.Stone())", "Other.Stone")]
    [InlineData("CS.Nothing", null)]
    [InlineData("c.Nothing", null)]
    [InlineData("c:Shout(2)", "WOLFWOLF")]
    [InlineData("c:Greet('you') .. c:Greet('you', 'bye')", "hello youbye you")]
    [InlineData("c:Total(1) + c:Total(1, 2, 3)", 7L)]
    [InlineData("c:Longest({ 'a', 'bcd' }) + c:Longest(nil)", 3L)]
    [InlineData("tostring(c:GetType())", "Engine.Tests.Scripting.Creature")]
    // types that aren't exported
    [InlineData("c:GetType().Assembly", null)]
    [InlineData("CS.System.IO", null)]
    [InlineData("c.Hidden.Word", null)]
    [InlineData("c.Hidden.Owner", "me")]
    // values
    [InlineData("c.Id", 9007199254740993L)]
    [InlineData("c.Largest", -1L)] // Lua has only signed integers.
    [InlineData("(function() c.Id = c.Id + 1 return c.Id end)()", 9007199254740994L)]
    [InlineData("(function() c.Name = 'é😀' return c.Name end)()", "é😀")]
    [InlineData("(function() c.Mood = CS.Mood.Calm return c.Mood end)()", 0L)]
    [InlineData("c:Echo('a\\0\\255b') == 'a\\0\\255b'", true)]
    [InlineData("(function() c.Seal = c.Seal .. '\\0' return c.Seal == '\\1\\255\\0' end)()", true)]
    [InlineData("c.Marks.Count + c.Marks[1]", 23L)]
    [InlineData("(function() c.Marks[1] = 5 c.Marks:Add(1) return c.Marks[1] + c.Marks[3] end)()", 6L)]
    [InlineData("(function() local l = CS.List(CS.Creature)() l:Add(c) return l[0] == c end)()", true)]
    [InlineData("walk(c.Marks)", "0=10 1=20 2=30 ")]
    [InlineData("(function() local d = CS.Dictionary(CS.String, CS.Int32)() d:Add('a', 1) return walk(d) end)()", "a=1 ")]
    [InlineData("(function() local d = CS.Dictionary(CS.String, CS.Int32)() d.a, d.b = 1, 2 d.b = nil return d.a + (d.b or 5) + d.Count end)()", 7L)]
    [InlineData("(function() local d = CS.Dictionary(CS.Spot, CS.Int32)() d[c.Spot] = 1 return d[c.Spot] end)()", 1L)]
    [InlineData("c:Weigh({ 1, 2 }, { ab = 10, [5] = 100 })", 123L)]
    [InlineData("c:Find(CS.Spot) .. c:Find('x')", "Spotx")]
    [InlineData("c.Pack[0] == c and c.Pack.Length == 1 and c.Pack.Count == 1", true)]
    [InlineData("c.Spot.X + (c.Spot + c.Spot).Y", 5L)]
    [InlineData("(function() local s = CS.Spot() s.X = 7 c.Spot = s return c.Spot.X end)()", 7L)]
    [InlineData("c.Spot == c.Spot and c.Spot ~= c", true)]
    [InlineData("'a ' .. c", "a Engine.Tests.Scripting.Creature")]
    // overloads
    [InlineData("c:Pick(1) .. ' ' .. c:Pick(1 << 40) .. ' ' .. c:Pick(1.5)", "int long double")]
    [InlineData("c:Pick('a') .. ' ' .. c:Pick(c) .. ' ' .. c:Pick(print)", "string creature function")]
    [InlineData("c:Pick({ 'an', 'element' }, 1)", "element")]
    [InlineData("c:Keep('é') .. ' ' .. c:Keep('\\255')", "text bytes")]
    [InlineData("select(2, c:Has(30))", 2L)]
    [InlineData("c:Order('tea', nil) .. c:Order(5) .. ' ' .. c:Order('tea', 2, true) .. c:Order('tea', 2, nil, nil)", "tea5 2 tea True2 tea ")]
    [InlineData("table.concat({ select(2, c:Try(4, 'x')) }, ' ')", "5 x!")]
    // Lua functions as delegates
    [InlineData("(function() c:Listen(hear) c.Heard(5) c:Forget(hear) return tostring(c.Heard) .. heard end)()", "nil5")]
    [InlineData("c:Split(function(v) return v % 2 == 0, v // 5, v % 5 end)", "False 3 2")]
    [InlineData("coroutine.wrap(function() pcall(c.Fail, c) coroutine.yield(c:Add(1, 1)) end)()", 2L)]
    public void ScriptExpression_HasTheExpectedValue(string expression, object? expected)
    {
        // These globals have to exist before the expression runs. hear stores its argument where
        // the expression can read it, and walk writes down the pairs in the order in which they
        // come.
        env.Run("""
            function hear(x) heard = x end
            function walk(items) local s = '' for k, v in pairs(items) do s = s .. k .. '=' .. v .. ' ' end return s end
            """);
        Assert.Equal(expected, Evaluate(expression));
    }

    /// <summary>
    /// Arguments are counted with the object itself as the first, so in c:Add('x', 2) the text is
    /// argument 2, and c.Add(5, 1, 2) already fails at argument 1. Numbers outside the range of the
    /// parameter are refused instead of cut off: 1 &lt;&lt; 32 would otherwise become 0.
    /// </summary>
    [Theory]
    [InlineData("c:Fail()", "boom")]
    [InlineData("return c.Broken", "broken")]
    [InlineData("c:Run(function() error('inner') end)", "chunk:1: inner")]
    [InlineData("c:Run(function() error({}) end)", "LuaTable")]
    [InlineData("c:Run(function() error(nil) end)", "nil")]
    [InlineData("local function deep() return c:Run(deep) end deep()", "stack overflow")]
    [InlineData("c:Run(function() return setmetatable({}, { __index = function() error('meta') end }).x end)", "meta")]
    [InlineData("coroutine.wrap(function() c:Run(coroutine.yield) end)()", "C-call boundary")]
    [InlineData("c.Add(5, 1, 2)", "argument 1: Creature expected, got number")]
    [InlineData("c:Add('x', 2)", "argument 2: Int32 expected, got string")]
    [InlineData("c:Add(1 << 32, 2)", "argument 2: Int32 expected, got 4294967296")]
    [InlineData("c:Add(-3e9, 2)", "argument 2: Int32 expected, got -3000000000")]
    [InlineData("c:Add(c, 2)", "argument 2: Int32 expected, got Creature")]
    [InlineData("c:Pick({})", "no overload of 'Pick' takes these arguments")]
    [InlineData("CS.IOwned()", "no overload of 'IOwned' takes these arguments")]
    [InlineData("c.Legless = 1", "'Legless' can't be set")]
    [InlineData("c.Largest = 1", "'Largest' can't be set")]
    [InlineData("if", "unexpected symbol")]
    [InlineData("require 'missing'", "no loader has 'missing'")]
    public void ScriptError_ReachesScriptsAndCSharp(string script, string message)
    {
        var error = Assert.Throws<LuaException>(() => env.Run(script));
        Assert.Contains(message, error.Message);

        // For a script with a syntax error, load returns nil.
        env.Globals["script"] = script;
        // In that case pcall calls error instead, which fails as well, so the result is false for
        // every script here. The outer parentheses keep only the first result of pcall.
        Assert.Equal(false, Evaluate("(pcall(load(script) or error))"));
        // The environment must still work after it has passed on two errors.
        Assert.Equal(3L, Evaluate("c:Add(1, 2)"));
    }

    [Fact]
    public void ScriptError_HasAStackTrace()
    {
        const string script = "local function inner()\n c:Fail()\nend\nfunction outer() inner() end outer()";
        // The name given to the chunk appears in the trace, followed by the line within the
        // script. Fail is called in the second line, hence "Main:2".
        var error = Assert.Throws<LuaException>(() => env.Run(script, "Main"));
        // The exception thrown by Creature.Fail is kept inside the LuaException, so C# code can
        // still tell what happened.
        Assert.IsType<InvalidOperationException>(error.InnerException);
        Assert.Contains("Main:2: in upvalue 'inner'", error.LuaTrace);
    }

    [Theory]
    [InlineData("os.execute")]
    [InlineData("os.remove")]
    [InlineData("io")]
    [InlineData("require('io')")]
    [InlineData("require('os').execute")]
    [InlineData("require('debug').getregistry")]
    [InlineData("package.loadlib")]
    [InlineData("loadfile")]
    [InlineData("load(string.dump(function() end))")]
    [InlineData("load(string.dump(function() end), 'x', 'b')")]
    [InlineData("getmetatable(c) or nil")]
    [InlineData("CS.List(c.Hidden:GetType())")]
    [InlineData("c:Find(c.Hidden:GetType())")]
    [InlineData("c:Listen(print) or c.Heard.Method")]
    [InlineData("c:Listen(print) or c.Heard.Target")]
    [InlineData("c.Address")]
    public void ForbiddenExpression_FailsOrReturnsNil(string expression)
    {
        // Both results are stored as globals to be read from C#. Some expressions start with a
        // call of Listen, which returns nothing, so that or goes on to the part being tested.
        env.Run($"ok, found = pcall(function() return {expression} end)");
        // An error and a nil are equally good, but a false is not, which is why one expression
        // turns it into nil with "or nil".
        Assert.True(env.Globals["ok"] is false || env.Globals["found"] is null);
    }

    [Fact]
    public void ByteCode_IsRejected()
    {
        // The dump is fetched as bytes, because it is binary data that wouldn't survive as text.
        byte[] code = env.Load("return string.dump(function() end)"u8, "dump").Call<byte[]>()!;
        // Load itself has to throw, before there is a function that could be called.
        Assert.Contains("binary chunk", Assert.Throws<LuaException>(() => env.Load(code, "downloaded")).Message);
    }

    [Fact]
    public void PrintedText_IsLogged()
    {
        using var lines = new CapturedLog();
        env.Run("print('a', 1, nil)");
        // One call gives one entry, with tabs between the values and a nil at the end still shown.
        Assert.Equal(["a\t1\tnil"], lines);
    }

    [Fact]
    public void RequiredModule_ComesFromALoader()
    {
        // The loader can replace the name by that of the file it found, and returns null for
        // modules it doesn't have. The script counts its runs in a global and returns its
        // arguments as a table.
        env.AddLoader((ref string name) =>
        {
            name = name.Replace('.', '/');
            return name == "Model/Bag" ? "loads = (loads or 0) + 1 return { ... }"u8.ToArray() : null;
        });
        env.Run("require 'Model.Bag'");

        // A module receives its name and its file as arguments, and runs only once.
        Assert.Equal("Model.Bag Model/Bag 1", Evaluate("table.concat(require 'Model.Bag', ' ') .. ' ' .. loads"));
    }

    [Fact]
    public void LuaTable_IsReadAndWrittenByCSharp()
    {
        env.Run("Net = { OnAck = function(id, body) return id + #body end, Count = 3 }");
        var net = env.Globals.Get<LuaTable>("Net")!;
        // The same Lua table must come back as the same C# object, not as a second wrapper.
        Assert.Same(net, env.Globals["Net"]);
        // The bytes arrive in Lua as a string of length 2, so the result is 10 + 2.
        Assert.Equal(12, env.Globals.GetAt<Func<int, byte[], int>>("Net.OnAck")!(10, [1, 2]));
        // A path that breaks off in the middle gives null instead of an exception.
        Assert.Null(env.Globals.GetAt<Action>("Net.Missing.Deep"));
        Assert.True(net.TryGet("Count", out int count) && count == 3);
        Assert.False(net.TryGet("Missing", out count));
        // A value of another type counts as missing, here a function where a number is wanted.
        Assert.False(net.TryGet("OnAck", out count));

        var scope = env.NewTable();
        var meta = env.NewTable();
        // Names that scope lacks are looked up in the globals, so the script can read Net.
        // Assignments go to scope itself, so Mine doesn't appear among the globals.
        meta["__index"] = env.Globals;
        scope.SetMetatable(meta);
        env.Globals.SetAt("Net.Count", 4);
        env.Load("Mine = Net.Count"u8, "scoped", scope).Call();
        Assert.Equal(4L, scope["Mine"]);
        Assert.Null(env.Globals["Mine"]);
    }

    [Fact]
    public void EnvironmentDisposedByItsOwnScript_LetsTheScriptFinish()
    {
        var other = new LuaEnv(Types);
        Assert.Null(other.Globals["c"]);
        other.Globals["close"] = (Action)other.Dispose;
        // The delegate is made while the environment is open and kept beyond its end, to see what
        // a listener does that C# still calls later.
        var listener = ((LuaFunction)other.Run("return function(heard) return heard end")[0]!).As<Func<int, int>>();
        Assert.Equal(1, listener(1));
        // The script calls Dispose on its own environment in the middle of a run. The lines after
        // it must still work, and only the next Run is refused.
        Assert.Equal(5L, other.Run("close() return 2 + 3")[0]);
        Assert.Throws<ObjectDisposedException>(() => other.Run("return 1"));
        Assert.Equal(0, listener(1)); // Without its environment, a listener returns the default value.
        // Closing one environment must leave the other one usable.
        Assert.Equal(7L, Evaluate("c:Add(3, 4)"));
    }

    /// <summary>An exception that doesn't reach the script would end the program.</summary>
    [Theory]
    [InlineData("close() {0}")]
    [InlineData("last = setmetatable({{}}, {{ __gc = function() {0} end }})")] // Runs while the environment closes.
    public void ScriptOfADisposedEnvironment_StillReceivesExceptions(string script)
    {
        string caught = "";
        var other = new LuaEnv(Types);
        other.Globals["c"] = new Creature();
        other.Globals["close"] = (Action)other.Dispose;
        other.Globals["report"] = (Action<string>)(message => caught = message);
        // Format fills in the call at {0} and turns doubled braces into single ones. The first
        // script goes on after closing its environment. The second stores a table in a global, so
        // that its __gc function runs only when the environment closes. Both catch the exception
        // of Fail and report its text.
        other.Run(string.Format(script, "report(tostring(select(2, pcall(c.Fail, c))))"));
        // Closes the environment for the second script. For the first, it is already closed, so a
        // repeated Dispose must be harmless.
        other.Dispose();
        Assert.Contains("boom", caught);
    }

    [Fact]
    public void UnusedObjects_AreReleased()
    {
        var weak = Hold();
        env.Run("held = nil");
        // One round isn't enough, because each side can hold objects of the other. Lua must first
        // let go of the creature before .NET can collect it, and the Lua function can only go once
        // .NET has finalized what refers to it, so it falls to the next round.
        for (int i = 0; i < 3; i++)
        {
            env.Collect();
            GC.Collect();
            GC.WaitForPendingFinalizers();
        }
        Assert.All(weak, w => Assert.False(w.IsAlive));
        // The keys of this table are weak, so a function that is still counted here is held by
        // something else.
        Assert.Equal(0L, env.Run("local n = 0 for _ in pairs(watched) do n = n + 1 end return n")[0]);

        // In a separate method, so that no local variable keeps the objects alive.
        WeakReference[] Hold()
        {
            var creature = new Creature();
            env.Globals["held"] = creature;
            // The function is watched from the Lua side and its delegate from the C# side. Once f
            // is nil, only C# keeps the function alive.
            env.Run("watched = setmetatable({}, { __mode = 'k' }) f = function() end watched[f] = true");
            var function = env.Globals.Get<LuaFunction>("f")!;
            env.Run("f = nil");
            return [new WeakReference(creature), new WeakReference(function.As<Action>())];
        }
    }

    [Fact]
    public void ManyCaughtExceptions_DoNoHarm()
    {
        // Every round turns a C# exception into a Lua error. Anything left behind by a single
        // failure, such as a stack slot or a reference, would add up 200,000 times.
        env.Run("caught = 0 for i = 1, 200000 do if not pcall(c.Fail, c) then caught = caught + 1 end end");
        Assert.Equal(200_000L, env.Globals["caught"]);
        env.Collect();
        Assert.Equal(3L, Evaluate("c:Add(1, 2)"));
    }
}
