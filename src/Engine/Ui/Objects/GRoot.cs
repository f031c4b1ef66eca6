/*
 * Holds the single root object of the UI, scales it to the stage and orders its windows. The first
 * use of Instance creates it, connects it to stage resizing and pointer presses, and fits it at
 * once. Showing, hiding or raising a window changes the children first and then calls
 * AdjustModalLayer, which places the overlay according to the new order.
 */
using System.Numerics;

namespace Engine.Ui;

/// <summary>The parent of all windows. Its design size of 1280 x 720 is scaled to the window.</summary>
[ForScripts]
public sealed partial class GRoot : GComponent
{
    /// <summary>
    /// Assigned only after the constructor returns. Code that runs during construction must not
    /// read Instance, or it would start to construct another root.
    /// </summary>
    static GRoot? instance;

    GRoot()
    {
        Name = "GRoot";
        Opaque = false;
        modalLayer.Name = "ModalLayer";
        Stage.Instance.On(UIEvent.StageResized).Add(FitToStage);
        Stage.Instance.Pointer.Pressing += CloseOtherPopups;
        DisplayObject.HasOwnDrawCalls = true;
        Stage.Instance.AddChild(DisplayObject);
        FitToStage(null);
    }

    public static GRoot Instance => instance ??= new GRoot();

    /// <summary>The number of pixels per design unit.</summary>
    public static float ContentScaleFactor => Math.Min(
        Stage.Instance.Width / UISettings.DesignWidth, Stage.Instance.Height / UISettings.DesignHeight);

    /// <summary>
    /// The game's window manager can set this window and <see cref="BottomWindow"/>, to keep all others between them.
    /// </summary>
    public Window? TopWindow { get; set; }

    public Window? BottomWindow { get; set; }

    internal static void Close()
    {
        instance?.Dispose();
        instance = null;
    }

    public void ShowWindow(Window window)
    {
        // The host is told before the window becomes a child, and not again while it has a parent.
        if (window.Modal && window.Parent == null)
            UIHost.Current.BackdropShowing(window);
        AddChild(window);
        AdjustModalLayer();
        window.Opened();
    }

    public void HideWindowImmediately(Window window, bool dispose = false)
    {
        if (window.Parent == this)
        {
            RemoveChild(window);
            window.Closed();
        }
        AdjustModalLayer();
        if (dispose)
            window.Dispose();
    }

    /// <summary>Moves the window in front of all others.</summary>
    public void BringToFront(Window window)
    {
        // Finds the topmost window. Children in front of it that aren't windows stay in front.
        int top = ChildCount - 1;
        while (top >= 0 && GetChildAt(top) is not Window)
            top--;
        if (top < 0 || GetChildAt(top) == window || window.Parent != this)
            return;
        SetChildIndex(window, top);
        AdjustModalLayer();
        window.Raised();
    }

    public void CloseAllWindows()
    {
        // The copy is needed because hiding a window can change the children.
        foreach (var window in Children.OfType<Window>().ToArray())
            window.HideImmediately();
    }

    internal override void ContentMoved() { }

    void FitToStage(EventContext? context)
    {
        float factor = ContentScaleFactor;
        if (factor <= 0)
            return;
        SetScale(factor, factor);
        XY = new Vector2(Stage.Instance.OffsetX, 0);
        // At 2560 x 1080 without an offset, the factor is min(2, 1.5) = 1.5, and the size becomes
        // 1707 x 720.
        Size = new Vector2(
            MathF.Ceiling((Stage.Instance.Width - Stage.Instance.OffsetX * 2) / factor),
            MathF.Ceiling(Stage.Instance.Height / factor));
        Stage.Instance.RefillMeshes();
        AdjustModalLayer();
    }
}
