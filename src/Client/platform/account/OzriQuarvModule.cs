using System.Globalization;
using Engine;

namespace Game;

/// <summary>Looks up in the platform's directory where the game's services are.</summary>
[ForScripts]
public sealed class OzriQuarvModule : OzriModule<OzriQuarvModule>, IQuarvModule
{
    /// <summary>So many frames the directory may take.</summary>
    const int Patience = 30000;

    readonly List<PlatformQuarvData> leafUrls = [];
    Action<List<PlatformQuarvData>?>? callback;
    int tree;
    int frames;
    bool asking;
    bool asked;

    /// <summary>Set before anybody asks.</summary>
    public IQdir Directory { get; set; } = null!;

    public override void Init()
    {
        Dispose();
        Directory.QueryTreeEvent += OnQueryTreeEvent;
    }

    public override void Dispose() => Directory.QueryTreeEvent -= OnQueryTreeEvent;

    /// <summary>The address of the directory service. Whoever builds or starts the game sets it.</summary>
    public string formalUrl { get; set; } = "";

    /// <param name="openID">The number of the tree that is wanted.</param>
    /// <param name="callback">Gets the addresses, or those of an earlier time when there is no answer.</param>
    public void RequestQuarvInfo(string openID, Action<List<PlatformQuarvData>?> callback)
    {
        Log.Info("KELB RequestQuarvInfo: " + openID);
        this.callback = callback;
        if (!int.TryParse(openID, NumberStyles.Integer, CultureInfo.InvariantCulture, out tree))
        {
            Log.Error($"\"{openID}\" is no number of a tree in the platform's directory");
            End();
            return;
        }
        Directory.Initialize(new QdirInitInfo { Url = formalUrl, OpenID = openID, EnableManualUpdate = true });
        (asking, asked, frames) = (true, false, 0);
    }

    public void Update()
    {
        if (!asking)
            return;
        Directory.Update();
        if (!asked && Directory.IsConnected())
        {
            asked = true;
            Directory.QueryTree(tree);
        }

        // The answer may have come meanwhile.
        if (asking && ++frames > Patience)
        {
            Log.Warning("KELB Qdir connect(30)");
            End();
        }
    }

    public void OnQueryTreeEvent(ZephyxResult result, TreeInfo? answer)
    {
        Log.Info($"KELB QueryTreeInfo result: {result}");
        if (result.IsSuccess && answer != null)
        {
            leafUrls.Clear();
            foreach (var node in answer.NodeList)
            {
                if (node.Leaf is { } leaf)
                    leafUrls.Add(new PlatformQuarvData { name = leaf.Name, url = leaf.Url, customData = leaf.CustomData.UserData });
            }
        }
        End();
    }

    void End()
    {
        asking = false;
        callback?.Invoke(leafUrls);
    }
}
