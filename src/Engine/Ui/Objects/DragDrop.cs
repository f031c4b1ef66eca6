namespace Engine.Ui;

/// <summary>
/// Carries something from one object to another: a picture follows the pointer, and who is under it gets "onDrop".
/// </summary>
[ForScripts]
public static class DragDrop
{
    static GLoader? agent;

    public static object? SourceData { get; private set; }

    /// <param name="icon">Address of the picture to show.</param>
    /// <param name="data">What the target gets.</param>
    public static void Start(GObject source, string icon, object? data, float size = 56)
    {
        Cancel();
        agent = UIObjectFactory.NewLoader();
        (agent.Touchable, agent.Fill, agent.Pivot, agent.PivotAsAnchor) = (false, LoaderFill.Fit, new(0.5f), true);
        SourceData = data;
        agent.SetSize(size, size);
        agent.Url = icon;
        source.Root.AddChild(agent);
        agent.XY = source.Root.GlobalToLocal(Stage.Instance.Pointer.Position);
        agent.On(UIEvent.DragEnd).Add(Drop);
        agent.StartDrag();
    }

    public static void Cancel()
    {
        agent?.Dispose();
        (agent, SourceData) = (null, null);
    }

    static void Drop(EventContext context)
    {
        object? data = SourceData;
        Cancel();
        Stage.Instance.Pointer.Refresh();
        Stage.Instance.Pointer.Target?.Bubble(UIEvent.Drop, data);
    }
}
