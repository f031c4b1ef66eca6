/*
 * Turns pointer, drag and arrow-key input on an object into named events, with one component class
 * per event. UISkin.AddEventListener asks GetTouchTypeByMsg for the class behind a name and puts
 * that component on its object if there is none yet. In OnWake the component subscribes to the
 * object's Area or Dragging, and Raise then dispatches the input under the name registered for its
 * class.
 */
using Engine.Display;
using Engine.Kit;
using Game;
using InputEvent = Engine.Ui.InputEvent;
using UIEvent = Engine.Ui.UIEvent;

namespace GGUI;

/// <summary>The base of components that raise one type of pointer event of their object. The event's data is the input.</summary>
public abstract class UITouchMsg : DispatcherMono
{
    /// <summary>
    /// Through nameof the event's string equals the constant's name, so renaming the constant also
    /// changes the string that listeners must use.
    /// </summary>
    public const string UITouchMsg_BeginDrag = nameof(UITouchMsg_BeginDrag);
    public const string UITouchMsg_Click = nameof(UITouchMsg_Click);
    public const string UITouchMsg_Down = nameof(UITouchMsg_Down);
    public const string UITouchMsg_Drag = nameof(UITouchMsg_Drag);

    /// <summary>Something was dragged and dropped on the object.</summary>
    public const string UITouchMsg_Drop = nameof(UITouchMsg_Drop);
    public const string UITouchMsg_EndDrag = nameof(UITouchMsg_EndDrag);
    public const string UITouchMsg_Enter = nameof(UITouchMsg_Enter);
    public const string UITouchMsg_Exit = nameof(UITouchMsg_Exit);

    /// <summary>An arrow key was pressed while the object had the focus.</summary>
    public const string UITouchMsg_Move = nameof(UITouchMsg_Move);
    public const string UITouchMsg_Up = nameof(UITouchMsg_Up);

    /// <summary>
    /// This map and the next are inverse to each other, which holds as long as each name and each
    /// class is registered once.
    /// </summary>
    static readonly Dictionary<string, Type> typeOfMessage = [];
    static readonly Dictionary<Type, string> messageOfType = [];

    /// <summary>
    /// A new subclass needs a line here. Without it, its TouchMsg is empty and
    /// UISkin.AddEventListener finds no class for its name, so no component is added.
    /// </summary>
    static UITouchMsg()
    {
        AddTouchMsgType<UITouchMsgBeginDrag>(UITouchMsg_BeginDrag);
        AddTouchMsgType<UITouchMsgClick>(UITouchMsg_Click);
        AddTouchMsgType<UITouchMsgDown>(UITouchMsg_Down);
        AddTouchMsgType<UITouchMsgDrag>(UITouchMsg_Drag);
        AddTouchMsgType<UITouchMsgDrop>(UITouchMsg_Drop);
        AddTouchMsgType<UITouchMsgEndDrag>(UITouchMsg_EndDrag);
        AddTouchMsgType<UITouchMsgEnter>(UITouchMsg_Enter);
        AddTouchMsgType<UITouchMsgExit>(UITouchMsg_Exit);
        AddTouchMsgType<UITouchMsgMove>(UITouchMsg_Move);
        AddTouchMsgType<UITouchMsgUp>(UITouchMsg_Up);
    }

    /// <summary>
    /// GetType returns the concrete class, so a UITouchMsgClick gives "UITouchMsg_Click" although
    /// the property is declared in the base.
    /// </summary>
    public string TouchMsg => GetTouchMsgByType(GetType());

    /// <returns>Empty if the class raises no event.</returns>
    public static string GetTouchMsgByType(Type type) => messageOfType.GetValueOrDefault(type, "");

    /// <inheritdoc cref="GetTouchMsgByType(Type)"/>
    public static string GetTouchMsgByType<T>() where T : UITouchMsg => GetTouchMsgByType(typeof(T));

    /// <returns>Null if no class raises the event.</returns>
    public static Type? GetTouchTypeByMsg(string msgName) => typeOfMessage.GetValueOrDefault(msgName);

    /// <summary>
    /// The parameter fits the events of Dragging, so the drag classes subscribe this method
    /// directly.
    /// </summary>
    protected void Raise(InputEvent input) => DispatchEvent(TouchMsg, input);

    /// <summary>Raises the component's event whenever the object's area receives an event of this type.</summary>
    protected void RaiseOn(string type) => Object.GetOrAdd<Area>().On(type).Add(context => Raise(context.InputEvent));

    /// <summary>
    /// The indexers overwrite silently: a second registration of a name would replace the first
    /// instead of throwing.
    /// </summary>
    static void AddTouchMsgType<T>(string msgName_) where T : UITouchMsg =>
        (typeOfMessage[msgName_], messageOfType[typeof(T)]) = (typeof(T), msgName_);
}

public sealed class UITouchMsgBeginDrag : UITouchMsg
{
    /// <summary>
    /// GetOrAdd lets the drag components of one object share a single Dragging.
    /// </summary>
    protected override void OnWake() => Object.GetOrAdd<Dragging>().Begun += Raise;
}

public sealed class UITouchMsgClick : UITouchMsg
{
    protected override void OnWake() => RaiseOn(UIEvent.Click);
}

public sealed class UITouchMsgDown : UITouchMsg
{
    protected override void OnWake() => RaiseOn(UIEvent.TouchBegin);
}

public sealed class UITouchMsgDrag : UITouchMsg
{
    protected override void OnWake() => Object.GetOrAdd<Dragging>().Moved += Raise;
}

public sealed class UITouchMsgDrop : UITouchMsg
{
    protected override void OnWake() => Object.GetOrAdd<Dragging>().Dropped += Raise;
}

public sealed class UITouchMsgEndDrag : UITouchMsg
{
    protected override void OnWake() => Object.GetOrAdd<Dragging>().Ended += Raise;
}

public sealed class UITouchMsgEnter : UITouchMsg
{
    protected override void OnWake() => RaiseOn(UIEvent.RollOver);
}

public sealed class UITouchMsgExit : UITouchMsg
{
    protected override void OnWake() => RaiseOn(UIEvent.RollOut);
}

public sealed class UITouchMsgMove : UITouchMsg
{
    /// <summary>
    /// RaiseOn would pass on every key, so this class subscribes with its own filter. Key.Left
    /// raises the event, and the listener can read the direction from the input in its data; a
    /// letter key raises nothing.
    /// </summary>
    protected override void OnWake() => Object.GetOrAdd<Area>().On(UIEvent.KeyDown).Add(context =>
    {
        if (context.InputEvent.Key is Key.Left or Key.Right or Key.Up or Key.Down)
            Raise(context.InputEvent);
    });
}

public sealed class UITouchMsgUp : UITouchMsg
{
    protected override void OnWake() => RaiseOn(UIEvent.TouchEnd);
}
