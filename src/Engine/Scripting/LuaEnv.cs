using System.Collections.Concurrent;
using System.Runtime.InteropServices;
using System.Text;
using static Engine.Scripting.Native;

namespace Engine.Scripting;

/// <summary>Gives the text of a module that a script requires, or null. The name may be changed to the chunk's own.</summary>
public delegate byte[]? LuaLoader(ref string name);

/// <summary>One independent Lua state and the bridge between it and C#. It belongs to the thread that made it.</summary>
public sealed unsafe partial class LuaEnv : IDisposable
{
    /// <summary>All environments by number, those of other threads too. Locked for writing.</summary>
    static readonly List<LuaEnv?> environments = [];

    readonly int thread = Environment.CurrentManagedThreadId;
    readonly nint state;
    readonly List<LuaLoader> loaders = [];
    readonly Dictionary<nint, WeakReference<LuaReference>> references = [];
    readonly ConcurrentQueue<(int Id, nint Identity)> dropped = new();
    readonly Action endSearch;
    bool disposed;
    bool closed;

    public LuaEnv(ExportedTypes types)
    {
        Types = types;
        endSearch = EndSearch;
        state = current = luaL_newstate();
        Register();
        BeginLimits();
        luaL_openlibs(state);

        PushFunction(state, static (env, lua) => env.Explain(lua));
        errorHandler = luaL_ref(state, Registry);
        handles = NewTable();
        Helpers = new BridgeHelpers(Load(Resource("bridge.lua"), "bridge").Call(
            Function(FindType), Function(Search), Function(ReleaseHandle),
            Function(CollectionWalk.Begin), Function(CollectionWalk.Step), Function(Print), handles,
            Function(Enter), Function(Leave), Interruption, Function(FindText), Function(MatchText), Function(NextMatch)));
        Globals = Run("return _G", "bridge")[0] as LuaTable ?? throw new InvalidOperationException("Lua has no globals");
        BeginWatch();
    }

    public LuaTable Globals { get; }

    internal ExportedTypes Types { get; }

    internal BridgeHelpers Helpers { get; }

    /// <summary>Whether scripts can still run here, on the calling thread.</summary>
    internal bool CanRun => !disposed && Environment.CurrentManagedThreadId == thread;

    /// <summary>What still listens for it does nothing.</summary>
    internal bool Ended => disposed;

    /// <summary>Runs a text and returns its results.</summary>
    public object?[] Run(string text, string chunkName = "chunk") => Load(Encoding.UTF8.GetBytes(text), chunkName).Call();

    /// <summary>Compiles a text, never byte code. Its globals are those of the given table, or the environment's own.</summary>
    public LuaFunction Load(ReadOnlySpan<byte> text, string chunkName, LuaTable? globals = null)
    {
        Demand();
        if (text.StartsWith(Encoding.UTF8.Preamble))
            text = text[Encoding.UTF8.Preamble.Length..];
        nint lua = current;
        fixed (byte* start = text, name = Encoding.UTF8.GetBytes($"@{chunkName}\0"), textOnly = "t\0"u8)
        {
            if (luaL_loadbufferx(lua, start, (nuint)text.Length, name, textOnly) != 0)
            {
                string message = MessageOf(lua, -1);
                Pop(lua, 1);
                throw new LuaException(message);
            }
            if (globals != null)
            {
                PushObject(lua, globals);
                lua_setupvalue(lua, -2, 1);
            }
            return (LuaFunction)Take(lua);
        }
    }

    public LuaTable NewTable()
    {
        Demand();
        lua_createtable(current, 0, 0);
        return (LuaTable)Take(current);
    }

    /// <summary>Asked in turn for the modules that scripts require.</summary>
    public void AddLoader(LuaLoader loader) => loaders.Add(loader);

    /// <summary>Makes a table of functions available to "require" under a name.</summary>
    public void AddModule(string name, LuaTable module) => Globals.GetAt<LuaTable>("package.loaded")![name] = module;

    /// <summary>Releases what C# no longer holds. To be called about once a second.</summary>
    public void Tick()
    {
        Demand();
        while (dropped.TryDequeue(out var item))
        {
            luaL_unref(current, Registry, item.Id);
            if (references.TryGetValue(item.Identity, out var reference) && !reference.TryGetTarget(out _))
                references.Remove(item.Identity);
        }
    }

    /// <summary>A full collection of all that neither scripts nor C# can reach.</summary>
    public void Collect()
    {
        Tick();
        Run("collectgarbage()", "collect");
    }

    /// <summary>Ends the environment; when one of its own scripts asked for it, as soon as that has returned.</summary>
    public void Dispose()
    {
        disposed = true;
        CloseWhenIdle();
    }

    internal void Drop(int id, nint identity)
    {
        if (!disposed)
            dropped.Enqueue((id, identity));
    }

    /// <summary>Keeps the environment's number beside the state, from where Lua copies it into every coroutine.</summary>
    void Register()
    {
        lock (environments)
        {
            int number = environments.IndexOf(null);
            if (number < 0)
            {
                number = environments.Count;
                environments.Add(null);
            }
            environments[number] = this;
            ((nint*)state)[-1] = number;
        }
    }

    static LuaEnv Of(nint lua) => environments[(int)((nint*)lua)[-1]]!;

    void CloseWhenIdle()
    {
        if (running > 0 || closed)
            return;
        closed = true;
        int number = (int)((nint*)state)[-1];
        EndLimits();
        lua_close(state); // this still releases objects
        NativeMemory.Free(ledger);
        lock (environments)
            environments[number] = null;
    }

    void Demand()
    {
        ObjectDisposedException.ThrowIf(disposed, this);
        if (Environment.CurrentManagedThreadId != thread)
            throw new InvalidOperationException("a Lua environment belongs to the thread that made it");
    }

    /// <summary>The step of "require" that asks the loaders: a name in; the module's chunk and its name out.</summary>
    static int Search(LuaEnv env, nint lua)
    {
        string name = env.Read<string>(lua, 1) ?? "";
        foreach (var loader in env.loaders)
        {
            string chunkName = name;
            if (loader(ref chunkName) is { } text)
            {
                env.PushObject(lua, env.Load(text, chunkName));
                env.PushObject(lua, chunkName);
                return 2;
            }
        }
        env.PushObject(lua, $"no loader has '{name}'");
        return 1;
    }

    static int Print(LuaEnv env, nint lua)
    {
        Log.Info(env.Read<string>(lua, 1)!);
        return 0;
    }

    static byte[] Resource(string name)
    {
        using var stream = typeof(LuaEnv).Assembly.GetManifestResourceStream(name) ?? throw new FileNotFoundException(name);
        byte[] content = new byte[stream.Length];
        stream.ReadExactly(content);
        return content;
    }
}
