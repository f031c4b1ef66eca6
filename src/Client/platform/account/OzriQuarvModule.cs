using System.Globalization;
using Engine;

namespace Game;

/// <summary>Looks up the addresses of the game's servers in the platform's directory.</summary>
[ForScripts]
public sealed class OzriQuarvModule : OzriModule<OzriQuarvModule>, IQuarvModule
{
    /// <summary>After this many frames without a response, a request has failed.</summary>
    const int MaxFrames = 30000;

    readonly List<PlatformQuarvData> leafUrls = [];
    Action<List<PlatformQuarvData>?>? callback;
    int tree;
    int frames;
    bool isRunning;
    bool isRequested;

    /// <summary>Set this before the first request.</summary>
    public IQdir Directory { get; set; } = null!;

    public override void Dispose() => Directory.QueryTreeEvent -= OnQueryTreeEvent;

    /// <summary>The address of the directory service. It is set when the game is built or started.</summary>
    public string formalUrl { get; set; } = "";

    /// <param name="openID">The id of the requested tree.</param>
    /// <param name="callback">Gets the addresses, or the previous ones if the request fails.</param>
    public void RequestQuarvInfo(string openID, Action<List<PlatformQuarvData>?> callback)
    {
        Log.Info("KELB RequestQuarvInfo: " + openID);
        this.callback = callback;
        if (!int.TryParse(openID, NumberStyles.Integer, CultureInfo.InvariantCulture, out tree))
        {
            Log.Error($"\"{openID}\" isn't the id of a tree in the platform's directory");
            Finish();
            return;
        }

        // Scripts may have called Dispose since the last request.
        Dispose();
        Directory.QueryTreeEvent += OnQueryTreeEvent;
        Directory.Initialize(new QdirInitInfo { Url = formalUrl, OpenID = openID, EnableManualUpdate = true });
        (isRunning, isRequested, frames) = (true, false, 0);
    }

    public void Update()
    {
        if (!isRunning)
            return;
        Directory.Update();
        if (!isRequested && Directory.IsConnected())
        {
            isRequested = true;
            Directory.QueryTree(tree);
        }

        // The response may have arrived during Directory.Update.
        if (isRunning && ++frames > MaxFrames)
        {
            Log.Warning("KELB Qdir connect(30)");
            Finish();
        }
    }

    public void OnQueryTreeEvent(ZephyxResult result, TreeInfo? response)
    {
        Log.Info($"KELB QueryTreeInfo result: {result}");
        if (result.IsSuccess && response != null)
        {
            leafUrls.Clear();
            foreach (var node in response.NodeList)
            {
                if (node.Leaf is { } leaf)
                    leafUrls.Add(new PlatformQuarvData { name = leaf.Name, url = leaf.Url, customData = leaf.CustomData.UserData });
            }
        }
        Finish();
    }

    void Finish()
    {
        isRunning = false;
        callback?.Invoke(leafUrls);
    }
}
