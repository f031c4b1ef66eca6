using System.Numerics;
using Game;

namespace ZERur;

// How a node leads to others.
public partial class ZERurNode
{
    /// <param name="height">How far a link that runs back keeps away from the boxes.</param>
    /// <param name="parmKey">The parameter of the next node that gets what this one has made; empty for none.</param>
    public void AddLink(int linkId, ZERurNode nextNode, int height, string parmKey)
    {
        var points = PointsTo(nextNode, height, out bool vertical);
        LinksOf(nextNode).Add(new Link(linkId, points, vertical, id, nextNode.id, parmKey));
    }

    public Link? FindLinkFromNode(int nodeId) => links.Find(link => link.next == nodeId);

    List<Link> LinksOf(ZERurNode target) => target.nodeType < NodeType.Group ? links : otherLinks;

    List<Vector2> PointsTo(ZERurNode next, int height, out bool vertical)
    {
        var end = next.inputRect;
        return GK.ClacLinePoint(
            new Vector2(outputRect.X + outputRect.Width, outputRect.Y + outputRect.Height * 0.5f),
            new Vector2(end.X, end.Y + end.Height * 0.5f), out vertical, height, bSelected: false);
    }
}
