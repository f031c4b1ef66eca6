using System.Collections;
using System.Text;
using Engine;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Scripting;
using Engine.Text;

namespace Game;

/// <summary>
/// The players' community: a panel over the game with its own files, scripts and Lua environment. The environment and everything
/// that its scripts create only exist while the panel is open.
/// </summary>
public sealed class SDKManager : EngineSingleton<SDKManager>
{
    /// <summary>Seconds between two releases of unused Lua objects.</summary>
    const float GCInterval = 1;

    static readonly string[] requiredUserData = ["openid", "name", "gameToken", "portrait", "channelID"];

    readonly List<Texture> textures = [];
    Dictionary<string, string> configs = [];
    Dictionary<string, string>? userData;
    string? font;
    Action? showCallback;
    Action? closeCallback;
    LuaEnv? luaenv;
    double lastGCTime;
    bool ready;

    /// <summary>Starts to prepare the panel's files.</summary>
    /// <param name="configs">
    /// Settings that the scripts can read. "resPath" is the address of newer files. The dictionary isn't copied, and methods such as
    /// <see cref="SetLang"/> change it.
    /// </param>
    /// <param name="callback">Called when the panel can be opened.</param>
    public void Init(Dictionary<string, string> configs, Action<Dictionary<string, string>>? callback)
    {
        this.configs = configs;
        StartRoutine(Prepare(callback));
    }

    public bool IsReady() => ready;

    public bool IsOpen => luaenv != null;

    public void SetUserData(Dictionary<string, string> userData) => this.userData = userData;

    public Dictionary<string, string>? GetUserData() => userData;

    public Dictionary<string, string> GetConfigs() => configs;

    public void SetLang(string lang) => configs["lang"] = lang;

    public void SetEnv(string env) => configs["env"] = env;

    public void SetASTC(string astc) => configs["astc"] = astc;

    /// <param name="font">The name of the panel's font, or null for the game's default font.</param>
    public void SetFont(string? font) => this.font = font;

    public string GetFont() => font ?? Fonts.Default;

    public void SetShowCallback(Action callback) => showCallback = callback;

    public void SetCloseCallback(Action callback) => closeCallback = callback;

    /// <summary>Opens the panel. Only call this when <see cref="IsReady"/> returns true.</summary>
    public bool Show()
    {
        if (userData == null || !requiredUserData.All(userData.ContainsKey))
        {
            Log.Error("[ZorvathSDK] UserData ERROR");
            return false;
        }
        if (luaenv != null)
            return false;
        try
        {
            StartLua().Globals.Get<LuaFunction>("ZorvathSDKShow")!.Call();
        }
        catch (Exception e)
        {
            Log.Error("[ZorvathSDK] The panel's scripts failed", e);
            DoDispose();
            return false;
        }
        showCallback?.Invoke();
        return true;
    }

    public void Close()
    {
        try
        {
            luaenv?.Globals.Get<LuaFunction>("ZorvathSDKClose")!.Call();
        }
        catch (Exception e)
        {
            Log.Error("[ZorvathSDK] The panel's scripts failed", e);
        }
        DoDispose();
        closeCallback?.Invoke();
    }

    /// <summary>The memory that the scripts use, in kilobytes.</summary>
    public int GetLuaMemory() => luaenv == null ? 0 : (int)Convert.ToDouble(luaenv.Run("return collectgarbage('count')")[0]);

    /// <summary>Runs a script in the panel's environment.</summary>
    /// <exception cref="InvalidOperationException">The panel is closed.</exception>
    internal object?[] LuaDoString(string script) =>
        (luaenv ?? throw new InvalidOperationException("the panel is closed")).Run(script);

    /// <param name="content">The text, the link or the path of the image.</param>
    /// <param name="shareType">"text", "link" or "image".</param>
    /// <param name="shareChannel">"facebook" or "line".</param>
    public bool Share(string content, string shareType, string shareChannel)
    {
        // Line has no message type for links.
        if (shareChannel == "line" && shareType == "link")
            shareType = "text";
        OZRIFriendReqInfo? request = shareType switch
        {
            "text" => new() { Type = (int)OZRIFriendReqType.Friend_REQ_TEXT, Description = content },
            "link" => new() { Type = (int)OZRIFriendReqType.Friend_REQ_LINK, Link = content },
            "image" => new() { Type = (int)OZRIFriendReqType.Friend_REQ_IMAGE, ImagePath = content },
            _ => null,
        };
        if (request == null)
        {
            Log.Error($"[ZorvathSDK] Invalid shareType: {shareType}");
            return false;
        }
        switch (shareChannel)
        {
            case "facebook":
                OZRIAPI.Adapter.Share(request.ToString(), "Facebook");
                return true;
            case "line":
                OZRIAPI.Adapter.SendMessage(request.ToString(), "Line");
                return true;
            default:
                Log.Error($"[ZorvathSDK] Invalid shareChannel: {shareChannel}");
                return false;
        }
    }

    /// <summary>Plays a video in full screen.</summary>
    /// <param name="url">A web address or a packaged file.</param>
    public bool PlayVideo(string url)
    {
        if (!OZRIVideoAPI.InitSDK())
            return false;
        OZRIVideoAPI.PlayFullScreen(url);
        return true;
    }

    /// <summary>Disposes a texture when the panel closes, or immediately if it is already closed.</summary>
    internal void DisposeOnClose(Texture texture)
    {
        if (luaenv == null)
            texture.Dispose();
        else
            textures.Add(texture);
    }

    protected override void OnWake()
    {
        base.OnWake();
        Object.Name = nameof(SDKManager);
    }

    protected override void OnFrame()
    {
        if (luaenv == null || Clock.GameTime - lastGCTime <= GCInterval)
            return;
        luaenv.Tick();
        lastGCTime = Clock.GameTime;
    }

    protected override void OnDestroy() => DoDispose();

    IEnumerator Prepare(Action<Dictionary<string, string>>? callback)
    {
        yield return null;
        string? updateUrl = configs.GetValueOrDefault("resPath");
        var preparing = Task.Run(async () =>
        {
            PanelCache.Refresh();
            if (!string.IsNullOrEmpty(updateUrl))
                await HotPatch.Patch(updateUrl);
        });
        Clock.Source.OnTaskStarted(preparing);
        yield return new WaitUntil(() => preparing.IsCompleted);
        if (preparing.Exception is { } failure)
        {
            Log.Error($"[ZorvathSDK] The panel isn't available, because its files can't be copied: {failure.InnerException!.Message}");
            yield break;
        }
        ready = true;
        Log.Info("[ZorvathSDK] InitCallback");
        callback?.Invoke([]);
    }

    LuaEnv StartLua()
    {
        Log.Info("[Zorvath SDK] Start LuaEnv");
        luaenv = new LuaEnv(PanelTypes.All);
        JsonModule.AddTo(luaenv);
        luaenv.AddLoader(static (ref name) =>
        {
            string? file = PanelCache.PathOf($"lua/{name.Replace('.', '/')}.lua");
            return File.Exists(file) ? Encoding.UTF8.GetBytes(LuaCrypt.Decrypt(File.ReadAllText(file))) : null;
        });
        luaenv.Run("require 'Main'");
        luaenv.Globals.Get<LuaFunction>("ZorvathSDKMain")!.Call(PanelCache.Folder);
        return luaenv;
    }

    /// <summary>Stops the scripts and destroys the objects that they have created.</summary>
    void DoDispose()
    {
        if (luaenv == null)
            return;
        Log.Info("[ZorvathSDK] DoDispose");
        LuaComponent.DestroyAll();
        foreach (var child in Transform.Children)
            child.Object.Destroy();
        luaenv.Dispose();
        luaenv = null;
        EmojiPool.Instance.Clear();
        textures.ForEach(static texture => texture.Dispose());
        textures.Clear();
    }
}
