/*
 * Checks that LuaEnv stops scripts that exceed their time or memory, and that the environment
 * stays usable afterwards. Tests set MaxCallTime, run a script that would never end by itself and
 * expect a LuaException. Endless lists are refused by their element count instead. One test stops
 * calls on many threads at once to provoke memory errors, using mallopt on Linux to make them
 * visible.
 */
using System.Runtime.InteropServices;
using Engine.Scripting;

namespace Engine.Tests.Scripting;

/// <summary>Scripts that run forever or use too much memory.</summary>
[Collection(nameof(EngineThread))]
public sealed class RunawayTests : IDisposable
{
    readonly LuaEnv env = new(new ExportedTypes().Add(typeof(Creature)));

    /// <summary>
    /// Scripts reach C# through c, to cover loops that call into C# or run inside a callback from
    /// it.
    /// </summary>
    public RunawayTests() => env.Globals["c"] = new Creature();

    public void Dispose() => env.Dispose();

    /// <summary>
    /// The stop must get through pcall, error handlers, coroutines and C# callbacks. The pattern
    /// cases spend their time inside a single library call, where twenty "a*" can share 40 letters
    /// in a vast number of ways before the missing b makes them fail.
    /// </summary>
    [Theory]
    [InlineData("while true do end")]
    [InlineData("while true do pcall(function() while true do end end) end")]
    [InlineData("xpcall(function() while true do end end, function() while true do end end)")]
    [InlineData("coroutine.wrap(function() while true do c:Add(1, 2) end end)()")]
    [InlineData("while true do coroutine.resume(coroutine.create(function() while true do end end)) end")]
    [InlineData("while true do pcall(c.Run, c, function() while true do end end) end")]
    [InlineData("('a'):rep(40):match(('a*'):rep(20) .. 'b')")]
    [InlineData("('a'):rep(40):gsub(('a*'):rep(20) .. 'b', '')")]
    [InlineData("while true do pcall(string.find, ('a'):rep(40), ('a*'):rep(20) .. 'b') end")]
    public void EndlessCall_IsStoppedWithAStackTrace(string script)
    {
        env.MaxCallTime = TimeSpan.FromSeconds(0.5);
        using var lines = new CapturedLog(LogLevel.Error);
        var error = Assert.Throws<LuaException>(() => env.Run(script, "Endless"));
        // Depending on the script, the error may be logged instead of reaching the caller, so both
        // places are searched.
        Assert.Contains("0.5 s without a break", error.Message + string.Concat(lines));
        Assert.Contains("Endless:1", error.LuaTrace + string.Concat(lines));
        // A stopped call must not leave the environment stopped: 1000 * 1001 / 2 is 500500.
        Assert.Equal([500_500L], env.Run("local sum = 0 for i = 1, 1000 do sum = sum + i end return sum"));
    }

    /// <summary>The thread that stops a call accesses memory of Lua, which the call may free at the same time.</summary>
    [Fact]
    public async Task StoppedCall_DoesNotCorruptMemory()
    {
        // Overwrite freed memory, so that using it fails at once.
        const int perturb = -6;
        if (OperatingSystem.IsLinux())
            _ = mallopt(perturb, 0xA5);
        try
        {
            // LongRunning gives the 16 loops threads of their own instead of queueing them in the
            // pool. A failed assertion in one of them reaches the test through the await.
            await Task.WhenAll(Enumerable.Range(0, 16).Select(static _ =>
                Task.Factory.StartNew(StopEndlessCalls, TaskCreationOptions.LongRunning)));
        }
        finally
        {
            // The setting applies to the whole process, so it is reset even if the test fails.
            if (OperatingSystem.IsLinux())
                _ = mallopt(perturb, 0);
        }
    }

    /// <summary>
    /// The list claims 2^30 elements through __len but stores none. Cases with 1 &lt;&lt; 60 pass
    /// the range explicitly, so the limit must hold for arguments as well as for lengths.
    /// </summary>
    [Theory]
    [InlineData("table.move({}, 1, 1 << 60, 2)")]
    [InlineData("table.insert(endless, 1, 0)")]
    [InlineData("table.remove(endless, 1)")]
    [InlineData("table.sort(endless, rawequal)")]
    [InlineData("table.concat(endless)")]
    [InlineData("table.concat(setmetatable({}, { __index = table.concat }), '', 1, 1 << 60)")]
    public void EndlessList_IsRejected(string script)
    {
        env.Run("endless = setmetatable({}, { __len = function() return 1 << 30 end })");
        Assert.Contains("too many elements", Assert.Throws<LuaException>(() => env.Run(script)).Message);
    }

    /// <summary>
    /// Memory runs out through one huge string, many of 1 MiB, repeated doubling, or strings kept
    /// by a C# list outside Lua's own tables.
    /// </summary>
    [Theory]
    [InlineData("('x'):rep(1 << 30)")]
    [InlineData("local all = {} while true do all[#all + 1] = ('x'):rep(1 << 20) .. #all end")]
    [InlineData("local text = 'x' while true do text = text .. text end")]
    [InlineData("local list = CS.List(CS.String)() while true do list:Add(('x'):rep(1 << 20)) end")]
    public void CallThatUsesTooMuchMemory_IsStopped(string script)
    {
        // The time limit is set high so that the memory limit is reached first.
        env.MaxCallTime = TimeSpan.FromMinutes(2);
        Assert.Contains("not enough memory", Assert.Throws<LuaException>(() => env.Run(script)).Message);
        // After the garbage is collected, a string of 1 MiB must fit again.
        env.Collect();
        Assert.Equal([1L << 20], env.Run("return #('x'):rep(1 << 20)"));
    }

    /// <summary>
    /// Each thread has its own environment. The deep recursion makes Lua's stack grow and the
    /// collection lets it shrink, so memory is moved and freed while the 1 ms limit strikes. The
    /// addition after the recursive call prevents a tail call, which would need no stack.
    /// </summary>
    static void StopEndlessCalls()
    {
        using var env = new LuaEnv(new ExportedTypes()) { MaxCallTime = TimeSpan.FromMilliseconds(1) };
        var endless = env.Load("""
            local function deep(steps) return steps == 0 and 0 or 1 + deep(steps - 1) end
            while true do
              deep(20000)
              collectgarbage()
            end
            """u8, "Endless");
        for (int i = 0; i < 15; i++)
            Assert.Contains("without a break", Assert.Throws<LuaException>(() => endless.Call()).Message);
    }

    /// <summary>
    /// The library is looked up at the first call, so the declaration does no harm on other systems
    /// as long as callers check for Linux.
    /// </summary>
    [DllImport("libc")]
    static extern int mallopt(int parameter, int value);
}
