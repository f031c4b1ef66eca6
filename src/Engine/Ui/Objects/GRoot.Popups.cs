using System.Numerics;
using Engine.Graphics;

namespace Engine.Ui;

/// <summary>On which side of its owner a popup opens.</summary>
[ForScripts]
public enum PopupDirection
{
    /// <summary>Below if there is room, else above.</summary>
    Auto,
    Up,
    Down,
}

// What lies above the windows: popups, hints, the shade behind modal windows, and the box to wait in front of.
public sealed partial class GRoot
{
    /// <summary>How long the pointer must rest before a hint appears.</summary>
    const float TooltipsDelay = 0.4f;

    readonly GGraph modalLayer = new();
    readonly List<(GObject Popup, GObject? Opener, Color? Shade)> popups = [];

    /// <summary>What had the keys when the shade came above it, the latest last.</summary>
    readonly Stack<GObject> interrupted = [];
    GComponent? tooltips;
    GComponent? waiting;

    /// <summary>The shade between a modal window and the rest.</summary>
    public GGraph ModalLayer => modalLayer;

    /// <summary>Shown instead of what lies behind a modal window, if the game gives one.</summary>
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

    /// <summary>Shows something until the player clicks elsewhere.</summary>
    /// <param name="target">Beside this object; null is at the pointer.</param>
    /// <param name="color">Darkens everything behind it.</param>
    public void ShowPopup(
        GObject popup, GObject? target = null, PopupDirection direction = PopupDirection.Auto, Color? color = null)
    {
        int opener = popups.FindIndex(open => target != null && IsWithin(target, open.Popup));
        HidePopupsAbove(opener);
        UIHost.Current.PopupShowing(popup);
        var shade = color is { A: > 0 } ? color : null;
        if (shade != null)
            UIHost.Current.BackdropShowing(popup);
        popups.Add((popup, target, shade));
        AddChild(popup);
        AdjustModalLayer();
        if (popup is Window window)
            window.Opened();
        else
            PlacePopup(popup, target, direction);
    }

    /// <param name="popup">Null is all popups.</param>
    /// <param name="alone">Those that it opened stay.</param>
    public void HidePopup(GObject? popup = null, bool alone = false)
    {
        int index = popups.FindIndex(open => popup == null || open.Popup == popup);
        if (index < 0)
            return;
        if (!alone)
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
        if (UISettings.TooltipsWindow.Length == 0)
            return;
        if (tooltips is not { Disposed: false })
            tooltips = UIPackage.CreateObjectFromUrl(UISettings.TooltipsWindow) as GComponent;
        if (tooltips == null)
            return;
        tooltips.Touchable = false;
        tooltips.Text = text;

        // The hint is as large as its text, with the same room on both sides.
        if (tooltips.GetChild("title") is { } title)
            tooltips.Size = title.Size + title.XY * 2;
        GTween.DelayedCall(TooltipsDelay, _ => OpenTooltips()).SetTarget(tooltips);
    }

    public void HideTooltips()
    {
        if (tooltips == null)
            return;
        GTween.KillAll(tooltips);
        tooltips.RemoveFromParent();
    }

    /// <summary>Keeps the player from everything until <see cref="CloseModalWait"/>.</summary>
    public void ShowModalWait(string title = "")
    {
        if (waiting is not { Disposed: false })
            waiting = UIPackage.CreateObjectFromUrl(UISettings.ModalWaiting) as GComponent ?? new GComponent();
        waiting.Size = Size;
        if (waiting.Parent == null)
            waiting.AddRelation(this, RelationType.Width);
        AddChild(waiting);
        SetModalWaitTitle(title);
    }

    public void SetModalWaitTitle(string title) => waiting?.GetChild("title")?.Text = title;

    public void CloseModalWait() => waiting?.RemoveFromParent();

    /// <summary>Puts the shade right below the highest object that is seen and wants one.</summary>
    internal void AdjustModalLayer()
    {
        var above = Children.LastOrDefault(child => child.Shown && (child is Window { Modal: true } || ShadeOf(child) != null));
        KeepKeysAbove(above);
        if (above == null)
        {
            modalLayer.RemoveFromParent();
            ModalBackground?.RemoveFromParent();
            UIHost.Current.BackdropHidden();
            return;
        }
        modalLayer.DrawRect(0, default, ShadeOf(above) ?? UISettings.ModalLayerColor);
        PutBelow(modalLayer, above);
        if (ModalBackground != null)
            PutBelow(ModalBackground, modalLayer);
        UIHost.Current.BackdropBelow(above);
    }

    /// <summary>Nobody writes or clicks behind the shade. When it is gone, the keys go on where they were.</summary>
    void KeepKeysAbove(GObject? shaded)
    {
        if (Stage.Instance.Focus is GObject focused && IsBelow(focused))
        {
            interrupted.Push(focused);
            Stage.Instance.Focus = null;
        }
        while (Stage.Instance.Focus == null && interrupted.TryPeek(out var before) && !IsBelow(before))
        {
            interrupted.Pop();
            if (IsWithin(before, this))
                before.RequestFocus();
        }
        if (shaded == null)
            interrupted.Clear();

        bool IsBelow(GObject keys) => shaded != null && Children.First(child => child == shaded || IsWithin(keys, child)) != shaded;
    }

    Color? ShadeOf(GObject shown) => popups.Find(open => open.Popup == shown).Shade;

    void PutBelow(GObject layer, GObject above)
    {
        var size = Stage.Instance.Size / ContentScaleFactor;
        layer.Size = new Vector2(MathF.Ceiling(size.X), MathF.Ceiling(size.Y));
        layer.XY = new Vector2(-Stage.Instance.OffsetX / ContentScaleFactor, 0);
        layer.RemoveFromParent();
        AddChildAt(layer, GetChildIndex(above));
    }

    void OpenTooltips()
    {
        AddChild(tooltips!);
        var at = GlobalToLocal(Stage.Instance.Pointer.Position) + new Vector2(12, 20);
        tooltips!.XY = Keep(at, tooltips.Size);
    }

    void PlacePopup(GObject popup, GObject? target, PopupDirection direction)
    {
        var place = GlobalToLocal(Stage.Instance.Pointer.Position);
        if (target != null)
        {
            place = target.LocalToRoot(new Vector2(0, target.Height));
            float above = target.LocalToRoot(Vector2.Zero).Y - popup.Height;
            bool noRoom = place.Y + popup.Height > Height && above >= 0;
            if (direction == PopupDirection.Up || (direction == PopupDirection.Auto && noRoom))
                place.Y = above;
        }
        popup.XY = Keep(place, popup.Size);
    }

    /// <summary>The nearest place where all of it is on the screen.</summary>
    Vector2 Keep(Vector2 place, Vector2 size)
    {
        place = Vector2.Max(Vector2.Zero, Vector2.Min(place, Size - size));
        return new Vector2(MathF.Round(place.X), MathF.Round(place.Y));
    }

    void HidePopupsAbove(int index)
    {
        for (int i = popups.Count - 1; i > index && i < popups.Count; i--)
            ClosePopup(i);
        AdjustModalLayer();
    }

    void ClosePopup(int index)
    {
        var (popup, opener, _) = popups[index];
        popups.RemoveAt(index);

        // Keys go on where they were before it opened.
        if (opener != null && IsWithin(Stage.Instance.Focus, popup))
            opener.RequestFocus();
        if (UIHost.Current.ClosePopup(popup))
            return;
        if (popup is Window window)
            window.Hide();
        else
            popup.RemoveFromParent();
    }

    /// <summary>A press closes all popups that it isn't in; the one who opened a popup closes it himself.</summary>
    void CloseOtherPopups(EventDispatcher? pressed)
    {
        HideTooltips();
        KeyFocus.Pressed(pressed);

        // Who clicks goes on with the pointer.
        if (interrupted.TryPeek(out var before) && before is GButton)
            interrupted.Clear();
        for (int i = popups.Count - 1; i >= 0; i--)
        {
            if (IsWithin(pressed, popups[i].Popup) || (popups[i].Opener != null && IsWithin(pressed, popups[i].Opener!)))
            {
                HidePopupsAbove(i);
                return;
            }
        }
        HidePopupsAbove(-1);
    }

    /// <summary>The window or popup in which keys lead from button to button.</summary>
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
