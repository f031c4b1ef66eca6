namespace GGUI;

/// <summary>The appearance of a screen: a template and the layer in which it is shown.</summary>
/// <param name="mResName">The name of the template.</param>
public abstract class UIView(string mResName) : UISkin
{
    public string mResName { get; } = mResName;

    public string mLayer { get; protected init; } = "Layer_Dialog";

    /// <param name="bImmediate_">Whether to destroy the view now instead of at the end of the frame.</param>
    public void Destroy(bool bImmediate_)
    {
        unbindComponent();
        if (bImmediate_)
            Skin?.DestroyNow();
        else
            Skin?.Destroy();
    }
}
