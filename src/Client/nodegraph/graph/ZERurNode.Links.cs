using System.Numerics;
using Engine;
using Engine.Ui;
using Game;

namespace ZERur;

// What a graph's editor asks of a node.
public partial class ZERurNode
{
    /// <summary>Of <see cref="GetLinkTypes"/>: a node that may lead to any other.</summary>
    protected const int LeadsAnywhere = 0x10000000;

    static readonly (int Mask, int Type)[] linkTypes = [(0x1, 1), (0x10, 0), (0x100, 2)];

    /// <summary>What a <see cref="CheckLink"/> finds.</summary>
    public const int LinkNotAllowed = -1, NoLinkHere = 0, AlreadyLinked = 1, LinkPossible = 2;

    /// <summary>Which types of nodes this one may lead to, as flags.</summary>
    public virtual int GetLinkTypes() => 0;

    /// <summary>Whether another node may lead to this one.</summary>
    public virtual bool GetLinkState(ZERurNode node)
    {
        int mask = node.GetLinkTypes();
        return (mask & LeadsAnywhere) != 0 || Array.Exists(linkTypes, one => (mask & one.Mask) != 0 && type == one.Type);
    }

    public virtual string GetParameter() => "";

    /// <summary>After a link was added or removed.</summary>
    public virtual void LinkUpdate() { }

    public virtual void DoubleClick(ZERurNode node, ZERurData data) => Log.Info("parent double click");

    /// <summary>Whether a link from another node may end here.</summary>
    /// <param name="paramKey">The parameter that it would fill; empty for a plain link.</param>
    public virtual int CheckLink(ZERurNode _selectNode, Vector2 mousePos, out string paramKey)
    {
        paramKey = "";
        if (_selectNode.id == id)
            return NoLinkHere;
        if (!GetLinkState(_selectNode))
            return LinkNotAllowed;
        if (inputRect.Contains(mousePos) || rect.Contains(mousePos))
            return _selectNode.LinksOf(this).Exists(link => link.next == id) ? AlreadyLinked : LinkPossible;
        if (_selectNode.outputObject?.GetType().Name is not { } given)
            return NoLinkHere;
        int found = Array.FindIndex(props, prop => prop.PropertyType.Name == given && parmRect[prop.Name].rect.Contains(mousePos)
            && (ioStates[Array.IndexOf(props, prop)] & InputPort) != 0);
        if (found < 0)
            return NoLinkHere;
        paramKey = props[found].Name;
        return LinkPossible;
    }

    public void AddLink(int linkId, ZERurNode nextNode, int height, string parmKey)
    {
        var points = PointsTo(nextNode, height, parmKey, out bool vertical);
        LinksOf(nextNode).Add(new Link(linkId, points, vertical, id, nextNode.id, parmKey));
        LinkUpdate();
    }

    public void RemoveLink(ZERurNode removeNode)
    {
        var from = LinksOf(removeNode);
        int index = from.FindIndex(link => link.next == removeNode.id);
        if (index >= 0)
            from.RemoveAt(index);
        LinkUpdate();
    }

    public void UpdateLink(Link link, ZERurNode nextNode, int height) =>
        link.points = [.. PointsTo(nextNode, height, link.parmKey, out link.isFirstVertical)];

    public void UpdateLinkWithNode(ZERurNode node, int height)
    {
        if (FindLinkFromNode(node.id) is { } link)
            UpdateLink(link, node, height);
        if (node.nodeType >= NodeType.Group && FindLinkFromOtherNode(node.id) is { } other)
            UpdateLink(other, node, height);
    }

    public Link? FindLinkFromNode(int nodeId) => links.Find(link => link.next == nodeId);

    public Link? FindLinkFromOtherNode(int nodeId) => otherLinks.Find(link => link.next == nodeId);

    public Link? GetLinkByID(int id) => links.Find(link => link.id == id);

    /// <summary>The port on its right side, as large as the editor shows it now.</summary>
    public Rect ReCalcOutputRect(float Scale, float _contentOffsetX, float _contentOffsetY)
    {
        float portHeight = (height - 24) * Scale;
        return new Rect((pos.X + width - 6) * Scale + _contentOffsetX,
            (pos.Y + height * 0.5f) * Scale - portHeight * 0.5f + _contentOffsetY, Scale * 10, portHeight);
    }

    public Rect ReCalcInputRect(Rect rect, float Scale, float _contentOffsetX) =>
        rect with { X = (pos.X - 6) * Scale + _contentOffsetX };

    List<Link> LinksOf(ZERurNode target) => target.nodeType < NodeType.Group ? links : otherLinks;

    List<Vector2> PointsTo(ZERurNode next, int height, string parmKey, out bool vertical)
    {
        var end = next.parmRect.TryGetValue(parmKey, out var parm) ? parm.rect : next.inputRect;
        return GK.ClacLinePoint(
            new Vector2(outputRect.X + outputRect.Width, outputRect.Y + outputRect.Height * 0.5f),
            new Vector2(end.X, end.Y + end.Height * 0.5f), out vertical, height, bSelected: false);
    }
}
