using Engine.Graphics;

namespace Engine.Ui;

/// <summary>Shows a texture: stretched, 9-sliced, tiled or partly filled.</summary>
[ForScripts]
public class ImageDisplay : DisplayObject
{
    /// <summary>The borders that aren't stretched.</summary>
    public Margin? Slice { get; set => Change(ref field, value); }

    public bool Tiled { get; set => Change(ref field, value); }

    public FillMethod FillMethod { get; set => Change(ref field, value); }

    public FillOrigin FillOrigin { get; set => Change(ref field, value); }

    public bool FillClockwise { get; set => Change(ref field, value); } = true;

    public float FillAmount { get; set => Change(ref field, value); } = 1;

    /// <summary>Draws an outline around the visible parts of the image. Null removes it.</summary>
    public void SetOutline(Color? color, float width = 1) =>
        Material = color is { } rim ? UIMaterials.Outline(rim, width) : null;

    /// <summary>Shows an image with the slicing or tiling that its package defines.</summary>
    public void Show(UITexture? texture, PackageItem? item = null)
    {
        Texture = texture;
        Slice = item?.Slice;
        Tiled = item?.Tiled ?? false;
    }

    protected override void FillMesh(Mesh into)
    {
        var area = new Rect(0, 0, Size.X, Size.Y);
        if (Texture?.Native == null || area.Width <= 0 || area.Height <= 0)
            return;
        if (FillMethod != FillMethod.None)
            into.AddFilled(Texture, area, FillMethod, FillOrigin, FillClockwise, FillAmount);
        else if (Slice is { } slice)
            into.AddSliced(Texture, area, slice);
        else if (Tiled)
            into.AddTiled(Texture, area);
        else
            into.AddPicture(Texture, area);
    }

    void Change<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        MarkMeshDirty();
    }
}
