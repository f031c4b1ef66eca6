using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using static Engine.Scripting.Native;

namespace Engine.Scripting;

/// <summary>Ends what a script does when it keeps the program waiting or takes too much memory.</summary>
/// <remarks>
/// A timer looks on from another thread, so that calls cost nothing extra. Calls of Lua's own library can't be ended: bridge.lua
/// replaces those that could go on for ever.
/// </remarks>
public sealed unsafe partial class LuaEnv
{
    /// <summary>What all values of the scripts may take together.</summary>
    const long MostMemory = 256 << 20;

    const int LookEveryMilliseconds = 50;

    /// <summary>The message of the error that ends a call: Lua raises it itself, with the kind of the hook as its text.</summary>
    const string Interruption = "\u0003";

    static readonly nint raise = NativeLibrary.GetExport(
        NativeLibrary.Load(Library, typeof(Native).Assembly, null), "luaL_error");

    readonly Ledger* ledger = (Ledger*)NativeMemory.AllocZeroed((nuint)sizeof(Ledger));
    readonly Lock watching = new();
    Timer? watch;

    /// <summary>Counts the calls that C# makes of its own accord, so that the watch knows one from the next.</summary>
    int calls;

    int watchedCall;
    int looks;
    volatile bool interrupted;

    /// <summary>What Lua's allocator and the watch need to know, at an address that stays.</summary>
    struct Ledger
    {
        /// <summary>The coroutine whose code runs, or 0 while C# does: that may always have memory and time.</summary>
        public nint Running;

        /// <summary>Held while Lua frees memory, and while the watch reaches into the coroutine that runs.</summary>
        public SpinLock Freeing;

        public long Used;
        public delegate* unmanaged[Cdecl]<void*, void*, nuint, nuint, void*> Allocate;
        public void* Data;
    }

    /// <summary>
    /// How long scripts may keep C# waiting for the end of a call. Only time in Lua itself counts, not what they ask C# to do,
    /// such as loading.
    /// </summary>
    public TimeSpan LongestCall { get; set; } = TimeSpan.FromSeconds(3);

    string InterruptionText => $"the script ran for {LongestCall.TotalSeconds} s without a break, so it was ended";

    void BeginLimits()
    {
        ledger->Allocate = (delegate* unmanaged[Cdecl]<void*, void*, nuint, nuint, void*>)
            lua_getallocf(state, &ledger->Data);
        ledger->Freeing = new SpinLock(enableThreadOwnerTracking: false);
        lua_setallocf(state, (delegate* unmanaged[Cdecl]<void*, void*, nuint, nuint, void*>)&Allocate, ledger);
    }

    /// <summary>Called once the bridge stands: the error that ends a call needs it.</summary>
    void BeginWatch()
    {
        lock (watching)
            watch = new Timer(static env => ((LuaEnv)env!).Look(), this, LookEveryMilliseconds, Timeout.Infinite);
    }

    void EndLimits()
    {
        lock (watching)
        {
            watch!.Dispose();
            lua_setallocf(state, ledger->Allocate, ledger->Data);
        }
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void* Allocate(void* data, void* block, nuint before, nuint after)
    {
        var ledger = (Ledger*)data;
        long growth = (long)after - (block == null ? 0 : (long)before);
        if (growth > 0 && ledger->Running != 0 && ledger->Used + growth > MostMemory)
            return null; // Lua collects what it can and asks once more, before it raises an error.
        bool held = false;
        if (after == 0)
            ledger->Freeing.Enter(ref held);
        void* given = ledger->Allocate(ledger->Data, block, before, after);
        if (held)
            ledger->Freeing.Exit();
        if (given != null || after == 0)
            ledger->Used += growth;
        return given;
    }

    /// <summary>A call from C# begins that no script asked for.</summary>
    void BeginWatchedCall()
    {
        calls++;
        if (!interrupted)
            return;
        lock (watching)
        {
            lua_sethook(state, null, 0, 0);
            interrupted = false;
        }
    }

    /// <summary>Runs on a thread of the pool.</summary>
    void Look()
    {
        lock (watching)
        {
            if (closed)
                return;
            if (Volatile.Read(ref calls) != watchedCall)
                (watchedCall, looks) = (calls, 0);
            if (Volatile.Read(ref ledger->Running) != 0 && ++looks * LookEveryMilliseconds >= LongestCall.TotalMilliseconds)
                InterruptWhatRuns();

            // With a period, looks would pile up on a busy pool and then come all at once, and a moment would count as seconds.
            watch!.Change(LookEveryMilliseconds, Timeout.Infinite);
        }
    }

    /// <summary>Lua goes on meanwhile: it may return from the very calls that are marked here, and free what it knew of them.</summary>
    void InterruptWhatRuns()
    {
        interrupted = true;
        bool held = false;
        ledger->Freeing.Enter(ref held);
        if (Volatile.Read(ref ledger->Running) is not 0 and var lua)
            Interrupt(lua);
        ledger->Freeing.Exit();
    }

    /// <summary>
    /// From now on each instruction of the coroutine fails, so catching the error leads nowhere. Lua allows this while it runs,
    /// as long as it frees nothing.
    /// </summary>
    static void Interrupt(nint lua) => lua_sethook(lua, (void*)raise, HookCount, 1);

    /// <summary>A script is about to run a coroutine.</summary>
    static int Enter(LuaEnv env, nint lua)
    {
        if (lua_type(lua, 1) == LuaType.Thread)
            env.current = lua_topointer(lua, 1);
        return 0;
    }

    /// <summary>Takes a coroutine and what running it gave, and gives the latter back.</summary>
    static int Leave(LuaEnv env, nint lua)
    {
        if (env.interrupted)
        {
            if (lua_toboolean(lua, 2) == 0 && env.MessageOf(lua, 3).EndsWith(Interruption))
            {
                luaL_traceback(lua, lua_topointer(lua, 1), null, 0);
                Log.Error($"{env.InterruptionText}\n{env.Read<string>(lua, -1)}");
                Pop(lua, 1);
            }
            Interrupt(lua); // or it would begin the next endless coroutine
        }
        return lua_gettop(lua) - 1;
    }
}
