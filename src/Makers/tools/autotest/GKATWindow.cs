using System.Numerics;
using Engine.Display;
using Engine.Graphics;
using Engine.Text;
using Engine.Ui;
using RawInput = Engine.Display.InputEvent;

namespace Game;

/// <summary>
/// The window of the test recorder (GKAT), which opens with F12. It switches between recording and replay, and shows the list of
/// recordings.
/// </summary>
/// <remarks>
/// It is above all windows of the game, and handles input by itself, because the game receives only recorded input during a
/// replay.
/// </remarks>
public sealed class GKATWindow : GComponent
{
    const float ButtonWidth = 80;
    const float ButtonHeight = 40;
    const float RowWidth = 250;
    const float RowHeight = 25;
    const int Rows = 16;
    const float ShowErrorInfoTime = 2.5f;

    static readonly Color green = new(0.2f, 0.6f, 0.25f);
    static readonly Color red = new(0.65f, 0.2f, 0.15f);
    static readonly Color grey = new(0.25f, 0.25f, 0.25f);

    static readonly Dictionary<ErrorCode, string> errors = new()
    {
        [ErrorCode.Unknow] = "未知错误", // unknown error
        [ErrorCode.NoSelectFile] = "未选中要删除的文件", // no recording is chosen
        [ErrorCode.ContainSimulatingFile] = "包含了当前正在模拟的文件", // a chosen recording is being played
    };

    readonly GTextField error = new() { TextFormat = TextStyle.Default with { Size = 30, Color = red } };
    readonly GKATManager manager;
    readonly List<(Rect Area, Action Press)> buttons = [];
    readonly HashSet<string> chosen;

    /// <summary>The index of the first visible recording. The mouse wheel changes it.</summary>
    int top;

    public GKATWindow(GKATManager manager)
    {
        this.manager = manager;
        chosen = [.. manager.Chosen];
        Visible = false;
        Touchable = !IsReplaying;
        Size = new Vector2(260, 0);
        Stage.Instance.AddChild(DisplayObject);
        Stage.Instance.AddChild(error.DisplayObject);
    }

    bool IsReplaying => manager.GetState;

    List<string> Selected => GKATManager.FindRecordings().FindAll(chosen.Contains);

    /// <summary>Handles the input of a frame.</summary>
    public void HandleInput(ReadOnlySpan<RawInput> inputs)
    {
        foreach (ref readonly var input in inputs)
        {
            var at = new Vector2(input.X, input.Y);

            // Clicks is 0 only when the key is first pressed, not while it is held down.
            if (input is { Kind: InputKind.KeyDown, Key: Key.F12, Clicks: 0 })
                Visible = !Visible;
            else if (Visible && input is { Kind: InputKind.PointerDown, Code: 1 })
                buttons.Find(button => button.Area.Contains(at)).Press?.Invoke();
            else if (Visible && input.Kind == InputKind.Wheel)
                top -= MathF.Sign(input.Y);
            else
                continue;
            Draw();
        }
    }

    void Draw()
    {
        RemoveChildren(dispose: true);
        buttons.Clear();
        var recordings = GKATManager.FindRecordings();
        AddButton(0, 10, "Recode", IsReplaying ? red : green, () => Switch(toReplay: false));
        AddButton(1, 10, "Simulate", IsReplaying ? green : red, () => Switch(toReplay: true));
        AddButton(2, 10, "Delete", grey, Delete);
        float y = 60;
        top = Math.Clamp(top, 0, Math.Max(0, recordings.Count - Rows));
        foreach (string file in recordings.Skip(top).Take(Rows))
        {
            string mark = chosen.Contains(file) ? "[x] " : "[  ] ";
            AddField(new Rect(5, y, RowWidth, RowHeight), mark + Path.GetFileName(file), file == manager.CurrentFile ? green : grey, () =>
            {
                if (!chosen.Remove(file))
                    chosen.Add(file);
            });
            y += RowHeight;
        }
        y += 10;
        AddButton(0, y, "PlayOnce", manager.Mode == SimulateMode.Once ? green : red, () => manager.Mode = SimulateMode.Once);
        AddButton(1, y, "PlayLoop", manager.Mode == SimulateMode.Loop ? green : red, () => manager.Mode = SimulateMode.Loop);
        if (IsReplaying)
            AddButton(2, y, "PlayStop", grey, () => manager.SaveAndQuit(Selected));
        Height = y + ButtonHeight + 10;
    }

    void Switch(bool toReplay)
    {
        if (IsReplaying != toReplay)
            manager.ChangeState(Selected);
    }

    void Delete()
    {
        var error = manager.DeleteFile(Selected);
        if (error != ErrorCode.None)
            ShowError(errors[error]);
    }

    /// <summary>Shows an error in the middle of the screen, and fades it out.</summary>
    void ShowError(string text)
    {
        error.Text = text;
        error.XY = (new Vector2(Stage.Instance.Width, Stage.Instance.Height) - error.Size) / 2;
        GTween.KillAll(error);
        GTween.To(1, 0, ShowErrorInfoTime).SetEase(Ease.Linear).SetTarget(error).OnUpdate(tween => error.Alpha = tween.Value);
    }

    void AddButton(int column, float y, string title, Color color, Action press) =>
        AddField(new Rect(5 + 85 * column, y, ButtonWidth, ButtonHeight), title, color, press);

    void AddField(Rect area, string title, Color color, Action press)
    {
        buttons.Add((area, press));
        var ground = new GGraph { XY = area.Position, Size = area.Size };
        ground.DrawRect(1, Color.Black, color);
        AddChild(ground);
        AddChild(new GTextField
        {
            AutoSize = AutoSize.Shrink, XY = area.Position, Size = area.Size, Align = HorizontalAlign.Center,
            VerticalAlign = VerticalAlign.Middle, TextFormat = TextStyle.Default with { Size = 14, Color = Color.White }, Text = title,
        });
    }
}
