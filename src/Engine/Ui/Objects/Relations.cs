using System.Numerics;

namespace Engine.Ui;

/// <summary>What of its target an object follows: one of its edges or its middle by moving, or its size by growing.</summary>
[ForScripts]
public enum RelationType
{
    Left,
    Center,
    Right,
    Top,
    Middle,
    Bottom,
    Width,
    Height,
}

/// <summary>How an object's place and size follow other objects.</summary>
[ForScripts]
public sealed class RelationList(GObject owner)
{
    readonly List<Relation> relations = [];

    /// <param name="percent">In proportion to the target's size, instead of by the same distance.</param>
    public void Add(GObject target, RelationType type, bool percent = false)
    {
        var relation = new Relation(owner, target, type, percent);
        if (relations.Contains(relation))
            return;
        relations.Add(relation);
        target.RelationsToThis.Add(relation);
    }

    public void Remove(GObject target, RelationType type)
    {
        foreach (var relation in relations.FindAll(relation => relation.Target == target && relation.Type == type))
            relation.Target.RelationsToThis.Remove(relation);
        relations.RemoveAll(relation => relation.Target == target && relation.Type == type);
    }

    public void Clear()
    {
        foreach (var relation in relations)
            relation.Target.RelationsToThis.Remove(relation);
        relations.Clear();
    }

    /// <param name="side">As packages write it: "right" or "width%".</param>
    internal void Add(GObject target, string side)
    {
        if (Enum.TryParse<RelationType>(side.TrimEnd('%'), true, out var type))
            Add(target, type, side.EndsWith('%'));
        else
            Log.Error($"\"{owner.Name}\" can't follow the \"{side}\" of \"{target.Name}\"");
    }

    internal void Forget(Relation relation) => relations.Remove(relation);
}

/// <summary>One side of an object that follows a side of another one.</summary>
sealed record Relation(GObject Owner, GObject Target, RelationType Type, bool Percent)
{
    bool Horizontal => Type is RelationType.Left or RelationType.Center or RelationType.Right or RelationType.Width;

    public void Move(Vector2 by)
    {
        // A parent takes its children along anyway.
        if (Owner.Parent == Target || Type is RelationType.Width or RelationType.Height)
            return;
        Owner.XY += Horizontal ? by with { Y = 0 } : by with { X = 0 };
    }

    public void Resize(Vector2 old, Vector2 now)
    {
        var axis = Horizontal ? Vector2.UnitX : Vector2.UnitY;
        var grown = (now - old) * axis;
        if (Percent)
        {
            float before = Vector2.Dot(old, axis);
            float ratio = before == 0 ? 1 : Vector2.Dot(now, axis) / before;
            var start = Owner.Parent == Target ? Vector2.Zero : Target.XY;
            if (Type is RelationType.Width or RelationType.Height)
                Owner.Size += Owner.Size * axis * (ratio - 1);
            else
                Owner.XY += (Owner.XY - start) * axis * (ratio - 1);
            return;
        }
        switch (Type)
        {
            case RelationType.Width or RelationType.Height:
                Owner.Size += grown;
                break;
            case RelationType.Center or RelationType.Middle:
                Owner.XY += grown / 2;
                break;
            case RelationType.Right or RelationType.Bottom:
                Owner.XY += grown;
                break;
        }
    }
}

/// <summary>The relations that end at one object, so that it can tell those who follow it.</summary>
sealed class RelationsToTarget(GObject target)
{
    readonly List<Relation> relations = [];

    public void Add(Relation relation) => relations.Add(relation);

    public void Remove(Relation relation) => relations.Remove(relation);

    public void TargetMoved(Vector2 by)
    {
        for (int i = 0; i < relations.Count; i++)
            relations[i].Move(by);
    }

    public void TargetResized(Vector2 old, Vector2 now)
    {
        for (int i = 0; i < relations.Count; i++)
            relations[i].Resize(old, now);
    }

    /// <summary>The target is gone.</summary>
    public void Drop()
    {
        foreach (var relation in relations)
        {
            if (relation.Owner != target)
                relation.Owner.Relations.Forget(relation);
        }
        relations.Clear();
    }
}
