/*
 * Applies a package's UINode to an object in two steps. Read sets the attributes that need nothing
 * but the object itself, then ParentReady looks up the group, relation targets and controllers by
 * name in the parent. Gears created there act once immediately and again when ControllerChanged
 * passes their controller.
 */
namespace Engine.Ui;

// Construction from a package, gears and relations.
public partial class GObject
{
    List<Gear>? gears;
    RelationList? relations;
    RelationsToTarget? relationsToThis;

    /// <summary>How this object is moved and resized with other objects.</summary>
    public RelationList Relations => relations ??= new RelationList(this);

    /// <summary>
    /// Created on first access. SetXY, SetSize and Dispose use the field instead, so that objects
    /// without dependents don't get a list.
    /// </summary>
    internal RelationsToTarget RelationsToThis => relationsToThis ??= new RelationsToTarget(this);

    public void AddRelation(GObject target, RelationType type, bool percent = false) => Relations.Add(target, type, percent);

    /// <summary>Changes a property when the page of a controller changes.</summary>
    public void AddGear(Gear gear)
    {
        (gears ??= []).Add(gear);
        // Applied immediately, so that the property doesn't wait for the next ControllerChanged.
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

    /// <summary>Reads the attributes from a package.</summary>
    public virtual void Read(UINode node)
    {
        // The current value is passed as the default, so a missing attribute keeps what a
        // constructor set.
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
            // Must come after the assignment, because the setter of Tooltips clears this flag.
            // ShowTooltips then looks for a translated text first.
            tooltipFromPackage = true;
        }
        Draggable = node.Flag("draggable", Draggable);
        if (DisplayObject is Container container)
            container.Round = node.Flag("round", container.Round);
        if (node.Has("data"))
            Data = node.Text("data");
    }

    /// <summary>Reads references to the parent and its other children. Called after all children were created.</summary>
    internal virtual void ParentReady(UINode node, GComponent parent)
    {
        // A name that belongs to something other than a GGroup gives null, which leaves the object
        // without a group.
        if (node.Has("group"))
            Group = parent.GetChild(node.Text("group")) as GGroup;
        foreach (string side in node.List("follow"))
            Relations.Add(parent, side);
        if (node.Has("lead"))
            parent.AddSizingChild(this, node);
        foreach (var child in node.Children)
        {
            // Relations whose target isn't found are skipped without a message, as are gears whose
            // controller or property is unknown.
            if (child.Name == "relation" && parent.GetChild(child.Text("to")) is { } target)
            {
                foreach (string side in child.List("sides"))
                    Relations.Add(target, side);
            }
            else if (child.Name == "gear" && parent.GetController(child.Text("controller")) is { } controller
                && UIProperty.Find(child.Text("property")) is { } property)
            {
                AddGear(new Gear(child, controller, property, this));
            }
        }
    }
}
