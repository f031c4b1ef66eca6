using System.Numerics;

namespace Engine.Ui;

// How a component comes from its package, and the script table that may stand behind it.
public partial class GComponent
{
    List<(GObject Child, Vector2 Axes, Vector2 Room)>? leaders;
    bool constructed;

    /// <summary>The script table behind this component.</summary>
    public object? _peerTable { get; set; }

    /// <summary>A player of videos that belongs to this component; taken from the game's pool when first asked for.</summary>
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

    /// <returns>Whether the script table has such a function and it ended well.</returns>
    public bool CallLua(string funcName) => _peerTable != null && UIHost.Current.CallLua(this, funcName);

    /// <summary>Fills it with what the package describes.</summary>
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
        FollowLeaders();
    }

    /// <summary>All children are there; a kind of component finds its own among them.</summary>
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
            // A controller's page can be named like an attribute: state="idle".
            if (node.Has(controller.Name))
                controller.SelectedPage = node.Text(controller.Name);
        }
    }

    /// <summary>
    /// The component grows with this child, such as a text, in the directions that its "lead" names: "height" or
    /// "width height". Beyond the child stays as much room as was drawn.
    /// </summary>
    internal void AddLeader(GObject child, UINode node)
    {
        string[] directions = node.List("lead");
        var axes = new Vector2(directions.Contains("width") ? 1 : 0, directions.Contains("height") ? 1 : 0);
        (leaders ??= []).Add((child, axes, PackageItem!.Size - node.Point("at") - node.Point("size")));
    }

    /// <summary>Takes the size that they ask for now: see <see cref="Limit"/>.</summary>
    void FollowLeaders() => Size = Size;

    protected override Vector2 Limit(Vector2 wanted)
    {
        if (!constructed || leaders == null)
            return wanted;
        var size = Vector2.Zero;
        var led = Vector2.Zero;
        foreach (var (child, axes, room) in leaders)
        {
            if (!child.Shown)
                continue;
            size = Vector2.Max(size, (child.XY + child.Size + room) * axes);
            led = Vector2.Max(led, axes);
        }
        return size + wanted * (Vector2.One - led);
    }

    void ReleaseScripts()
    {
        UIHost.Current.ReleaseScripts(this);
        Destroyed?.Invoke(this);
        Destroyed = null;
        mediaPlayer = null;
    }
}
