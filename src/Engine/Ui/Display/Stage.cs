using System.Numerics;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Text;
using RawInput = Engine.Display.InputEvent;

namespace Engine.Ui;

/// <summary>The root of all that the UI shows, as large as the window. It hears the player and draws.</summary>
[ForScripts]
public sealed class Stage : Container
{
    static Stage? instance;
    static Camera? camera;
    static bool redraw = true;

    readonly DrawCalls list = new();

    /// <summary>An empty text: its version is that of all texts.</summary>
    readonly TextLayout letters = new();
    int lettersVersion;
    EventDispatcher? focus;
    CursorShape cursor;

    Stage()
    {
        Pointer = new PointerEvents(FindTarget, LastInput);
        SplitOff = true;
        Size = new Vector2(Screen.Width, Screen.Height);
        SetOnStage(true);
    }

    public static Stage Instance => instance ??= new Stage();

    /// <summary>Set while the game stands still; whoever has game time to count looks here.</summary>
    public static bool Paused { get; set; }

    /// <summary>
    /// On the scene object "Stage Camera", which owns the UI's sounds and all scene objects that belong to it. The stage
    /// draws by itself, so this camera only says how scene objects are seen that stand among windows.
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

    /// <summary>How far the UI begins from the screen's left, for screens with a cut-out.</summary>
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

    /// <summary>False where a click is meant for the scene behind the windows.</summary>
    public bool PointerOnUI => Pointer.Target != null && Pointer.Target != this;

    /// <summary>Who gets the keys.</summary>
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

    /// <summary>Ends the UI with everything in it; the next use of <see cref="Instance"/> begins a new one.</summary>
    public static void Close()
    {
        GRoot.Close();
        instance?.Dispose();
        instance = null;
        Paused = false;
    }

    /// <summary>Lets everything draw itself anew, after textures, letters or the size of the window changed.</summary>
    internal void RefillMeshes() => RefillMesh();

    /// <summary>Something looks different or moved.</summary>
    internal static void Redraw() => redraw = true;

    /// <summary>One frame: what the player did, then timers and tweens.</summary>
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
        Collect();

        // What stands among windows is never behind the world.
        if (list.Items.Length > 0)
            Screen.Gpu.Draw(DrawPass.Flat(null, Screen.Area) with { ClearDepth = true }, list.Items);
    }

    /// <summary>Draws all windows to a target as large as the screen, on nothing.</summary>
    public void DrawTo(Texture target)
    {
        Collect();
        Screen.Gpu.Draw(DrawPass.Flat(target, Screen.Area) with { ClearColor = Color.Clear }, list.Items);
    }

    void Collect()
    {
        Timers.Settle();

        // Letters that lost their places in the atlas, or fonts that changed.
        if (letters.Version != lettersVersion)
        {
            lettersVersion = letters.Version;
            RefillMeshes();
        }
        if (!redraw && !list.Live)
            return;
        redraw = false;
        Group!.Update();
        list.Clear();
        Group.Emit(list, Matrix3x2.Identity, null);
    }

    /// <summary>Left alone while it stays the same, as those who draw without windows may have their own.</summary>
    void ShowCursor()
    {
        var wanted = CursorShape.Arrow;
        for (var above = Pointer.Target; above != null; above = above.BubblesTo)
        {
            if (above is GObject { Cursor: { } shape })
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
                LastInput.Key = raw.Key;
                var writer = focus as IInputReceiver;
                if (writer != null && raw.Key != Key.Escape)
                    Keys.Take(raw.Key);
                if ((focus ?? this).Bubble(UIEvent.KeyDown, LastInput) && (focus as IInputReceiver)?.Hear(raw) != true)
                    KeyFocus.Hear(raw);

                // An earlier event of this frame has begun the writing. What the key itself has opened doesn't get its letter.
                if (raw.Text != null && writer != null && writer == focus)
                    Handle(new RawInput(InputKind.Text, Text: raw.Text) { Modifiers = raw.Modifiers });
                break;
            case InputKind.KeyUp:
                LastInput.Key = raw.Key;
                (focus ?? this).Bubble(UIEvent.KeyUp, LastInput);
                break;
            case InputKind.Text:
                LastInput.Character = raw.Text is { Length: > 0 } text ? text[0] : default;
                Recorder?.Invoke(focus ?? this, UIEvent.Typed, raw.Text, EventRoute.Direct);
                (focus as IInputReceiver)?.Hear(raw);
                break;
            case InputKind.Composing:
                (focus as IInputReceiver)?.Hear(raw);
                break;
            case InputKind.FocusLost:
                Pointer.Cancel();
                break;
        }
    }

    void SetPointer(in RawInput raw)
    {
        LastInput.X = raw.X;
        LastInput.Y = raw.Y;

        // The window counts left, middle, right from 1.
        if (raw.Kind != InputKind.PointerMove)
            LastInput.Button = raw.Code switch { 2 => 2, 3 => 1, _ => 0 };
    }
}

/// <summary>Takes keys and letters while it has the focus.</summary>
public interface IInputReceiver
{
    /// <returns>False when it has no use for it.</returns>
    bool Hear(in RawInput input);
}
