using System.Numerics;
using System.Xml.Serialization;
using Engine;
using Engine.Graphics;
using Engine.Ui;
using Game;

namespace ZERur;

/// <summary>
/// A step of a graph. It starts when a link leads to it, and continues with its own links when it is done. If parameters are
/// required inputs, it waits until all of them have a value.
/// </summary>
public partial class ZERurNode : GKStateMachineStateBase<int>
{
    /// <summary>The same as the state's id.</summary>
    [ExportClient, ExportServer, XmlElement]
    public int id;

    [NonSerialized] public Texture? icon;
    public NodeType nodeType;
    public Vector2 pos;
    public int width;
    public int height;

    /// <summary>The key of the node's class in <see cref="GKZevUzezeTypeManager"/>.</summary>
    public string className = "";
    public string name = "";
    public string comment = "";
    public Rect rect;
    public Rect inputRect;
    public Rect outputRect;
    public bool isMove;

    // The settings of the node's parameters. These arrays have the same order.
    public string[] propNames = [];

    /// <summary>The index of the variable that the parameter is bound to, or -1.</summary>
    public int[] propStates = [];

    /// <summary>Whether the parameter can or must receive a value from another node: one bit each.</summary>
    public int[] ioStates = [];

    /// <summary>Whether the parameter still needs a value before the node can run.</summary>
    public bool[] propLock = [];

    /// <summary>The links to the nodes that run next.</summary>
    [ExportClient, ExportServer, XmlElement]
    public List<Link> links = [];

    /// <summary>The links to groups, which exist only in the editor.</summary>
    public List<Link> otherLinks = [];
    public NodeState state;
    public int doubleClickType;

    /// <summary>The category that decides which nodes can be linked to this one. See <see cref="GetLinkTypes"/>.</summary>
    [XmlElement] public int type;
    [XmlElement] public bool moveLock;

    [NonSerialized] public GKNodeStateMachine? machine;

    /// <summary>The result that following nodes can receive.</summary>
    [NonSerialized] public object? outputObject;

    public ZERurNode(int _id) : base(_id) { }

    public virtual int LiteralId => id;

    /// <summary>A short text about the node's settings, for editors.</summary>
    public virtual string GetParameter() => "";

    /// <summary>Called when the node is double-clicked in an editor.</summary>
    public virtual void DoubleClick(ZERurNode node, ZERurData data) => Log.Info("parent double click");

    /// <summary>Whether the node is waiting for required inputs.</summary>
    protected bool _bLock { get; private set; } = true;

    protected internal ZERurBaseOverlord? _overlord { get; set; }

    public override void Enter() => state = NodeState.Activated;

    public override void Trigger(string parm, object? val)
    {
        _bLock = true;
        if (parm.Length > 0)
        {
            int index = Array.FindIndex(props, prop => prop.Name == parm);
            if (index >= 0)
            {
                props[index].SetValue(this, val);
                propLock[index] = false;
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

    /// <returns>Not used.</returns>
    public override int Update() => 1;

    public override void ResetAfterState()
    {
        state = NodeState.Inactive;
        machine?.ResetState(id, links.Select(link => link.next));
    }

    public virtual void Init(ZERurBaseOverlord overlord)
    {
        _overlord = overlord;
        Restore("");
    }

    /// <summary>Continues with the link at this index, or with the first link if there are fewer.</summary>
    public void Next(int idx)
    {
        if (links.Count > 0)
            FollowLinks([links[idx < links.Count ? idx : 0]]);
    }

    public void NextAll() => FollowLinks(links);

    /// <summary>Continues with the links to these nodes.</summary>
    public void NextAll(List<int> nexts) => FollowLinks(nexts.Select(FindLinkFromNode).OfType<Link>());

    protected void _ResetPropLock()
    {
        for (int i = 0; i < propLock.Length; i++)
            propLock[i] |= (ioStates[i] & RequiredInput) != 0;
    }

    void FollowLinks(IEnumerable<Link> followed) => machine?.GoToState(
        id, [.. followed.Select(link => new GKStateListMachineBase<int>.NewStateStruct(link.next, link.parmKey, outputObject))]);
}
