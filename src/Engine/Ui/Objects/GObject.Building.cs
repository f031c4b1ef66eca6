namespace Engine.Ui;

// How an object gets its looks from a package, and what changes them later.
public partial class GObject
{
    List<Gear>? gears;
    RelationList? relations;
    RelationsToTarget? relationsToThis;

    /// <summary>What of other objects' edges this one follows.</summary>
    public RelationList Relations => relations ??= new RelationList(this);

    internal RelationsToTarget RelationsToThis => relationsToThis ??= new RelationsToTarget(this);

    public void AddRelation(GObject target, RelationType type, bool percent = false) => Relations.Add(target, type, percent);

    /// <summary>Changes a property with the pages of a controller.</summary>
    public void AddGear(Gear gear)
    {
        (gears ??= []).Add(gear);
        gear.Apply(this, animated: false);
    }

    internal virtual void ControllerChanged(Controller controller)
    {
        if (gears == null)
            return;
        foreach (var gear in gears)
        {
            if (gear.Controller == controller)
                gear.Apply(this, animated: true);
        }
    }

    /// <summary>Takes over what a package says of this object.</summary>
    public virtual void Read(UINode node)
    {
        Name = node.Text("name", Name);
        if (node.Has("size"))
            Size = node.Point("size");
        Pivot = node.Point("pivot", Pivot);
        PivotAsAnchor = node.Flag("anchor", PivotAsAnchor);
        XY = node.Point("at", XY);
        DisplayObject.Scale = node.Point("scale", DisplayObject.Scale);
        Rotation = node.Number("rotation", Rotation);
        Alpha = node.Number("alpha", Alpha);
        Visible = node.Flag("visible", Visible);
        Touchable = node.Flag("touchable", Touchable);
        if (node.Has("grayed"))
            Grayed = node.Flag("grayed");
        if (node.Has("tooltip"))
        {
            Tooltips = node.Text("tooltip");
            tipOfPackage = true;
        }
        Draggable = node.Flag("draggable", Draggable);
        if (DisplayObject is Container container)
            container.Round = node.Flag("round", container.Round);
        if (node.Has("data"))
            Data = node.Text("data");
    }

    /// <summary>Takes over what refers to the parent and to other children; called once all of them are there.</summary>
    internal virtual void ParentReady(UINode node, GComponent parent)
    {
        if (node.Has("group"))
            Group = parent.GetChild(node.Text("group")) as GGroup;
        foreach (string side in node.List("follow"))
            Relations.Add(parent, side);
        if (node.Has("lead"))
            parent.AddLeader(this, node);
        foreach (var child in node.Children)
        {
            if (child.Name == "relation" && parent.GetChild(child.Text("to")) is { } target)
            {
                foreach (string side in child.List("sides"))
                    Relations.Add(target, side);
            }
            else if (child.Name == "gear" && parent.GetController(child.Text("controller")) is { } controller)
            {
                AddGear(Gear.Read(child, controller, this));
            }
        }
    }
}
