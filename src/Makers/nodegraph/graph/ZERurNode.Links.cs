using System.Numerics;
using Engine.Ui;
using Game;

namespace ZERur;

// The links between nodes, and their positions in the editor.
public partial class ZERurNode
{
    /// <summary>For <see cref="GetLinkTypes"/>: the node can be linked to all others.</summary>
    protected const int LinksToAll = 0x10000000;

    const int InputPort = 1;

    /// <summary>The parameters by name, with their positions in the editor.</summary>
    [NonSerialized] public readonly Dictionary<string, NodeParm> parmRect = [];

    /// <param name="height">For links that lead to the left: their vertical distance from the target.</param>
    /// <param name="parmKey">The next node's parameter that receives this node's output. Empty if there is none.</param>
    public void AddLink(int linkId, ZERurNode nextNode, int height, string parmKey)
    {
        var points = PointsTo(nextNode, parmKey, height, out bool vertical);
        LinksTo(nextNode).Add(new Link(linkId, points, vertical, id, nextNode.id, parmKey));
        LinkUpdate();
    }

    public void RemoveLink(ZERurNode removeNode)
    {
        var list = LinksTo(removeNode);
        if (list.Find(link => link.next == removeNode.id) is { } found)
            list.Remove(found);
        LinkUpdate();
    }

    /// <summary>Updates the positions of a link after one of its nodes was moved.</summary>
    public void UpdateLink(Link link, ZERurNode nextNode, int height)
    {
        link.points = [.. PointsTo(nextNode, link.parmKey, height, out bool vertical)];
        link.isFirstVertical = vertical;
    }

    public void UpdateLinkWithNode(ZERurNode node, int height)
    {
        foreach (var link in LinksTo(node).Where(link => link.next == node.id))
            UpdateLink(link, node, height);
    }

    /// <summary>Finds the link that leads to a node.</summary>
    public Link? FindLinkFromNode(int nodeId) => links.Find(link => link.next == nodeId);

    /// <summary>Finds the link that leads to a group.</summary>
    public Link? FindLinkFromOtherNode(int nodeId) => otherLinks.Find(link => link.next == nodeId);

    public Link? GetLinkByID(int id) => links.Find(link => link.id == id);

    /// <summary>Checks whether a link from another node can end at the pointer.</summary>
    /// <param name="paramKey">
    /// The parameter at the pointer that can receive the other node's output. Empty if there is none.
    /// </param>
    /// <returns>
    /// -1 if these nodes can't be linked, 0 if there is nothing to link at the pointer, 1 if the link exists already, 2 if it can
    /// be created.
    /// </returns>
    public virtual int CheckLink(ZERurNode _selectNode, Vector2 mousePos, out string paramKey)
    {
        paramKey = "";
        if (_selectNode.id == id)
            return 0;
        if (!GetLinkState(_selectNode))
            return -1;
        if (inputRect.Contains(mousePos) || rect.Contains(mousePos))
            return _selectNode.LinksTo(this).Exists(link => link.next == id) ? 1 : 2;
        for (int i = 0; i < props.Length; i++)
        {
            if ((ioStates[i] & InputPort) == 0 || _selectNode.outputObject?.GetType() != props[i].PropertyType
                || !parmRect[props[i].Name].rect.Contains(mousePos))
                continue;
            paramKey = props[i].Name;
            return 2;
        }
        return 0;
    }

    /// <summary>The categories of nodes to which this one can be linked, with one bit for each <see cref="type"/>.</summary>
    public virtual int GetLinkTypes() => 0;

    /// <summary>Whether a link from another node can lead to this one.</summary>
    public virtual bool GetLinkState(ZERurNode node)
    {
        int bit = type switch { 0 => 0x10, 1 => 0x1, 2 => 0x100, _ => 0 };
        return (node.GetLinkTypes() & (bit | LinksToAll)) != 0;
    }

    /// <summary>Calculates the position of the output port in a zoomed and scrolled editor.</summary>
    public Rect ReCalcOutputRect(float Scale, float _contentOffsetX, float _contentOffsetY)
    {
        // The port is 24 shorter than the box, and begins 6 before its right edge.
        float high = (height - 24) * Scale;
        return new Rect(
            (pos.X + width - 6) * Scale + _contentOffsetX, (pos.Y + height * 0.5f) * Scale - high * 0.5f + _contentOffsetY,
            Scale * 10, high);
    }

    /// <summary>Moves an input port horizontally to its position in a zoomed and scrolled editor.</summary>
    public Rect ReCalcInputRect(Rect rect, float Scale, float _contentOffsetX) =>
        rect with { X = (pos.X - 6) * Scale + _contentOffsetX };

    /// <summary>Called when a link was added or removed.</summary>
    protected virtual void LinkUpdate() { }

    List<Link> LinksTo(ZERurNode target) => target.nodeType < NodeType.Group ? links : otherLinks;

    List<Vector2> PointsTo(ZERurNode next, string parmKey, int height, out bool vertical)
    {
        var end = next.parmRect.GetValueOrDefault(parmKey)?.rect ?? next.inputRect;
        return GK.ClacLinePoint(
            new Vector2(outputRect.X + outputRect.Width, outputRect.Y + outputRect.Height * 0.5f),
            new Vector2(end.X, end.Y + end.Height * 0.5f), out vertical, height, bSelected: false);
    }
}
