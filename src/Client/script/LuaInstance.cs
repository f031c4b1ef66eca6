using Engine;
using Engine.Assets;
using Engine.Scenes;
using Engine.Scripting;

namespace Game;

/// <summary>Runs the game's scripts.</summary>
/// <remarks>
/// The script "Main" runs when the component is added. Then its global functions are called: <c>DoLaunch()</c> at once,
/// <c>Start()</c> before the first frame, <c>Update(time)</c> each frame with the seconds since the start, and <c>OnDestroy()</c> at
/// the end.
/// </remarks>
[ForScripts]
public sealed class LuaInstance : Component
{
    /// <summary>The interval for releasing unused objects of scripts, in milliseconds of game time.</summary>
    public const float GCInterval = 1000;

    static readonly string scriptFolder = "Common/1000/Lua/" + nint.Size switch
    {
        4 => "32Bit",
        8 => "64Bit",
        _ => "",
    };

    readonly Dictionary<string, LuaFunction> luaFunctions = [];
    readonly HashSet<string> loadedChunks = [];
    LuaTable? scriptEnv;
    Action<float>? luaUpdate;
    float sinceTick;

    /// <summary>The environment of the game's scripts. It still exists after the component is destroyed.</summary>
    public static LuaEnv luaEnv { get; } = ScriptTypes.NewEnvironment();

    /// <summary>The error that stopped "Main", if any.</summary>
    public LuaException? Failure { get; private set; }

    /// <summary>The globals, including this object as "self".</summary>
    public LuaTable? getScriptEnv() => scriptEnv;

    public void DoLaunch()
    {
        // The scripts were written for Android, and test these two globals.
        SetGlobal("ANDROID", 1);
        SetGlobal("HOTFIX_ENABLE", 1);
        DoFile("Main.lua", env: null);
        CallGlobalFunc("DoLaunch", useCache: true);
        luaUpdate = scriptEnv?.Get<LuaFunction>("Update")?.As<Action<float>>();
        LuaNetWorkManager.Instance.Init(scriptEnv);
    }

    /// <summary>Runs a script file.</summary>
    /// <param name="env">Its globals. If null, it uses the shared ones.</param>
    /// <returns>Its results, or null if there is no such file.</returns>
    public object?[]? DoFile(string fileName, LuaTable? env)
    {
        string chunk = GetChunkName(fileName);
        return GetBytesFromFile(chunk) is { Length: > 0 } text ? luaEnv.Load(text, chunk, env).Call() : null;
    }

    /// <param name="useCache">Call the function that had this name at the first call, even if it was replaced since.</param>
    /// <returns>Its results, or null if there is no such function.</returns>
    public object?[]? CallGlobalFunc(string funcName, bool useCache, params object?[] args)
    {
        var function = useCache ? luaFunctions.GetValueOrDefault(funcName) : null;
        function ??= scriptEnv?.Get<LuaFunction>(funcName);
        if (function == null)
            return null;
        luaFunctions.TryAdd(funcName, function);
        return function.Call(args);
    }

    /// <summary>Converts "UI.Login.lua" to "UI/Login".</summary>
    public string GetChunkName(string fileName) => fileName.Replace(".lua", "").Replace('.', '/');

    public byte[]? GetBytesFromFile(string chunkName)
    {
        var file = RM.GetInstance().LoadResource<DataAsset>($"{scriptFolder}/{chunkName}.bytes");
        if (file != null)
            loadedChunks.Add(chunkName);
        return file?.Bytes;
    }

    /// <summary>Loads a script that another one requires. It runs only once, even if it is required by different names.</summary>
    public byte[]? loadCB(ref string filePath)
    {
        filePath = GetChunkName(filePath);
        return loadedChunks.Contains(filePath) ? [] : GetBytesFromFile(filePath);
    }

    /// <param name="key">Can be a path such as "Settings.Volume".</param>
    public void SetGlobal(string key, object? value)
    {
        if (scriptEnv == null)
            Log.Error("LuaManager.SetGlobal while scriptEnv is null");
        else
            luaEnv.Globals.SetAt(key, value);
    }

    /// <summary>Lets scripts test whether they can replace methods.</summary>
    public void HotFixAddTest(int a, int b) => Log.Info($"HotFixAddTest {a + b}");

    /// <inheritdoc cref="HotFixAddTest"/>
    public void HotFixStringTest(string text) => Log.Info($"HotFixStringTest {text}");

    protected override void OnWake()
    {
        var metatable = luaEnv.NewTable();
        metatable["__index"] = luaEnv.Globals;
        scriptEnv = luaEnv.NewTable();
        scriptEnv.SetMetatable(metatable);
        scriptEnv["self"] = this;
        luaEnv.AddLoader(loadCB);
        JsonModule.AddTo(luaEnv);
        ProtobufModule.AddTo(luaEnv, ScriptMessages.Schemas);
        try
        {
            DoLaunch();
        }
        catch (LuaException e)
        {
            Failure = e;
            throw;
        }
    }

    protected override void OnStart() => CallEntryPoint("Start");

    protected override void OnFrame()
    {
        luaUpdate?.Invoke((float)Clock.GameTime);
        sinceTick += Clock.FrameTime * 1000;
        if (sinceTick <= GCInterval)
            return;
        sinceTick = 0;
        luaEnv.Tick();
    }

    protected override void OnDestroy()
    {
        loadedChunks.Clear();
        luaFunctions.Clear();
        LuaNetWorkManager.Instance.OnDestroy();
        try
        {
            CallEntryPoint("OnDestroy");
        }
        finally
        {
            scriptEnv = null;
            luaUpdate = null;
        }
    }

    void CallEntryPoint(string name) => scriptEnv?.Get<LuaFunction>(name)?.Call();
}
