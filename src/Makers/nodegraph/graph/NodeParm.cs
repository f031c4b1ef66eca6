using System.Reflection;
using Engine.Ui;

namespace ZERur;

/// <summary>A parameter of a node, as an editor shows it.</summary>
public sealed class NodeParm(PropertyInfo propretyInfo)
{
    public Rect rect;

    public PropertyInfo propretyInfo { get; } = propretyInfo;
}
