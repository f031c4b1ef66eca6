/*
 * Joins a text editor, which holds the text, caret and selection, to a display that draws them and
 * to the UI's events. Keys arrive through Handle, touches through PlaceCaret and Select; they
 * change the editor, then call Refresh to redraw from its state. Gaining the focus turns on the
 * window's text input and the blinking caret, and losing it undoes both. While the editor shows
 * nothing, the layout holds the prompt instead, so positions in the layout are then not positions
 * in the text.
 */
using Engine.Display;
using Engine.Graphics;
using Engine.Text;
using RawInput = Engine.Display.InputEvent;

namespace Engine.Ui;

/// <summary>
/// A text field for input. While it has the focus, its parent's controller "focus" is on the page "on", and otherwise on
/// "off".
/// </summary>
[ForScripts]
public class GTextInput : GTextField, IInputReceiver
{
    /// <summary>How long the blinking caret is visible or hidden, in seconds.</summary>
    const float BlinkTime = 0.53f;

    readonly InputDisplay display;
    readonly Action<object?> blink;
    string promptText = "";

    public GTextInput() : this(new InputDisplay(new TextDisplay()))
    {
    }

    /// <summary>
    /// Takes the display as a parameter because the base constructor needs both it and its text,
    /// and the field must keep the same instance.
    /// </summary>
    GTextInput(InputDisplay display) : base(display.Text, display)
    {
        this.display = display;
        // Kept in a field because Timers.Remove must get the same delegate that ShowCaret passed
        // to Timers.Add.
        blink = _ => display.CaretVisible = !display.CaretVisible;
        display.CaretVisible = false;
        AutoSize = AutoSize.None;
        Editor.ReadClipboard = () => Screen.Window.Clipboard;
        Editor.WriteClipboard = text => Screen.Window.Clipboard = text;
        Editor.Changed += TextEdited;
        OnTouchBegin.Add(PlaceCaret);
        On(UIEvent.TouchMove).Add(Select);
        On(UIEvent.FocusIn).Add(BeginInput);
        On(UIEvent.FocusOut).Add(EndInput);
        Cursor = CursorShape.Text;
    }

    public TextEditor Editor { get; } = new();

    public override string Text
    {
        get => Editor.Text;
        set
        {
            TextAssigned();
            Editor.SetText(value ?? "");
            Refresh();
        }
    }

    /// <summary>Shown while the field is empty.</summary>
    public string PromptText
    {
        get => promptText;
        set
        {
            promptText = value;
            if (resetPromptTextLanguage)
                UIHost.Current.ResetPromptText(this);
            // The flag holds for one assignment. After a translated prompt was set with false, the
            // next ordinary assignment calls ResetPromptText again.
            resetPromptTextLanguage = true;
            Refresh();
        }
    }

    /// <summary>
    /// Whether the next assignment of <see cref="PromptText"/> ends the prompt's automatic translation. The localization sets this to
    /// false before it assigns a translated prompt.
    /// </summary>
    public bool resetPromptTextLanguage { get; set; } = true;

    public Color PromptColor { get; set; } = new(0.56f, 0.42f, 0.34f);

    public Color SelectionColor { get; set; } = new(0.94f, 0.63f, 0.24f, 0.45f);

    public bool Password
    {
        get => Editor.Password;
        set
        {
            Editor.Password = value;
            Refresh();
        }
    }

    public int MaxLength { get => Editor.MaxLength; set => Editor.MaxLength = value; }

    /// <summary>A regular expression that each character must match.</summary>
    public string? Restrict { get => Editor.Restrict; set => Editor.Restrict = value; }

    public bool Editable { get; set; } = true;

    public bool HasFocus => Stage.Instance.Focus == this;

    public EventListener OnChanged => On(UIEvent.Changed);

    /// <summary>Raised when the player presses Enter in a single-line field.</summary>
    public EventListener OnSubmit => On(UIEvent.Submit);

    public void SelectAll()
    {
        Editor.SelectAll();
        Refresh();
    }

    bool IInputReceiver.Handle(in RawInput input)
    {
        if (!Editable)
            return false;
        // The editor comes first, so Enter submits only if the editor left it unused. Returning
        // false leaves the input to the caller.
        if (Editor.Handle(input, Layout))
        {
            Refresh();
            ShowCaret();
            return true;
        }

        // While Enter is held down, its event repeats. Clicks is 0 only when the key is first pressed.
        if (input is not { Kind: InputKind.KeyDown, Key: Key.Enter, Clicks: 0 })
            return false;
        Bubble(UIEvent.Submit);
        return true;
    }

    public override void Read(UINode node)
    {
        Editor.Multiline = node.Flag("multiline");
        SingleLine = !Editor.Multiline;
        Password = node.Flag("password");
        MaxLength = (int)node.Number("maxLength");
        Restrict = node.Has("restrict") ? node.Text("restrict") : null;
        PromptColor = node.Color("promptColor", PromptColor);
        base.Read(node);
        if (!node.Has("prompt"))
            return;
        PromptText = node.Text("prompt");
        // Must follow the assignment above, which normally calls ResetPromptText and would end a
        // translation that was set up earlier.
        UIHost.Current.TranslatePackagePrompt(this);
    }

    public override void Dispose()
    {
        Timers.Remove(blink);
        base.Dispose();
    }

    protected override void UpdateLayout(string shown)
    {
        // Ignores the parameter and tests what the editor shows. The prompt gets a copy of the
        // format, so its colour doesn't leak into the real text.
        bool prompting = Editor.Shown.Length == 0 && promptText.Length > 0;
        Layout.SetText(
            prompting ? promptText : Editor.Shown, prompting ? TextFormat with { Color = PromptColor } : TextFormat);
    }

    protected override void Refresh()
    {
        base.Refresh();
        // The display gets the caret and selection here, so code that moves either must call
        // Refresh afterwards.
        display.Refresh(Editor, Size, Color, SelectionColor);
    }

    void TextEdited() => Dispatch(UIEvent.Changed);

    void PlaceCaret(EventContext context)
    {
        // Comes before ShowCaret, which does nothing without the focus.
        RequestFocus();
        context.CaptureTouch();
        int index = FindIndex(context);
        if (context.InputEvent.ClickCount == 2)
            Editor.SelectWord(index);
        else if (context.InputEvent.ClickCount > 2)
            Editor.SelectAll();
        else
            Editor.MoveTo(index, select: context.InputEvent.Shift);
        Refresh();
        ShowCaret();
    }

    void Select(EventContext context)
    {
        var pointer = Stage.Instance.Pointer;
        // After a double or triple click, dragging is ignored, or it would replace the selected
        // word or text with a range up to the pointer.
        if (!pointer.Down || !pointer.Monitors.Contains(this) || context.InputEvent.ClickCount > 1)
            return;
        Editor.MoveTo(FindIndex(context), select: true);
        Refresh();
    }

    /// <summary>
    /// Converts a position in the shown text to one in the real text. With the prompt "Name" and no
    /// text, a click after "Nam" would give 3 in the layout, but the only valid index is 0.
    /// </summary>
    int FindIndex(EventContext context) =>
        Editor.Shown.Length == 0
            ? 0
            : Editor.FromShown(Layout.IndexAt(display.Text.GlobalToLocal(context.InputEvent.Position)));

    void BeginInput(EventContext context)
    {
        var area = new Rect(0, 0, Width, Height).Transform(display.ToScreen());
        Parent?.GetController("focus")?.SelectedPage = "on";
        Screen.Window.SetTextInput(on: true, new Box((int)area.X, (int)area.Y, (int)area.Width, (int)area.Height));
        ShowCaret();
    }

    void EndInput(EventContext context)
    {
        Parent?.GetController("focus")?.SelectedPage = "off";
        Screen.Window.SetTextInput(on: false);
        Timers.Remove(blink);
        display.CaretVisible = false;
        // Drops an unfinished composition, then moves the caret to where it already is, without
        // selecting, to clear the selection.
        Editor.Compose("", caret: 0);
        Editor.MoveTo(Editor.Caret);
        Refresh();
    }

    void ShowCaret()
    {
        // Without this check, a field that isn't focused could start blinking, and no FocusOut
        // would follow to stop it.
        if (!HasFocus)
            return;
        display.CaretVisible = true;
        // The caret shows at once, hides after 0.53 seconds and shows again after 1.06.
        Timers.Add(BlinkTime, repeat: 0, blink);
    }

    internal override void FocusByKey()
    {
        base.FocusByKey();
        SelectAll();
    }
}
