/*
 * Asks the platform's directory for one tree, all trees or one leaf, and delivers each answer
 * through an event of its own. The query methods return nothing: the answer arrives later through
 * FindOperation, which chooses the event, and Raise, which decodes the bytes.
 */
using Engine;

namespace Game;

/// <summary>The platform's directory of servers.</summary>
public interface IQdir
{
    /// <summary>The tree is null if the request has failed.</summary>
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

    /// <summary>
    /// Each name fixes the record type through the event it is paired with, so an event of another
    /// type would decode the same bytes differently.
    /// </summary>
    protected internal override Action<int, byte[]>? FindOperation(string name) => name switch
    {
        "OnQueryTreeProc" => (code, bytes) => Raise(QueryTreeEvent, code, bytes),
        "OnQueryAllProc" => (code, bytes) => Raise(QueryAllEvent, code, bytes),
        "OnQueryLeafProc" => (code, bytes) => Raise(QueryLeafEvent, code, bytes),
        _ => null,
    };

    static void Raise<T>(Action<ZephyxResult, T?>? handler, int errorCode, byte[] bytes) where T : KyrostBufferBase, new()
    {
        var result = new ZephyxResult { ErrorCode = (ZephyxErrorCode)errorCode };
        T? response = null;
        // The record is created only after a success code; otherwise the bytes are left unread and
        // the response stays null.
        if (result.IsSuccess && !(response = new T()).DecodeWhole(bytes))
        {
            // Result and response are replaced together, so subscribers see LengthError with null
            // and never a success with a half-filled record.
            Log.Error("The platform's directory has sent a damaged response, which is ignored");
            (result, response) = (new ZephyxResult { ErrorCode = ZephyxErrorCode.LengthError }, null);
        }
        handler?.Invoke(result, response);
    }
}
