using System.Collections.Concurrent;
using System.Text;
using static Engine.Scripting.Native;

namespace Engine.Scripting;

/// <summary>Returns the source of a module that a script requires, or null. Can change the name, which error messages show.</summary>
public delegate byte[]? LuaLoader(ref string name);

/// <summary>An independent Lua state with access to C#. Use it only on the thread that created it.</summary>
public sealed unsafe partial class LuaEnv : IDisposable
{
    /// <summary>
    /// All environments, including those of other threads. The index is the environment's id. Lock the list before changing it.
    /// </summary>
    static readonly List<LuaEnv?> environments = [];

    readonly int thread = Environment.CurrentManagedThreadId;
    readonly nint state;
    readonly List<LuaLoader> loaders = [];
    readonly Dictionary<nint, WeakReference<LuaReference>> references = [];
    /// <summary>The Lua values that C# no longer holds. <see cref="Tick"/> releases them.</summary>
    readonly ConcurrentQueue<(int Id, nint Identity)> dropped = new();
    bool disposed;
    bool closed;

    public LuaEnv(ExportedTypes types)
    {
        Types = types;
        state = current = luaL_newstate();
        Register();
        luaL_openlibs(state);

        PushFunction(state, static (env, lua) => env.Explain(lua));
        errorHandler = luaL_ref(state, Registry);
        handles = NewTable();
        Helpers = new BridgeHelpers(Load(Resource("bridge.lua"), "bridge").Call(
            Function(FindType), Function(FindModule), Function(ReleaseHandle),
            Function(CollectionWalk.Begin), Function(CollectionWalk.Step), Function(Print), handles));
        Globals = Run("return _G", "bridge")[0] as LuaTable ?? throw new InvalidOperationException("Lua has no globals");
    }

    public LuaTable Globals { get; }

    internal ExportedTypes Types { get; }

    internal BridgeHelpers Helpers { get; }

    /// <summary>Whether scripts can run on the calling thread.</summary>
    internal bool CanRun => !disposed && Environment.CurrentManagedThreadId == thread;

    internal bool Disposed => disposed;

    /// <summary>Runs a script and returns its results.</summary>
    public object?[] Run(string text, string chunkName = "chunk") => Load(Encoding.UTF8.GetBytes(text), chunkName).Call();

    /// <summary>Compiles a script. Byte code is rejected, because it could corrupt memory.</summary>
    /// <param name="globals">Used instead of the environment's own globals.</param>
    public LuaFunction Load(ReadOnlySpan<byte> text, string chunkName, LuaTable? globals = null)
    {
        CheckAccess();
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
            return (LuaFunction)PopReference(lua);
        }
    }

    public LuaTable NewTable()
    {
        CheckAccess();
        lua_createtable(current, 0, 0);
        return (LuaTable)PopReference(current);
    }

    /// <summary>Loaders are tried in the order in which they were added.</summary>
    public void AddLoader(LuaLoader loader) => loaders.Add(loader);

    /// <summary>Makes a table of functions available to "require" under a name.</summary>
    public void AddModule(string name, LuaTable module) => Globals.GetAt<LuaTable>("package.loaded")![name] = module;

    /// <summary>Releases Lua values that C# no longer holds. Call this about once a second.</summary>
    public void Tick()
    {
        CheckAccess();
        while (dropped.TryDequeue(out var item))
        {
            luaL_unref(current, Registry, item.Id);
            if (references.TryGetValue(item.Identity, out var reference) && !reference.TryGetTarget(out _))
                references.Remove(item.Identity);
        }
    }

    /// <summary>Runs a full garbage collection.</summary>
    public void Collect()
    {
        Tick();
        Run("collectgarbage()", "collect");
    }

    /// <summary>If one of its own scripts calls this, the environment closes once that script has returned.</summary>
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

    /// <summary>Stores the environment's id in the extra space of the state, which Lua copies into every coroutine.</summary>
    void Register()
    {
        lock (environments)
        {
            int id = environments.IndexOf(null);
            if (id < 0)
            {
                id = environments.Count;
                environments.Add(null);
            }
            environments[id] = this;
            ((nint*)state)[-1] = id;
        }
    }

    static LuaEnv Of(nint lua) => environments[(int)((nint*)lua)[-1]]!;

    void CloseWhenIdle()
    {
        if (nestedCallbacks > 0 || closed)
            return;
        closed = true;
        int id = (int)((nint*)state)[-1];
        lua_close(state); // This still calls ReleaseHandle.
        lock (environments)
            environments[id] = null;
    }

    /// <summary>
    /// Throws if this is the wrong thread, or if the environment was disposed. Scripts that are still running can go on, even finalizers that
    /// run while Lua closes.
    /// </summary>
    void CheckAccess()
    {
        ObjectDisposedException.ThrowIf(disposed && nestedCallbacks == 0, this);
        if (Environment.CurrentManagedThreadId != thread)
            throw new InvalidOperationException("a Lua environment can only be used on the thread that created it");
    }

    /// <summary>Finds a module for "require". Returns its chunk and name.</summary>
    static int FindModule(LuaEnv env, nint lua)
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
