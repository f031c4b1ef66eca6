using System.Numerics;
using System.Xml.Serialization;
using Engine.Graphics;
using Game;

namespace ZERur;

/// <summary>Connects a node to the next one. It can also pass the node's output to one of the next node's parameters.</summary>
public sealed class Link
{
    [XmlIgnore] public int id;
    [XmlIgnore] public Color color = Color.Black;

    /// <summary>Whether the line first turns up or down after leaving the node.</summary>
    [XmlIgnore] public bool isFirstVertical;
    [XmlIgnore] public List<Vector2> points = [];
    [XmlIgnore] public int previous;

    [ExportClient, ExportServer]
    public int next;

    /// <summary>The parameter that receives the output. Empty if there is none.</summary>
    [XmlIgnore] public string parmKey = "";
    [XmlIgnore] public LinkType type = LinkType.BezierCurve;

    /// <summary>Unused.</summary>
    [XmlIgnore] public bool bOption;

    public Link() { }

    public Link(int _id, List<Vector2> _points, bool _isFirstVertical, int _previous, int _next, string _parmKey)
    {
        (id, isFirstVertical, previous, next, parmKey) = (_id, _isFirstVertical, _previous, _next, _parmKey);
        points = [.. _points];
    }

    public string SerializeContent(string name, int tabIndex) => $"{GKLuaFactory.GetTabIndexString(tabIndex)}{next},";
}
