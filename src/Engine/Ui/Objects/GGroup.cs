using System.Numerics;

namespace Engine.Ui;

/// <summary>A group of children that are shown, hidden and moved together.</summary>
[ForScripts]
public sealed class GGroup : GObject
{
    readonly List<GObject> members = [];

    /// <summary>Whether the group is adapting to its members. Then it must not move them.</summary>
    bool measuring;

    public GGroup() => Touchable = false;

    public IReadOnlyList<GObject> Members => members;

    /// <summary>The bounding box of the members, in coordinates of their parent.</summary>
    public Rect Bounds
    {
        get
        {
            Measure();
            return new Rect(X, Y, Width, Height);
        }
    }

    internal void Add(GObject member)
    {
        members.Add(member);
        Measure();
    }

    internal void Remove(GObject member) => members.Remove(member);

    protected override void Moved(Vector2 by)
    {
        if (measuring)
            return;
        foreach (var member in members)
            member.XY += by;
    }

    public override void Dispose()
    {
        while (members.Count > 0)
            members[^1].Group = null;
        base.Dispose();
    }

    internal override void RefreshVisible()
    {
        base.RefreshVisible();
        foreach (var member in members)
            member.RefreshVisible();
    }

    void Measure()
    {
        if (members.Count == 0)
            return;
        var area = new Rect(members[0].X, members[0].Y, members[0].Width, members[0].Height);
        foreach (var member in members)
            area = area.Union(new Rect(member.X, member.Y, member.Width, member.Height));
        measuring = true;
        (XY, Size) = (area.Position, area.Size);
        measuring = false;
    }
}
