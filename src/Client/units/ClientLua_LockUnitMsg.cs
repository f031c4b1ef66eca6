namespace Tovrin;

/// <summary>Tells the main window which unit the player aims at.</summary>
[ForScripts]
public sealed class ClientLua_LockUnitMsg
{
    /// <summary>0: none.</summary>
    public uint targetObjId { get; set; }

    public string displayText { get; set; } = "";

    public string name { get; set; } = "";

    public int lockType { get; set; }

    public int propHealthCurrent { get; set; }

    public int propHealthMax { get; set; }

    public int propNum { get; set; }
}
