namespace Tovrin;

/// <summary>Informs the main window about the unit that the player has locked on to.</summary>
[ForScripts]
public sealed class ClientLua_LockUnitMsg
{
    /// <summary>0 if there is none.</summary>
    public uint targetObjId { get; set; }

    public string displayText { get; set; } = "";

    public string name { get; set; } = "";

    /// <summary>0 for a unit with health, 2 for one without.</summary>
    public int lockType { get; set; }

    public int propHealthCurrent { get; set; }

    public int propHealthMax { get; set; }

    /// <summary>The unit's count, if it has one.</summary>
    public int propNum { get; set; }
}
