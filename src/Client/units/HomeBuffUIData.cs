using PallixResource;
using Tovrin;

namespace Game;

/// <summary>A buff that speeds up the buildings of a home for a while.</summary>
[ForScripts]
public sealed class HomeBuffUIData
{
    uint totalTime;

    /// <summary>The id of the building's row in the config table.</summary>
    public uint Id { get; private set; }

    public uint Count { get; private set; }

    /// <summary>The remaining time. The script that shows the buff counts it down.</summary>
    public float CurrentTime { get; set; }

    public Reshomeresource? Config { get; private set; }

    public uint ObjId { get; private set; }

    /// <summary>How many uses are left.</summary>
    public uint Times { get; private set; }

    public uint AllTimes { get; private set; }

    public float FillAmount => totalTime == 0 ? 0 : CurrentTime / totalTime;

    /// <summary>The kind of building: its prefab up to the first "_".</summary>
    public static string? GetPrefabNameById(uint id) =>
        DBManager.Getinstance().GetReshomeresourceList().Find(id)?.Prefab.Split('_')[0];

    public void SetData(Server_Building_Speedbuff message)
    {
        Id = message.BuildingId;
        Count = message.Num;
        CurrentTime = totalTime = message.Duration;
        Config = DBManager.Getinstance().GetReshomeresourceList().Find(Id);
        ObjId = message.ObjId;
        Times = message.Alltimes - Math.Min(message.Usetimes, message.Alltimes);
        AllTimes = message.Alltimes;
    }
}
