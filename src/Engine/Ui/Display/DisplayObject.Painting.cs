using Engine.Graphics;

namespace Engine.Ui;

// Draws objects to a texture first, to blur them or to use the texture.
public partial class DisplayObject
{
    /// <summary>
    /// The id with which the blur requests the texture. Callers of <see cref="EnterPaintingMode"/> must use other ids.
    /// </summary>
    const int FilterRequest = 0;

    /// <summary>The id with which round containers request the texture.</summary>
    private protected const int RoundRequest = -1;

    /// <summary>Leaves space for the blur and for decorations of windows, which extend beyond the object.</summary>
    const float FilterMargin = 48;

    /// <summary>The strength of the blur, from 0 to 1.</summary>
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

    /// <summary>Available from the next frame on. Its alpha is premultiplied.</summary>
    public Texture? PaintingTexture => painting?.Target;

    internal Painting? Painting => painting;

    /// <summary>Draws the object to a texture until all requests have been cancelled.</summary>
    /// <param name="margin">The area around the object that is included in the texture.</param>
    public void EnterPaintingMode(int requestorId, Margin margin = default)
    {
        if (painting == null)
        {
            painting = new Painting();
            HasOwnDrawCalls = true;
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
