using System.Numerics;

namespace Engine.Ui;

/// <summary>The property of the target that an object follows. Edges and centres move the object, sizes resize it.</summary>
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

/// <summary>Moves and resizes an object when other objects change.</summary>
[ForScripts]
public sealed class RelationList(GObject owner)
{
    readonly List<Relation> relations = [];

    /// <param name="percent">
    /// Whether the object is moved or resized in proportion to the target's size, instead of by the same distance.
    /// </param>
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

    /// <param name="side">The relation as written in packages, such as "right" or "width%".</param>
    internal void Add(GObject target, string side)
    {
        if (Enum.TryParse<RelationType>(side.TrimEnd('%'), ignoreCase: true, out var type))
            Add(target, type, percent: side.EndsWith('%'));
        else
            Log.Error($"\"{owner.Name}\" can't follow \"{target.Name}\": there is no relation \"{side}\"");
    }

    internal void Remove(Relation relation) => relations.Remove(relation);
}

sealed record Relation(GObject Owner, GObject Target, RelationType Type, bool Percent)
{
    bool Horizontal => Type is RelationType.Left or RelationType.Center or RelationType.Right or RelationType.Width;

    public void Move(Vector2 by)
    {
        // Children move with their parent anyway.
        if (Owner.Parent == Target || Type is RelationType.Width or RelationType.Height)
            return;
        Owner.XY += Horizontal ? by with { Y = 0 } : by with { X = 0 };
    }

    public void Resize(Vector2 old, Vector2 now)
    {
        var axis = Horizontal ? Vector2.UnitX : Vector2.UnitY;
        var growth = (now - old) * axis;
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
                Owner.Size += growth;
                break;
            case RelationType.Center or RelationType.Middle:
                Owner.XY += growth / 2;
                break;
            case RelationType.Right or RelationType.Bottom:
                Owner.XY += growth;
                break;
        }
    }
}

/// <summary>The relations to one target, which are applied when it changes.</summary>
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

    /// <summary>Removes all relations, because the target was disposed.</summary>
    public void RemoveAll()
    {
        foreach (var relation in relations)
        {
            if (relation.Owner != target)
                relation.Owner.Relations.Remove(relation);
        }
        relations.Clear();
    }
}
