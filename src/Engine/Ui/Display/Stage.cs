using System.Numerics;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Text;
using RawInput = Engine.Display.InputEvent;

namespace Engine.Ui;

/// <summary>The root of the UI, as large as the window. Handles input and draws the UI.</summary>
[ForScripts]
public sealed class Stage : Container
{
    /// <summary>The window's number for the right mouse button. 1 is the left one.</summary>
    const int RightButton = 3;

    static Stage? instance;
    static Camera? camera;
    static bool redraw = true;

    readonly DrawCalls list = new();

    /// <summary>
    /// Serves to notice changes of the fonts or the glyph atlas. Nothing else changes the version of an empty text.
    /// </summary>
    readonly TextLayout emptyText = new();
    int textVersion;
    EventDispatcher? focus;
    CursorShape cursor;

    Stage()
    {
        Pointer = new PointerEvents(FindTarget, LastInput);
        HasOwnDrawCalls = true;
        Size = new Vector2(Screen.Width, Screen.Height);
        SetOnStage(true);
    }

    public static Stage Instance => instance ??= new Stage();

    /// <summary>Whether the game is paused. Code that measures game time has to check this.</summary>
    public static bool Paused { get; set; }

    /// <summary>
    /// The camera that defines how scene objects between windows are seen. The stage itself doesn't need it for drawing. Its
    /// object "Stage Camera" is the parent of the UI's sounds and scene objects.
    /// </summary>
    public static Camera Camera
    {
        get
        {
            if (camera is { Alive: true })
                return camera;
            var created = new SceneObject("Stage Camera") { Persistent = true, Layer = Layers.UI };
            return camera = (Camera)created.Add(new Camera { Enabled = false });
        }
    }

    public static SceneObject CameraObject => Camera.Object;

    public float Width => Size.X;

    public float Height => Size.Y;

    /// <summary>The distance from the left edge of the screen to the UI, for screens with a notch.</summary>
    public int OffsetX
    {
        get;
        set
        {
            field = value;
            Dispatch(UIEvent.StageResized);
        }
    }

    public PointerEvents Pointer { get; }

    public Ui.InputEvent LastInput { get; } = new();

    /// <summary>Whether the pointer is over the UI. Otherwise, clicks are meant for the scene.</summary>
    public bool PointerOnUI => Pointer.Target != null && Pointer.Target != this;

    /// <summary>The object that receives key events.</summary>
    public EventDispatcher? Focus
    {
        get => focus;
        set
        {
            if (focus == value)
                return;
            var old = focus;
            focus = value;
            old?.Dispatch(UIEvent.FocusOut, value);
            if (focus == value)
                value?.Dispatch(UIEvent.FocusIn, old);
        }
    }

    /// <summary>Disposes the whole UI. <see cref="Instance"/> then creates a new one.</summary>
    public static void Close()
    {
        GRoot.Close();
        instance?.Dispose();
        instance = null;
        Paused = false;
    }

    /// <summary>Fills all meshes again, because textures, fonts or the window's size changed.</summary>
    internal void RefillMeshes() => MarkAllMeshesDirty();

    /// <summary>Requests new draw calls for the next frame.</summary>
    internal static void Redraw() => redraw = true;

    /// <summary>Handles the frame's input, then updates timers and tweens.</summary>
    internal void Frame(ReadOnlySpan<RawInput> events)
    {
        Resize();
        foreach (ref readonly var input in events)
            Handle(input);
        if (redraw)
            Pointer.Refresh();
        ShowCursor();
        Timers.Update(Clock.UnscaledFrameTime);
        GTween.Update(Clock.UnscaledFrameTime);
    }

    internal void Draw()
    {
        // Objects may have moved under the pointer while it rested, for example when a list was scrolled or filled again.
        Timers.RunPending();
        if (redraw)
            Pointer.Refresh();
        Collect();

        if (list.Items.Length > 0)
            Screen.Gpu.Draw(DrawPass.Flat(target: null, Screen.Area), list.Items);
    }

    /// <summary>Draws the UI to a texture as large as the screen, with a transparent background.</summary>
    public void DrawTo(Texture target)
    {
        Collect();
        Screen.Gpu.Draw(DrawPass.Flat(target, Screen.Area) with { ClearColor = Color.Clear }, list.Items);
    }

    void Collect()
    {
        Timers.RunPending();

        // The glyph atlas was rebuilt, or the fonts changed.
        if (emptyText.Version != textVersion)
        {
            textVersion = emptyText.Version;
            RefillMeshes();
        }
        if (!redraw && !list.Live)
            return;
        redraw = false;
        Group!.Update();
        list.Clear();
        Group.Emit(list, Matrix3x2.Identity, clip: null);
    }

    /// <summary>
    /// Sets the cursor only when it changes. Otherwise, a cursor set by other code would disappear in the next frame.
    /// </summary>
    void ShowCursor()
    {
        var wanted = CursorShape.Arrow;
        for (var ancestor = Pointer.Target; ancestor != null; ancestor = ancestor.BubblesTo)
        {
            if (ancestor is GObject { Cursor: { } shape })
            {
                wanted = shape;
                break;
            }
        }
        if (cursor != wanted)
            Screen.Window.Cursor = cursor = wanted;
    }

    void Resize()
    {
        var size = new Vector2(Screen.Width, Screen.Height);
        if (Size == size)
            return;
        Size = size;
        Dispatch(UIEvent.StageResized);
    }

    EventDispatcher? FindTarget(Vector2 point) => HitTest(point) ?? this;

    void Handle(in RawInput raw)
    {
        // Players use the other mouse buttons in other programs, for example to talk. They must not click here.
        if (raw is { Kind: InputKind.PointerDown or InputKind.PointerUp, Code: 2 or > RightButton })
            return;
        LastInput.Modifiers = raw.Modifiers;
        switch (raw.Kind)
        {
            case InputKind.PointerMove:
                SetPointer(raw);
                Pointer.Move(LastInput.Position);
                break;
            case InputKind.PointerDown:
                SetPointer(raw);
                LastInput.ClickCount = raw.Clicks;
                if (Dispatch(UIEvent.Press, LastInput))
                    Pointer.Press(LastInput.Position);
                break;
            case InputKind.PointerUp:
                SetPointer(raw);
                Pointer.Release(LastInput.Position);
                break;
            case InputKind.Wheel:
                LastInput.Wheel = -raw.Y;
                Pointer.Target?.Bubble(UIEvent.MouseWheel, LastInput);
                break;
            case InputKind.KeyDown:
                (LastInput.Key, LastInput.ClickCount) = (raw.Key, 0);
                var focused = focus;
                var receiver = focused as IInputReceiver;
                if (receiver != null && raw.Key != Key.Escape)
                    Keys.Take(raw.Key);

                // A key that moves the focus has no other effect. Otherwise, the key that opens a text field would also submit its
                // text or type into it.
                if ((focused ?? this).Bubble(UIEvent.KeyDown, LastInput) && focused == focus && receiver?.Handle(raw) != true)
                    KeyFocus.Handle(raw);
                if (raw.Text != null && receiver != null && focused == focus)
                    Handle(new RawInput(InputKind.Text, Text: raw.Text) { Modifiers = raw.Modifiers });
                break;
            case InputKind.KeyUp:
                LastInput.Key = raw.Key;
                (focus ?? this).Bubble(UIEvent.KeyUp, LastInput);
                break;
            case InputKind.Text:
                LastInput.Character = raw.Text is { Length: > 0 } text ? text[0] : default;
                Recorder?.Invoke(focus ?? this, UIEvent.Typed, raw.Text, EventRoute.Direct);
                (focus as IInputReceiver)?.Handle(raw);
                break;
            case InputKind.Composing:
                (focus as IInputReceiver)?.Handle(raw);
                break;
            case InputKind.FocusLost:
                Dispatch(UIEvent.ProgramLeft);
                DragDrop.Cancel();
                Pointer.Cancel();
                break;
        }
    }

    void SetPointer(in RawInput raw)
    {
        LastInput.X = raw.X;
        LastInput.Y = raw.Y;

        if (raw.Kind != InputKind.PointerMove)
            LastInput.Button = raw.Code == RightButton ? 1 : 0;
    }
}

/// <summary>An object that handles key and text input while it has the focus.</summary>
public interface IInputReceiver
{
    /// <returns>False if the input wasn't handled.</returns>
    bool Handle(in RawInput input);
}
