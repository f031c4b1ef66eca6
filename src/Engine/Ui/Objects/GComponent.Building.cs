using System.Numerics;

namespace Engine.Ui;

// Construction from a package, and the Lua table of the component.
public partial class GComponent
{
    List<(GObject Child, Vector2 Axes, Vector2 Margin)>? sizingChildren;
    bool constructed;

    /// <summary>The Lua table that belongs to this component.</summary>
    public object? _peerTable { get; set; }

    /// <summary>The component's video player. Taken from the game's pool on first use.</summary>
    public object? mediaPlayer
    {
        get => field ??= UIHost.Current.TakeMediaPlayer(this);
        set
        {
            if (field != null)
                UIHost.Current.ReturnMediaPlayer(field);
            field = value;
        }
    }

    public void SetLuaPeer(object? peerTable) => _peerTable = peerTable;

    /// <returns>True if the Lua table has the function and it succeeded.</returns>
    public bool CallLua(string funcName) => _peerTable != null && UIHost.Current.CallLua(this, funcName);

    /// <summary>Creates the children, controllers and transitions from the package's description.</summary>
    internal void Construct(PackageItem item, UINode description)
    {
        PackageItem = item;
        Size = description.Point("size");
        Opaque = description.Flag("opaque", Opaque);
        foreach (var node in description.Children)
        {
            if (node.Name == "controller")
                AddController(new Controller(node.Text("name"), node.List("pages")));
        }
        SetOverflow(description.Choice("overflow", Overflow.Visible), description.Margin("margin"));
        ScrollPane?.Read(description);

        var parts = new List<(GObject Child, UINode Node)>();
        foreach (var node in description.Children)
        {
            if (UIObjectFactory.NewPart(node, item.Owner) is { } child)
            {
                AddChild(child);
                child.Read(node);
                UIStrings.Translate(item, child);
                parts.Add((child, node));
            }
        }
        foreach (var (child, node) in parts)
            child.ParentReady(node, this);
        foreach (var node in description.Children)
        {
            if (node.Name == "transition")
                transitions.Add(new Transition(this, node));
        }
        Constructed(description);
        constructed = true;
        FitToSizingChildren();
    }

    /// <summary>Called after all children were created.</summary>
    protected virtual void Constructed(UINode description) { }

    public override void Read(UINode node)
    {
        base.Read(node);
        if (node.Has("text"))
            UIHost.Current.ShowPackageText(this, node.Text("text"));
        if (node.Has("icon"))
            Icon = node.Text("icon");
        foreach (var controller in controllers)
        {
            // Attributes can select the pages of controllers. Example: state="idle".
            if (node.Has(controller.Name))
                controller.SelectedPage = node.Text(controller.Name);
        }
    }

    /// <summary>
    /// Resizes the component with this child, for example a text. The child's attribute "lead" lists the directions:
    /// "width", "height" or both. The distance between the child and the component's edges stays the same.
    /// </summary>
    internal void AddSizingChild(GObject child, UINode node)
    {
        string[] directions = node.List("lead");
        var axes = new Vector2(directions.Contains("width") ? 1 : 0, directions.Contains("height") ? 1 : 0);
        (sizingChildren ??= []).Add((child, axes, PackageItem!.Size - node.Point("at") - node.Point("size")));
    }

    /// <summary>Updates the size, which <see cref="Limit"/> then adapts to the children.</summary>
    void FitToSizingChildren() => Size = Size;

    protected override Vector2 Limit(Vector2 wanted)
    {
        if (!constructed || sizingChildren == null)
            return wanted;
        var size = Vector2.Zero;
        var axesWithChild = Vector2.Zero;
        foreach (var (child, axes, margin) in sizingChildren)
        {
            if (!child.Shown)
                continue;
            size = Vector2.Max(size, (child.XY + child.Size + margin) * axes);
            axesWithChild = Vector2.Max(axesWithChild, axes);
        }
        return size + wanted * (Vector2.One - axesWithChild);
    }

    void ReleaseScripts()
    {
        UIHost.Current.ReleaseScripts(this);
        Destroyed?.Invoke(this);
        Destroyed = null;
        mediaPlayer = null;
    }
}
