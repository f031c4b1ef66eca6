namespace Engine.Ui;

[ForScripts]
public static class UIEvent
{
    public const string Click = "onClick";
    public const string RightClick = "onRightClick";

    /// <summary>Only sent to the stage, before anything else notices that a mouse button is pressed. Preventing it ignores the press.</summary>
    public const string Press = "onPress";

    public const string TouchBegin = "onTouchBegin";
    public const string TouchMove = "onTouchMove";
    public const string TouchEnd = "onTouchEnd";
    public const string RollOver = "onRollOver";
    public const string RollOut = "onRollOut";
    public const string MouseWheel = "onMouseWheel";
    public const string KeyDown = "onKeyDown";
    public const string KeyUp = "onKeyUp";

    /// <summary>
    /// Only sent to <see cref="EventDispatcher.Recorder"/>. Typed characters go directly to the focused object.
    /// </summary>
    public const string Typed = "onTyped";

    public const string FocusIn = "onFocusIn";
    public const string FocusOut = "onFocusOut";
    public const string ClickLink = "onClickLink";
    public const string AddedToStage = "onAddedToStage";
    public const string RemovedFromStage = "onRemovedFromStage";
    public const string StageResized = "onStageResized";

    /// <summary>
    /// The player has switched to another program. The stage raises this before it releases the keys and buttons that are held.
    /// </summary>
    public const string ProgramLeft = "onProgramLeft";

    public const string PositionChanged = "onPositionChanged";
    public const string SizeChanged = "onSizeChanged";
    public const string DragStart = "onDragStart";
    public const string DragMove = "onDragMove";
    public const string DragEnd = "onDragEnd";
    public const string Drop = "onDrop";
    public const string Changed = "onChanged";
    public const string Submit = "onSubmit";
    public const string ClickItem = "onClickItem";
    public const string RightClickItem = "onRightClickItem";
    public const string Scroll = "onScroll";
    public const string ScrollEnd = "onScrollEnd";

    /// <summary>Whether <see cref="EventDispatcher.Recorder"/> receives events of this type although they don't bubble.</summary>
    internal static bool IsRecordedDirectly(string type) => type is FocusIn or FocusOut or RollOver or RollOut;
}
