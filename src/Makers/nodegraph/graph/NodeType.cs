namespace ZERur;

public enum NodeType
{
    Node = 0,
    Action = 1,
    Condition = 2,
    Decoration = 3,

    /// <summary>This and all higher types exist only in the editor. Links to them aren't followed.</summary>
    Group = 10,
    VirtualNode = 11,
}

public enum NodeState
{
    Inactive = 0,
    Activated = 1,
    Success = 2,
    Fail = 3,
}

public enum LinkType
{
    RightAngle = 0,
    StraightLine = 1,
    BezierCurve = 2,
}

public enum GroupLinkType
{
    LinkIn = 0,
    LinkOut = 1,
}
