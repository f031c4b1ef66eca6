using Engine;
using PallixResource;

namespace Game;

/// <summary>One buff as the bars show it.</summary>
[ForScripts]
public sealed class BuffUIData
{
    /// <summary>Tells it from others of the same kind.</summary>
    public int buffguid { get; set; }

    public uint UserObjId { get; set; }

    public int buffTemplateID { get; set; }

    public Resbuff_status? Config { get; set; }

    /// <summary>In seconds since the program started.</summary>
    public float EndTime { get; set; }

    public float buffStack { get; set; }

    /// <summary>Seconds that it will last.</summary>
    public float LastTime => Math.Max(0, EndTime - (float)Clock.RealTime);

    /// <summary>The filled part of its bar, from 0 to 1.</summary>
    public float FillAmount => Config is { Duration: > 0 } ? LastTime * 1000 / Config.Duration : 0;
}
