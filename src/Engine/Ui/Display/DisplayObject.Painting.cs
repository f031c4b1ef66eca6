using Engine.Graphics;

namespace Engine.Ui;

// Being drawn into a picture of its own first: to keep that picture, or to blur it.
public partial class DisplayObject
{
    /// <summary>Requests of filters; callers choose numbers of their own.</summary>
    const int FilterRequest = 0;

    private protected const int RoundRequest = -1;

    /// <summary>A blurred picture reaches this far beyond its object, as do the ornaments of windows.</summary>
    const float FilterMargin = 48;

    /// <summary>How blurred it is, from 0 to 1.</summary>
    public float BlurSize
    {
        get;
        set
        {
            field = value;
            if (value > 0)
                EnterPaintingMode(FilterRequest, new Margin(FilterMargin, FilterMargin, FilterMargin, FilterMargin));
            else
                LeavePaintingMode(FilterRequest);
            painting?.BlurSize = value;
            Stage.Redraw();
        }
    }

    /// <summary>The picture it is drawn into, from the next frame on; colours are multiplied with their alpha.</summary>
    public Texture? PaintingTexture => painting?.Target;

    internal Painting? Painting => painting;

    /// <summary>Draws it into a picture, until all who asked for that have left again.</summary>
    /// <param name="margin">What lies outside of the object and belongs to the picture.</param>
    public void EnterPaintingMode(int requestorId, Margin margin = default)
    {
        if (painting == null)
        {
            painting = new Painting();
            SplitOff = true;
        }
        painting.Requestors.Add(requestorId);
        painting.Margin = margin;
        Stage.Redraw();
    }

    public void LeavePaintingMode(int requestorId)
    {
        if (painting == null || !painting.Requestors.Remove(requestorId) || painting.Requestors.Count > 0)
            return;
        painting.Dispose();
        painting = null;
        Stage.Redraw();
    }
}
