using System.Text.Json.Serialization;

namespace Game;

// The format of recordings. The names and the order of the fields must not change. Unused fields contain default values.

public enum MessageType
{
    Input,
    Net,
    Random,
    Load,
}

public enum UIType
{
    /// <summary>A scene object. Not recorded, but replayed for recordings of other tools.</summary>
    Scene,
    Other,

    /// <summary>Windows, and widgets on scene objects.</summary>
    Window = 2,
}

public enum ATRandomType
{
    INT,
    FLOAT,
}

public enum LoadType
{
    LoadingUI,
    LoadScene,
    Other,
}

public sealed class GKATRecode
{
    [JsonPropertyName("_simulate")]
    public bool Simulate { get; set; } = true;

    [JsonPropertyName("_msgLst")]
    public List<GKATData> Entries { get; set; } = [];

    /// <summary>
    /// The time at which the recording started. The time of day in the game depends on it. Null in older recordings.
    /// </summary>
    [JsonPropertyName("_utcStart")]
    public DateTime? UtcStart { get; set; }
}

/// <summary>A recorded event.</summary>
public sealed class GKATData
{
    public long id { get; set; }

    /// <summary>In seconds since the start.</summary>
    public double time { get; set; }

    public MessageType msgType { get; set; }
    public UIMsgData inputData { get; set; } = new();
    public NetMsgData netData { get; set; } = new();
    public RandomMsgData randomData { get; set; } = new();
    public LoadMsgData loadData { get; set; } = new();
}

public sealed class UIMsgData
{
    public UIType type { get; set; }

    /// <summary>The names of a scene object and its parents, separated by slashes.</summary>
    public string objPath { get; set; } = "";

    /// <summary>What has happened to the scene object. 4 is a click.</summary>
    public int eventType { get; set; } = 4;
    public MyPointerEventData pointerEventData { get; set; } = new();
    public int siblingIndex { get; set; }

    /// <summary>A value of <see cref="Engine.Ui.EventRoute"/>.</summary>
    public int FGUISource { get; set; }

    /// <summary>The type of the event, from <see cref="Engine.Ui.UIEvent"/>.</summary>
    public string FGUIStrType { get; set; } = "";

    /// <summary>The path from the root to the target. Windows are identified by name, everything else by index.</summary>
    public List<string> children { get; set; } = [];

    /// <summary>Which elements of the path are names: bit 0 for the last element, bit 1 for the one before it, and so on.</summary>
    public int childCode { get; set; }

    /// <summary>What the target is: 0 for the display object of a widget, 1 for the widget itself, 2 for the stage.</summary>
    public int objType { get; set; }

    /// <summary>0 for no data, 1 for an input event, 2 for a text, 3 for a number.</summary>
    public int FGUIDataType { get; set; } = 1;

    public MyInputEvent inputEvent { get; set; } = new();
    public string str { get; set; } = "";
    public int intData { get; set; }
}

public sealed class MyInputEvent
{
    public float x { get; set; }
    public float y { get; set; }
    public int keyCode { get; set; }
    public char character { get; set; }
    public int modifiers { get; set; }
    public float mouseWheelDelta { get; set; }
    public int touchId { get; set; }
    public int button { get; set; }
    public int clickCount { get; set; }
    public float holdTime { get; set; }
}

/// <summary>The pointer above a scene object.</summary>
public sealed class MyPointerEventData
{
    public List<string> hovered { get; set; } = [];
    public string pointerPress { get; set; } = "";
    public int button { get; set; }
    public bool dragging { get; set; }
    public bool useDragThreshold { get; set; }
    public Numbers2 scrollDelta { get; set; }
    public int clickCount { get; set; }
    public float clickTime { get; set; }
    public Numbers3 worldNormal { get; set; }
    public Numbers3 worldPosition { get; set; }
    public Numbers2 pressPosition { get; set; }
    public Numbers2 delta { get; set; }
    public Numbers2 position { get; set; }
    public int pointerId { get; set; }
    public bool eligibleForClick { get; set; }
    public string pointerDrag { get; set; } = "";
    public string rawPointerPress { get; set; } = "";
    public string pointerEnter { get; set; } = "";

    public record struct Numbers2(float x, float y);

    public record struct Numbers3(float x, float y, float z);
}

/// <summary>A message from a server.</summary>
public sealed class NetMsgData
{
    /// <summary>The whole message with its header. The body isn't encrypted, because each connection has another key.</summary>
    public List<byte> content { get; set; } = [];

    /// <summary>1 for the game server, 0 for the lobby.</summary>
    public int socketType { get; set; }
}

public sealed class RandomMsgData
{
    public ATRandomType type { get; set; }
    public int iNum { get; set; }
    public float fNum { get; set; }
}

public sealed class LoadMsgData
{
    public LoadType loadType { get; set; }
    public string assetName { get; set; } = "";

    /// <summary>The duration in seconds. While loading, the time at which it started.</summary>
    public float loadTime { get; set; }

    public override string ToString() => FormattableString.Invariant($"{loadType},{assetName},{loadTime}");
}
