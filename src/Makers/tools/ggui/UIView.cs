namespace GGUI;

/// <summary>How a screen looks: a template of the content, in one of the layers that lie above each other.</summary>
/// <param name="mResName">The name of its template.</param>
public abstract class UIView(string mResName) : UISkin
{
    public string mResName { get; } = mResName;

    public string mLayer { get; protected init; } = "Layer_Dialog";

    /// <param name="bImmediate_">Not only when the frame ends.</param>
    public void Destroy(bool bImmediate_)
    {
        unbindComponent();
        if (bImmediate_)
            Skin?.DestroyNow();
        else
            Skin?.Destroy();
    }
}
