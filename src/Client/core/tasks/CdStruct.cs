namespace Game;

/// <summary>A cooldown.</summary>
[ForScripts]
public sealed class CdStruct : IObjectPoolItem
{
    public int ID { get; set; }

    /// <summary>In seconds, updated each frame.</summary>
    public float RemainTime { get; set; }

    /// <summary>In seconds of real time since the start.</summary>
    public float EndTime { get; set; }

    public int CD_Type { get; set; }

    public void poolInitial() => (ID, RemainTime, EndTime, CD_Type) = (0, 0, 0, 0);

    public void poolRecycle() { }
}
