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

    public event Action<ZephyxResult, TreeCollection?>? QueryAllEvent;

    public event Action<ZephyxResult, NodeWrapper?>? QueryLeafEvent;

    public bool Initialize(QdirInitInfo info) => Library.QdirInitialize(ObjectId, info.Encode());

    public void Update() => Library.QdirUpdate(ObjectId);

    public bool IsConnected() => Library.QdirIsConnected(ObjectId);

    public void QueryTree(int treeId) => Library.QdirQueryTree(ObjectId, treeId);

    public void QueryAll() => Library.QdirQueryAll(ObjectId);

    public void QueryLeaf(int treeId, int leafId) => Library.QdirQueryLeaf(ObjectId, treeId, leafId);

    protected internal override Action<int, byte[]>? FindOperation(string name) => name switch
    {
        "OnQueryTreeProc" => (code, bytes) => Tell(QueryTreeEvent, code, bytes),
        "OnQueryAllProc" => (code, bytes) => Tell(QueryAllEvent, code, bytes),
        "OnQueryLeafProc" => (code, bytes) => Tell(QueryLeafEvent, code, bytes),
        _ => null,
    };

    static void Tell<T>(Action<ZephyxResult, T?>? told, int errorCode, byte[] bytes) where T : KyrostBufferBase, new()
    {
        var result = new ZephyxResult { ErrorCode = (ZephyxErrorCode)errorCode };
        T? answer = null;
        if (result.IsSuccess && !(answer = new T()).DecodeWhole(bytes))
        {
            Log.Error("The platform's directory sends a damaged answer, which isn't taken");
            (result, answer) = (new ZephyxResult { ErrorCode = ZephyxErrorCode.LengthError }, null);
        }
        told?.Invoke(result, answer);
    }
}
