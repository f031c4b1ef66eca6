using PallixResource;
using Tovrin;

namespace Game;

/// <summary>What makes the buildings of a home faster for a while.</summary>
[ForScripts]
public sealed class HomeBuffUIData
{
    uint totalTime;

    /// <summary>That of the building's row.</summary>
    public uint Id { get; private set; }

    public uint Count { get; private set; }

    /// <summary>What is left; whoever shows it counts it down.</summary>
    public float CurrentTime { get; set; }

    public Reshomeresource? Config { get; private set; }

    public uint ObjId { get; private set; }

    /// <summary>How often it can still be used.</summary>
    public uint Times { get; private set; }

    public uint AllTimes { get; private set; }

    public float FillAmount => totalTime == 0 ? 0 : CurrentTime / totalTime;

    /// <summary>The kind of a building: its name up to the first "_".</summary>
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
