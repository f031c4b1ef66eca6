using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using static Engine.Scripting.Native;

namespace Engine.Scripting;

/// <summary>Stops scripts that run for too long or use too much memory.</summary>
/// <remarks>
/// A timer on another thread checks the running call, so that calls have no overhead. Functions of Lua's own library can't be
/// interrupted: bridge.lua replaces those that could run forever.
/// </remarks>
public sealed unsafe partial class LuaEnv
{
    /// <summary>
    /// In bytes. The limit for all values of the scripts, and also for the growth of the .NET heap during a single call.
    /// </summary>
    const long MaxMemory = 256 << 20;

    /// <summary>In milliseconds.</summary>
    const int CheckInterval = 50;

    /// <summary>
    /// The message of the error that stops a call. The hook that raises the error is luaL_error itself. Instead of a text, Lua
    /// passes it a lua_Debug structure, which starts with the type of the event: 3 (LUA_HOOKCOUNT).
    /// </summary>
    const string Interruption = "\u0003";

    static readonly nint raiseError = NativeLibrary.GetExport(
        NativeLibrary.Load(Library, typeof(Native).Assembly, null), "luaL_error");

    readonly Ledger* ledger = (Ledger*)NativeMemory.AllocZeroed((nuint)sizeof(Ledger));
    readonly Lock watching = new();
    Timer? watch;

    /// <summary>The number of calls from C# to Lua so far, without nested ones. The watch notices new calls by it.</summary>
    int calls;

    int watchedCall;
    int checks;
    volatile bool interrupted;
    string interruptionText = "";

    /// <summary>The size of the .NET heap when the watched call started.</summary>
    long heapBefore;

    /// <summary>Shared with Lua's allocator and the watch, so it is in unmanaged memory.</summary>
    struct Ledger
    {
        /// <summary>The running coroutine, or 0 while C# code runs, which has no limits.</summary>
        public nint Running;

        /// <summary>Held while Lua frees memory, and while the watch accesses the running coroutine.</summary>
        public SpinLock Freeing;

        public long Used;
        public delegate* unmanaged[Cdecl]<void*, void*, nuint, nuint, void*> Allocate;
        public void* Data;
    }

    /// <summary>
    /// How long a call may take. Time in C# functions, such as for loading, doesn't count.
    /// </summary>
    public TimeSpan MaxCallTime { get; set; } = TimeSpan.FromSeconds(3);

    void BeginLimits()
    {
        ledger->Allocate = (delegate* unmanaged[Cdecl]<void*, void*, nuint, nuint, void*>)
            lua_getallocf(state, &ledger->Data);
        ledger->Freeing = new SpinLock(enableThreadOwnerTracking: false);
        lua_setallocf(state, (delegate* unmanaged[Cdecl]<void*, void*, nuint, nuint, void*>)&Allocate, ledger);
    }

    /// <summary>Call this after bridge.lua has replaced the functions that can't be interrupted.</summary>
    void BeginWatch()
    {
        lock (watching)
            watch = new Timer(static env => ((LuaEnv)env!).Watch(), this, CheckInterval, Timeout.Infinite);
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
    static void* Allocate(void* data, void* block, nuint oldSize, nuint newSize)
    {
        var ledger = (Ledger*)data;
        long growth = (long)newSize - (block == null ? 0 : (long)oldSize);
        if (growth > 0 && ledger->Running != 0 && ledger->Used + growth > MaxMemory)
            return null; // Lua collects garbage and tries again before it raises an error.
        bool held = false;
        if (newSize == 0)
            ledger->Freeing.Enter(ref held);
        void* allocated = ledger->Allocate(ledger->Data, block, oldSize, newSize);
        if (held)
            ledger->Freeing.Exit();
        if (allocated != null || newSize == 0)
            ledger->Used += growth;
        return allocated;
    }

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
    void Watch()
    {
        lock (watching)
        {
            if (closed)
                return;
            if (Volatile.Read(ref ledger->Running) != 0)
                CheckCall();

            // A periodic timer could run several delayed checks at once when the thread pool is busy. Each would count as a
            // full interval.
            watch!.Change(CheckInterval, Timeout.Infinite);
        }
    }

    void CheckCall()
    {
        long heap = GC.GetGCMemoryInfo().HeapSizeBytes;
        if (Volatile.Read(ref calls) != watchedCall)
            (watchedCall, checks, heapBefore) = (calls, 0, heap);
        if (++checks * CheckInterval >= MaxCallTime.TotalMilliseconds)
            InterruptRunningCoroutine($"the script ran for {MaxCallTime.TotalSeconds} s without a break, so it was ended");
        else if (heap - heapBefore > MaxMemory)
            InterruptRunningCoroutine("not enough memory: the script filled C#'s collections");
    }

    /// <summary>
    /// Lua keeps running on its own thread meanwhile. The lock prevents it from freeing the coroutine that is accessed here.
    /// </summary>
    void InterruptRunningCoroutine(string reason)
    {
        interruptionText = reason;
        interrupted = true;
        bool held = false;
        ledger->Freeing.Enter(ref held);
        if (Volatile.Read(ref ledger->Running) is not 0 and var lua)
            Interrupt(lua);
        ledger->Freeing.Exit();
    }

    /// <summary>
    /// Makes every further instruction of the coroutine fail, so that scripts can't catch the error and continue. Lua allows this
    /// while it runs, as long as it frees no memory.
    /// </summary>
    static void Interrupt(nint lua) => lua_sethook(lua, (void*)raiseError, HookCount, 1);

    /// <summary>Called before a script resumes a coroutine. <see cref="Dispatch"/> then records it as the running one.</summary>
    static int EnterCoroutine(LuaEnv env, nint lua)
    {
        if (lua_type(lua, 1) == LuaType.Thread)
            env.current = lua_topointer(lua, 1);
        return 0;
    }

    /// <summary>Called after a coroutine has run, with the coroutine and its results. Returns the results.</summary>
    static int LeaveCoroutine(LuaEnv env, nint lua)
    {
        if (env.interrupted)
        {
            if (lua_toboolean(lua, 2) == 0 && env.MessageOf(lua, 3).EndsWith(Interruption, StringComparison.Ordinal))
            {
                luaL_traceback(lua, lua_topointer(lua, 1), null, 0);
                Log.Error($"{env.interruptionText}\n{env.Read<string>(lua, -1)}");
                Pop(lua, 1);
            }
            Interrupt(lua); // Otherwise, the script could start the next endless coroutine.
        }
        return lua_gettop(lua) - 1;
    }
}
