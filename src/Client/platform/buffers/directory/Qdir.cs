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

[NotReplaceable]
public sealed class Qdir(IZephyxLibrary library) : KyrostObject(library), IQdir
{
    public event Action<ZephyxResult, TreeInfo?>? QueryTreeEvent;

    public bool Initialize(QdirInitInfo info) => Library.QdirInitialize(ObjectId, info.Encode());

    public void Update() => Library.QdirUpdate(ObjectId);

    public bool IsConnected() => Library.QdirIsConnected(ObjectId);

    public void QueryTree(int treeId) => Library.QdirQueryTree(ObjectId, treeId);

    protected internal override Action<int, byte[]>? FindOperation(string name) =>
        name == nameof(OnQueryTreeProc) ? OnQueryTreeProc : null;

    void OnQueryTreeProc(int errorCode, byte[] bytes)
    {
        var result = new ZephyxResult { ErrorCode = (ZephyxErrorCode)errorCode };
        TreeInfo? tree = null;
        if (result.IsSuccess && !(tree = new TreeInfo()).DecodeWhole(bytes))
        {
            Log.Error("The platform's directory sends a damaged tree, which isn't taken");
            (result, tree) = (new ZephyxResult { ErrorCode = ZephyxErrorCode.LengthError }, null);
        }
        QueryTreeEvent?.Invoke(result, tree);
    }
}
