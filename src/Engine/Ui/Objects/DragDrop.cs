namespace Engine.Ui;

/// <summary>
/// Drag and drop of data. An icon follows the pointer, and the object under the pointer receives "onDrop".
/// </summary>
[ForScripts]
public static class DragDrop
{
    static GLoader? dragIcon;

    public static object? SourceData { get; private set; }

    /// <param name="icon">The URL of the icon.</param>
    /// <param name="data">The data for the object that receives "onDrop".</param>
    public static void Start(GObject source, string icon, object? data, float size = 56)
    {
        Cancel();
        dragIcon = UIObjectFactory.NewLoader();
        (dragIcon.Touchable, dragIcon.Fill) = (false, LoaderFill.Fit);
        (dragIcon.Pivot, dragIcon.PivotAsAnchor) = (new(0.5f), true);
        SourceData = data;
        dragIcon.SetSize(size, size);
        dragIcon.Url = icon;
        source.Root.AddChild(dragIcon);
        dragIcon.XY = source.Root.GlobalToLocal(Stage.Instance.Pointer.Position);
        dragIcon.On(UIEvent.DragEnd).Add(Drop);
        dragIcon.StartDrag();
    }

    public static void Cancel()
    {
        dragIcon?.Dispose();
        (dragIcon, SourceData) = (null, null);
    }

    static void Drop(EventContext context)
    {
        object? data = SourceData;
        Cancel();
        Stage.Instance.Pointer.Refresh();
        Stage.Instance.Pointer.Target?.Bubble(UIEvent.Drop, data);
    }
}
