/*
 * Creates a scroll pane's bars and keeps their place, length and opacity up to date. AddBars needs
 * the pane's type to be set; Fit then subtracts BarSizes from the view and calls PlaceBars, while
 * Measure calls RefreshBars. A bar that wasn't created stays null, and the other methods skip it.
 */
using System.Numerics;

namespace Engine.Ui;

public sealed partial class ScrollPane
{
    GScrollBar? verticalBar;
    GScrollBar? horizontalBar;
    ScrollBarDisplay display;

    /// <summary>
    /// Only bars in Visible mode take space from the view; in Auto mode they lie over the content.
    /// </summary>
    Vector2 BarSizes => display != ScrollBarDisplay.Visible ? Vector2.Zero
        : new Vector2(
            verticalBar is { Visible: true } ? verticalBar.Width : 0,
            horizontalBar is { Visible: true } ? horizontalBar.Height : 0);

    void AddBars(ScrollBarDisplay wanted, string vertical, string horizontal)
    {
        display = wanted == ScrollBarDisplay.Default ? UISettings.ScrollBarDisplay : wanted;
        if (display == ScrollBarDisplay.Hidden)
            return;
        if (Type != ScrollType.Horizontal)
            verticalBar = AddBar(vertical, isVertical: true);
        if (Type != ScrollType.Vertical)
            horizontalBar = AddBar(horizontal, isVertical: false);
        if (display == ScrollBarDisplay.Auto)
        {
            owner.On(UIEvent.RollOver).Add(_ => FadeBars(alpha: 1));
            owner.On(UIEvent.RollOut).Add(_ => FadeBars(alpha: 0));
            FadeBars(alpha: 0);
        }
    }

    GScrollBar? AddBar(string url, bool isVertical)
    {
        if (url.Length == 0)
            return null;
        string fullUrl = owner.PackageItem?.Owner.ToUrl(url) ?? url;
        if (UIPackage.CreateObjectFromUrl(fullUrl) is not GScrollBar bar)
        {
            Log.Error($"{url} isn't a scroll bar");
            return null;
        }
        bar.Attach(this, isVertical);
        owner.Outer.AddChild(bar.DisplayObject);
        return bar;
    }

    void PlaceBars()
    {
        var view = owner.ViewArea;
        if (verticalBar != null)
        {
            verticalBar.XY = new Vector2(view.Right - verticalBar.Width, view.Y);
            // Fit has already subtracted the horizontal bar from ViewHeight: if the area is 200
            // high and that bar takes 10, this one gets 190, so they don't overlap.
            verticalBar.Height = ViewHeight;
        }
        if (horizontalBar != null)
        {
            horizontalBar.XY = new Vector2(view.X, view.Bottom - horizontalBar.Height);
            horizontalBar.Width = ViewWidth;
        }
    }

    void RefreshBars()
    {
        var oldSizes = BarSizes;
        verticalBar?.ShowVisibleFraction(ContentHeight > 0 ? ViewHeight / ContentHeight : 1);
        horizontalBar?.ShowVisibleFraction(ContentWidth > 0 ? ViewWidth / ContentWidth : 1);
        // A bar that appears or disappears changes the space left for the content, so the view
        // must be fitted again.
        if (BarSizes != oldSizes)
            Fit();
    }

    void FadeBars(float alpha)
    {
        Fade(verticalBar);
        Fade(horizontalBar);

        void Fade(GScrollBar? bar)
        {
            if (bar == null)
                return;
            // A fade still running would also set the alpha, so it ends first. The new one starts
            // at the current alpha, so reversing halfway doesn't jump.
            GTween.KillAll(bar);
            GTween.To(bar.Alpha, alpha, 0.2f).SetTarget(bar).OnUpdate(tween => bar.Alpha = tween.Value);
        }
    }
}
