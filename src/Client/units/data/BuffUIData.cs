using Engine;
using PallixResource;

namespace Game;

/// <summary>A buff as the UI shows it.</summary>
[ForScripts]
public sealed class BuffUIData
{
    /// <summary>The id of this buff. Several buffs can have the same template.</summary>
    public int buffguid { get; set; }

    public uint UserObjId { get; set; }

    public int buffTemplateID { get; set; }

    public Resbuff_status? Config { get; set; }

    /// <summary>In seconds since the program started.</summary>
    public float EndTime { get; set; }

    public float buffStack { get; set; }

    /// <summary>The remaining seconds.</summary>
    public float LastTime => Math.Max(0, EndTime - (float)Clock.RealTime);

    /// <summary>The remaining part of the duration, from 0 to 1.</summary>
    public float FillAmount => Config is { Duration: > 0 } ? LastTime * 1000 / Config.Duration : 0;
}
