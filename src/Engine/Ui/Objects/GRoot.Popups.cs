using System.Numerics;
using Engine.Graphics;

namespace Engine.Ui;

[ForScripts]
public enum PopupDirection
{
    /// <summary>Below the owner, or above it if there is no space below.</summary>
    Auto,
    Up,
    Down,
}

// Popups, tooltips, the overlay behind modal windows, and the waiting indicator.
public sealed partial class GRoot
{
    /// <summary>How long the pointer must rest before a tooltip appears, in seconds.</summary>
    const float TooltipsDelay = 0.4f;

    readonly GGraph modalLayer = new();
    readonly List<(GObject Popup, GObject? Opener, Color? OverlayColor, bool OpenedByKey)> popups = [];

    /// <summary>The objects that lost the focus to the overlay. The latest one is on top.</summary>
    readonly Stack<GObject> unfocused = [];
    GComponent? tooltips;
    GComponent? waiting;

    /// <summary>The overlay behind modal windows.</summary>
    public GGraph ModalLayer => modalLayer;

    /// <summary>An image behind modal windows, for example a blurred screenshot. Optional.</summary>
    public GImage? ModalBackground
    {
        get;
        set
        {
            field?.RemoveFromParent();
            field = value;
            AdjustModalLayer();
        }
    }

    public bool HasAnyPopup => popups.Count > 0;

    public bool ModalWaiting => waiting?.Parent != null;

    /// <summary>Shows an object until the player clicks outside of it.</summary>
    /// <param name="target">The object next to which the popup opens. Null means at the pointer.</param>
    /// <param name="color">The colour of an overlay behind the popup.</param>
    public void ShowPopup(
        GObject popup, GObject? target = null, PopupDirection direction = PopupDirection.Auto, Color? color = null)
    {
        int popupWithTarget = popups.FindIndex(open => target != null && IsWithin(target, open.Popup));
        HidePopupsAbove(popupWithTarget);
        HideTooltips();
        UIHost.Current.PopupShowing(popup);
        var overlayColor = color is { A: > 0 } ? color : null;
        if (overlayColor != null)
            UIHost.Current.BackdropShowing(popup);
        popups.Add((popup, target, overlayColor, target != null && IsWithin(Stage.Instance.Focus, target)));
        AddChild(popup);
        AdjustModalLayer();
        if (popup is Window window)
            window.Opened();
        else
            PlacePopup(popup, target, direction);
    }

    /// <param name="popup">Null closes all popups.</param>
    /// <param name="keepOthers">Whether popups that were opened from this one stay open.</param>
    public void HidePopup(GObject? popup = null, bool keepOthers = false)
    {
        int index = popups.FindIndex(open => popup == null || open.Popup == popup);
        if (index < 0)
            return;
        if (!keepOthers)
        {
            HidePopupsAbove(index - 1);
            return;
        }
        ClosePopup(index);
        AdjustModalLayer();
    }

    public void ShowTooltips(string text)
    {
        HideTooltips();
        if (text.Length == 0 || UISettings.TooltipsWindow.Length == 0)
            return;
        if (tooltips is not { Disposed: false })
            tooltips = UIPackage.CreateObjectFromUrl(UISettings.TooltipsWindow) as GComponent;
        if (tooltips == null)
            return;
        tooltips.Touchable = false;
        ChangeTooltips(text);
        GTween.DelayedCall(TooltipsDelay, _ => OpenTooltips()).SetTarget(tooltips);
    }

    public void HideTooltips()
    {
        if (tooltips == null)
            return;
        GTween.KillAll(tooltips);
        tooltips.RemoveFromParent();
    }

    /// <summary>Changes the text of the tooltip, or hides it if there is none any more.</summary>
    internal void ChangeTooltips(string text)
    {
        if (text.Length == 0)
            HideTooltips();
        if (tooltips is not { Disposed: false })
            return;
        tooltips.Text = text;

        // Resize the tooltip to its text. The margins are equal on both sides.
        if (tooltips.GetChild("title") is { } title)
            tooltips.Size = title.Size + title.XY * 2;
    }

    /// <summary>Whether a popup is open that doesn't contain the object.</summary>
    internal bool IsBehindPopup(GObject part) => popups.Count > 0 && !IsWithin(part, popups[^1].Popup);

    /// <summary>Blocks all input until <see cref="CloseModalWait"/>.</summary>
    public void ShowModalWait(string title = "")
    {
        if (waiting is not { Disposed: false })
            waiting = UIPackage.CreateObjectFromUrl(UISettings.ModalWaiting) as GComponent ?? new GComponent();
        waiting.Size = Size;
        waiting.AddRelation(this, RelationType.Width);
        waiting.AddRelation(this, RelationType.Height);
        AddChild(waiting);
        SetModalWaitTitle(title);
    }

    public void SetModalWaitTitle(string title) => waiting?.GetChild("title")?.Text = title;

    public void CloseModalWait() => waiting?.RemoveFromParent();

    /// <summary>Closes the popups that were opened from a part of the window.</summary>
    internal void HidePopupsOf(Window window)
    {
        int first = popups.FindIndex(open => open.Opener != null && IsWithin(open.Opener, window));
        if (first >= 0)
            HidePopupsAbove(first - 1);
    }

    /// <summary>Moves the overlay behind the topmost visible window or popup that needs an overlay.</summary>
    internal void AdjustModalLayer()
    {
        var topmost = Children.LastOrDefault(child => child.Shown
            && (child is Window { Modal: true } || GetOverlayColor(child) != null));
        UpdateFocus(topmost);
        if (topmost == null)
        {
            modalLayer.RemoveFromParent();
            ModalBackground?.RemoveFromParent();
            UIHost.Current.BackdropHidden();
            return;
        }
        modalLayer.DrawRect(lineWidth: 0, lineColor: default, GetOverlayColor(topmost) ?? UISettings.ModalLayerColor);
        PlaceBehind(modalLayer, topmost);
        if (ModalBackground != null)
            PlaceBehind(ModalBackground, modalLayer);
        UIHost.Current.BackdropBelow(topmost);
    }

    /// <summary>
    /// Removes the focus from objects behind the overlay, and restores it after the overlay has moved or disappeared.
    /// </summary>
    void UpdateFocus(GObject? aboveOverlay)
    {
        if (Stage.Instance.Focus is GObject focused && IsBehindOverlay(focused))
        {
            unfocused.Push(focused);
            Stage.Instance.Focus = null;
        }
        while (Stage.Instance.Focus == null && unfocused.TryPeek(out var previous) && !IsBehindOverlay(previous))
        {
            unfocused.Pop();
            if (IsVisible(previous))
                previous.RequestFocus();
        }
        if (aboveOverlay == null)
            unfocused.Clear();

        bool IsBehindOverlay(GObject candidate) => aboveOverlay != null
            && Children.First(child => child == aboveOverlay || IsWithin(candidate, child)) != aboveOverlay;
    }

    bool IsVisible(GObject part)
    {
        for (var ancestor = part; ancestor.Shown; ancestor = ancestor.Parent)
        {
            if (ancestor.Parent == null)
                return ancestor == this;
        }
        return false;
    }

    /// <summary>Popups can also be disposed, or closed as windows.</summary>
    protected override void ChildRemoved(GObject child)
    {
        if (popups.RemoveAll(open => open.Popup == child) > 0)
            AdjustModalLayer();
    }

    Color? GetOverlayColor(GObject shown) => popups.Find(open => open.Popup == shown).OverlayColor;

    void PlaceBehind(GObject layer, GObject target)
    {
        var size = Stage.Instance.Size / ContentScaleFactor;
        layer.Size = new Vector2(MathF.Ceiling(size.X), MathF.Ceiling(size.Y));
        layer.XY = new Vector2(-Stage.Instance.OffsetX / ContentScaleFactor, 0);
        layer.RemoveFromParent();
        AddChildAt(layer, GetChildIndex(target));
    }

    void OpenTooltips()
    {
        AddChild(tooltips!);

        // The cursor must not cover the text.
        var at = GlobalToLocal(Stage.Instance.Pointer.Position) + new Vector2(12, 20);
        tooltips!.XY = KeepOnScreen(at, tooltips.Size);
    }

    void PlacePopup(GObject popup, GObject? target, PopupDirection direction)
    {
        var position = GlobalToLocal(Stage.Instance.Pointer.Position);
        if (target != null)
        {
            position = target.LocalToRoot(new Vector2(0, target.Height));
            float above = target.LocalToRoot(Vector2.Zero).Y - popup.Height;
            bool noRoom = position.Y + popup.Height > Height && above >= 0;
            if (direction == PopupDirection.Up || (direction == PopupDirection.Auto && noRoom))
                position.Y = above;
        }
        popup.XY = KeepOnScreen(position, popup.Size);
    }

    /// <summary>Returns the nearest position at which the whole area is on the screen.</summary>
    Vector2 KeepOnScreen(Vector2 position, Vector2 size)
    {
        position = Vector2.Max(Vector2.Zero, Vector2.Min(position, Size - size));
        return new Vector2(MathF.Round(position.X), MathF.Round(position.Y));
    }

    void HidePopupsAbove(int index)
    {
        for (int i = popups.Count - 1; i > index && i < popups.Count; i--)
            ClosePopup(i);
        AdjustModalLayer();
    }

    void ClosePopup(int index)
    {
        var (popup, opener, _, openedByKey) = popups[index];
        popups.RemoveAt(index);

        // If the player has opened the popup with the mouse, the keys control the game again.
        if (openedByKey && IsWithin(Stage.Instance.Focus, popup))
            opener?.RequestFocus();
        if (UIHost.Current.ClosePopup(popup))
            return;
        if (popup is Window window)
            window.Hide();
        else
            popup.RemoveFromParent();
    }

    /// <summary>
    /// Closes the popups that don't contain the pressed object. If the player pressed the object that opened a popup, the
    /// popup stays open, because that object closes it itself.
    /// </summary>
    void CloseOtherPopups(EventDispatcher? pressed)
    {
        HideTooltips();
        KeyFocus.PointerPressed(pressed);

        // The player clicked, so a button doesn't need to get the keyboard focus back. A click beside the window ends the typing behind it.
        if (unfocused.TryPeek(out var previous) && (previous is GButton || IsWithin(pressed, modalLayer)))
            unfocused.Clear();
        for (int i = popups.Count - 1; i >= 0; i--)
        {
            if (IsWithin(pressed, popups[i].Popup) || (popups[i].Opener != null && IsWithin(pressed, popups[i].Opener!)))
            {
                HidePopupsAbove(i);
                return;
            }
        }

        // The player pressed outside of all popups.
        HidePopupsAbove(-1);
    }

    /// <summary>Returns the window or popup in which arrow keys and Tab move the focus.</summary>
    internal GObject? FindKeyScope(GObject? focused)
    {
        for (int i = ChildCount - 1; i >= 0; i--)
        {
            var child = GetChildAt(i);
            if (child is Window { Modal: true } || IsWithin(focused, child) || popups.Exists(open => open.Popup == child))
                return child;
        }
        return null;
    }

    internal static bool IsWithin(EventDispatcher? inner, GObject outer)
    {
        while (inner != null && inner != outer)
            inner = inner.BubblesTo;
        return inner != null;
    }
}
