using System.Reflection;
using Engine.Ui;

namespace ZERur;

/// <summary>A parameter of a node, and its position in the editor.</summary>
public sealed class NodeParm(PropertyInfo propretyInfo)
{
    public Rect rect;

    public PropertyInfo propretyInfo { get; } = propretyInfo;
}
