/*
 * Makes two optional buttons scroll a list by one visible page, along the direction in which its
 * pane scrolls.
 */
using Engine.Ui;

namespace Game;

/// <summary>Adds page buttons to lists.</summary>
[ForScripts]
public static class GListExtension
{
    /// <summary>Does nothing for lists that scroll in both directions.</summary>
    public static void EnablePageButton(this GList list, GButton? previous, GButton? next)
    {
        if (list.ScrollPane is not { Type: not ScrollType.Both } pane)
            return;
        // A horizontal pane 300 wide gets a step of 300. The size is read now, so call this again
        // after resizing the list.
        pane.ScrollStep = pane.Type == ScrollType.Horizontal ? pane.ViewWidth : pane.ViewHeight;
        previous?.OnClick.Set(_ => ScrollPage(pane, forward: false));
        next?.OnClick.Set(_ => ScrollPage(pane, forward: true));
    }

    static void ScrollPage(ScrollPane pane, bool forward)
    {
        // Panes that scroll both ways were refused earlier, so whatever isn't horizontal is
        // treated as vertical.
        if (pane.Type == ScrollType.Horizontal && forward)
            pane.ScrollRight(animated: true);
        else if (pane.Type == ScrollType.Horizontal)
            pane.ScrollLeft(animated: true);
        else if (forward)
            pane.ScrollDown(animated: true);
        else
            pane.ScrollUp(animated: true);
    }
}
