using System.Numerics;
using System.Xml.Serialization;
using Engine.Graphics;
using Game;

namespace ZERur;

/// <summary>Leads from one node to the next, and may carry what the first has made into a parameter of the second.</summary>
/// <remarks>Exporters to XML take only where it leads.</remarks>
public sealed class Link
{
    [XmlIgnore] public int id;
    [XmlIgnore] public Color color = Color.Black;
    [XmlIgnore] public bool isFirstVertical;
    [XmlIgnore] public List<Vector2> points = [];
    [XmlIgnore] public int previous;

    [ExportClient, ExportServer]
    public int next;

    /// <summary>The parameter that gets the value; empty for a plain link.</summary>
    [XmlIgnore] public string parmKey = "";
    [XmlIgnore] public LinkType type = LinkType.BezierCurve;
    [XmlIgnore] public bool bOption;

    public Link() { }

    public Link(int _id, List<Vector2> _points, bool _isFirstVertical, int _previous, int _next, string _parmKey)
    {
        (id, isFirstVertical, previous, next, parmKey) = (_id, _isFirstVertical, _previous, _next, _parmKey);
        points = [.. _points];
    }

    public string SerializeContent(string name, int tabIndex) => $"{GKLuaFactory.GetTabIndexString(tabIndex)}{next},";
}
