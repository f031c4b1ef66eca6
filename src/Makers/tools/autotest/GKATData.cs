using System.Text.Json.Serialization;

namespace Game;

// The records of a recording file, which keep their names and the order of their fields. What an entry doesn't fill is
// written as a record of defaults, never left out.

public enum MessageType
{
    Input,
    Net,
    Random,
    Load,
}

public enum UIType
{
    /// <summary>Not recorded.</summary>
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

/// <summary>A whole recording.</summary>
public sealed class GKATRecode
{
    [JsonPropertyName("_simulate")]
    public bool Simulate { get; set; } = true;

    [JsonPropertyName("_msgLst")]
    public List<GKATData> Entries { get; set; } = [];

    /// <summary>What the clock showed at its start: the game draws the hour and the roads of others from it.</summary>
    [JsonPropertyName("_utcStart")]
    public DateTime? UtcStart { get; set; }
}

/// <summary>One thing that happened.</summary>
public sealed class GKATData
{
    public long id { get; set; }

    /// <summary>When it is due, in seconds since the start.</summary>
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
    public string objPath { get; set; } = "";
    public int eventType { get; set; } = 4;
    public MyPointerEventData pointerEventData { get; set; } = new();
    public int siblingIndex { get; set; }

    /// <summary>An <see cref="Engine.Ui.EventRoute"/>.</summary>
    public int FGUISource { get; set; }

    public string FGUIStrType { get; set; } = "";

    /// <summary>The way from the root to the target: names of windows, places of everything else.</summary>
    public List<string> children { get; set; } = [];

    /// <summary>Bit k: the element k places from the end is a name.</summary>
    public int childCode { get; set; }

    /// <summary>0: something that shows an object; 1: the object itself; 2: the stage.</summary>
    public int objType { get; set; }

    /// <summary>0: none; 1: an input event; 2: a text; 3: a number.</summary>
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

/// <summary>What happened to a widget on a scene object; objects are paths.</summary>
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
    /// <summary>The envelope. Its body is plain: each run agrees on another key.</summary>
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

    /// <summary>How many seconds it took; while it goes on, when it began.</summary>
    public float loadTime { get; set; }

    public override string ToString() => FormattableString.Invariant($"{loadType},{assetName},{loadTime}");
}
