using System.Numerics;
using Engine.Ui;
using Game;

namespace ZERur;

// How a node leads to others, and where an editor shows that.
public partial class ZERurNode
{
    /// <summary>Nodes with these links may lead to every other one.</summary>
    protected const int LinksToAll = 0x10000000;

    const int InputPort = 1;

    /// <summary>Where an editor has laid the parameters.</summary>
    [NonSerialized] public readonly Dictionary<string, NodeParm> parmRect = [];

    /// <param name="height">How far a link that runs back keeps away from the boxes.</param>
    /// <param name="parmKey">The parameter of the next node that gets what this one has made; empty for none.</param>
    public void AddLink(int linkId, ZERurNode nextNode, int height, string parmKey)
    {
        var points = PointsTo(nextNode, parmKey, height, out bool vertical);
        LinksOf(nextNode).Add(new Link(linkId, points, vertical, id, nextNode.id, parmKey));
        LinkUpdate();
    }

    public void RemoveLink(ZERurNode removeNode)
    {
        var list = LinksOf(removeNode);
        if (list.Find(link => link.next == removeNode.id) is { } found)
            list.Remove(found);
        LinkUpdate();
    }

    /// <summary>One of the nodes has moved.</summary>
    public void UpdateLink(Link link, ZERurNode nextNode, int height)
    {
        link.points = [.. PointsTo(nextNode, link.parmKey, height, out bool vertical)];
        link.isFirstVertical = vertical;
    }

    public void UpdateLinkWithNode(ZERurNode node, int height)
    {
        foreach (var link in LinksOf(node).Where(link => link.next == node.id))
            UpdateLink(link, node, height);
    }

    public Link? FindLinkFromNode(int nodeId) => links.Find(link => link.next == nodeId);

    public Link? FindLinkFromOtherNode(int nodeId) => otherLinks.Find(link => link.next == nodeId);

    public Link? GetLinkByID(int id) => links.Find(link => link.id == id);

    /// <summary>Whether a link from another node may end here, where the pointer is.</summary>
    /// <param name="paramKey">The parameter below the pointer that takes what the other node has made; else empty.</param>
    /// <returns>-1 if these two can't be linked, 0 if nothing here takes links, 1 if there is such a link already, 2 if it may be made.</returns>
    public virtual int CheckLink(ZERurNode _selectNode, Vector2 mousePos, out string paramKey)
    {
        paramKey = "";
        if (_selectNode.id == id)
            return 0;
        if (!GetLinkState(_selectNode))
            return -1;
        if (inputRect.Contains(mousePos) || rect.Contains(mousePos))
            return _selectNode.LinksOf(this).Exists(link => link.next == id) ? 1 : 2;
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

    /// <summary>To which types of nodes it may lead: a bit for each.</summary>
    public virtual int GetLinkTypes() => 0;

    /// <summary>Whether a node may lead to this one.</summary>
    public virtual bool GetLinkState(ZERurNode node)
    {
        int bit = type switch { 0 => 0x10, 1 => 0x1, 2 => 0x100, _ => 0 };
        return (node.GetLinkTypes() & (bit | LinksToAll)) != 0;
    }

    /// <summary>Where its output port is, for an editor's zoom and scrolling.</summary>
    public Rect ReCalcOutputRect(float Scale, float _contentOffsetX, float _contentOffsetY)
    {
        float high = (height - 24) * Scale;
        return new Rect((pos.X + width - 6) * Scale + _contentOffsetX, (pos.Y + height * 0.5f) * Scale - high * 0.5f + _contentOffsetY, Scale * 10, high);
    }

    /// <inheritdoc cref="ReCalcOutputRect"/>
    public Rect ReCalcInputRect(Rect rect, float Scale, float _contentOffsetX) =>
        rect with { X = (pos.X - 6) * Scale + _contentOffsetX };

    /// <summary>A link of it has come or gone.</summary>
    protected virtual void LinkUpdate() { }

    List<Link> LinksOf(ZERurNode target) => target.nodeType < NodeType.Group ? links : otherLinks;

    List<Vector2> PointsTo(ZERurNode next, string parmKey, int height, out bool vertical)
    {
        var end = next.parmRect.GetValueOrDefault(parmKey)?.rect ?? next.inputRect;
        return GK.ClacLinePoint(
            new Vector2(outputRect.X + outputRect.Width, outputRect.Y + outputRect.Height * 0.5f),
            new Vector2(end.X, end.Y + end.Height * 0.5f), out vertical, height, bSelected: false);
    }
}
