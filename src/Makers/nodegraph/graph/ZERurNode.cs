using System.Numerics;
using System.Xml.Serialization;
using Engine;
using Engine.Graphics;
using Engine.Ui;
using Game;

namespace ZERur;

/// <summary>
/// One step of a graph. It runs when a link leads to it, and hands over along its own links when it is done. Parameters that
/// are required inputs hold it back until all of them have arrived.
/// </summary>
/// <remarks>Exporters to XML take what is marked for it.</remarks>
public partial class ZERurNode : GKStateMachineStateBase<int>
{
    /// <summary>The same as its state's id; links and everything else use this one.</summary>
    [ExportClient, ExportServer, XmlElement]
    public int id;

    [NonSerialized] public Texture? icon;
    public NodeType nodeType;
    public Vector2 pos;
    public int width;
    public int height;

    /// <summary>By which the <see cref="GKZevUzezeTypeManager"/> finds its class again.</summary>
    public string className = "";
    public string name = "";
    public string comment = "";
    public Rect rect;
    public Rect inputRect;
    public Rect outputRect;
    public bool isMove;
    public string[] propNames = [];
    public int[] propStates = [];
    public int[] ioStates = [];
    public bool[] propLock = [];

    /// <summary>To the nodes that run next.</summary>
    [ExportClient, ExportServer, XmlElement]
    public List<Link> links = [];

    /// <summary>To groups, which are only seen.</summary>
    public List<Link> otherLinks = [];
    public NodeState state;
    public int doubleClickType;
    [XmlElement] public int type;
    [XmlElement] public bool moveLock;

    [NonSerialized] public GKNodeStateMachine? machine;

    /// <summary>What the node has made, for those that follow.</summary>
    [NonSerialized] public object? outputObject;

    public ZERurNode(int _id) : base(_id) { }

    public virtual int LiteralId => id;

    /// <summary>What an editor shows of its settings.</summary>
    public virtual string GetParameter() => "";

    /// <summary>Somebody has opened it in an editor.</summary>
    public virtual void DoubleClick(ZERurNode node, ZERurData data) => Log.Info("parent double click");

    /// <summary>Waits for required inputs.</summary>
    protected bool _bLock { get; private set; } = true;

    protected internal ZERurBaseOverlord? _overlord { get; set; }

    public override void Enter() => state = NodeState.Activated;

    public override void Trigger(string parm, object? val)
    {
        _bLock = true;
        if (parm.Length > 0)
        {
            int given = Array.FindIndex(props, prop => prop.Name == parm);
            if (given >= 0)
            {
                props[given].SetValue(this, val);
                propLock[given] = false;
            }
            if (propLock.Contains(true))
                return;
            _ResetPropLock();
        }
        _bLock = false;
    }

    public override void Exit()
    {
        if (state == NodeState.Activated)
            state = NodeState.Success;
    }

    /// <returns>Nothing that counts.</returns>
    public override int Update() => 1;

    public override void ResetAfterState()
    {
        state = NodeState.Inactive;
        machine?.ResetState(id, links.Select(link => link.next));
    }

    /// <summary>Prepares the node to run.</summary>
    public virtual void Init(ZERurBaseOverlord overlord)
    {
        _overlord = overlord;
        Restore("");
    }

    /// <summary>Hands over along one link, or the first if there are fewer.</summary>
    public void Next(int idx)
    {
        if (links.Count > 0)
            HandOver([links[idx < links.Count ? idx : 0]]);
    }

    public void NextAll() => HandOver(links);

    /// <summary>Hands over to some of the nodes that its links lead to.</summary>
    public void NextAll(List<int> nexts) => HandOver(nexts.Select(FindLinkFromNode).OfType<Link>());

    protected void _ResetPropLock()
    {
        for (int i = 0; i < propLock.Length; i++)
            propLock[i] |= (ioStates[i] & RequiredInput) != 0;
    }

    void HandOver(IEnumerable<Link> along) => machine?.GoToState(
        id, [.. along.Select(link => new GKStateListMachineBase<int>.NewStateStruct(link.next, link.parmKey, outputObject))]);
}
