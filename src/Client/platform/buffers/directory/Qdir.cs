using Engine;

namespace Game;

/// <summary>The platform's directory of servers.</summary>
public interface IQdir
{
    /// <summary>Without a tree when the answer is no success.</summary>
    event Action<ZephyxResult, TreeInfo?>? QueryTreeEvent;

    bool Initialize(QdirInitInfo info);

    void Update();

    bool IsConnected();

    void QueryTree(int treeId);
}

/// <summary>The part of the platform's core library that knows the directory. Its records are bytes.</summary>
public interface IQdirLibrary
{
    /// <summary>Called by <see cref="Update"/> with an <see cref="ZephyxErrorCode"/> and a tree.</summary>
    Action<int, byte[]>? TreeAnswered { get; set; }

    bool Initialize(byte[] info);

    void Update();

    bool IsConnected();

    int QueryTree(int treeId);
}

[NotReplaceable]
public sealed class Qdir : IQdir
{
    readonly IQdirLibrary library;

    public Qdir(IQdirLibrary library)
    {
        this.library = library;
        library.TreeAnswered = OnQueryTreeProc;
    }

    public event Action<ZephyxResult, TreeInfo?>? QueryTreeEvent;

    public bool Initialize(QdirInitInfo info) => library.Initialize(info.Encode());

    public void Update() => library.Update();

    public bool IsConnected() => library.IsConnected();

    public void QueryTree(int treeId) => library.QueryTree(treeId);

    void OnQueryTreeProc(int errorCode, byte[] bytes)
    {
        var result = new ZephyxResult { ErrorCode = (ZephyxErrorCode)errorCode };
        TreeInfo? tree = null;
        if (result.IsSuccess && !(tree = new TreeInfo()).DecodeWhole(bytes))
        {
            Log.Error("The platform's directory sends a damaged tree, which isn't taken");
            (result, tree) = (new ZephyxResult { ErrorCode = ZephyxErrorCode.LengthError }, null);
        }
        try
        {
            QueryTreeEvent?.Invoke(result, tree);
        }
        catch (Exception e)
        {
            // It must not get into the library.
            Log.Error("What comes of an answer of the directory failed", e);
        }
    }
}
