using PallixResource;

namespace Game;

/// <summary>How many items a player may take along into a dungeon.</summary>
[ForScripts]
public static class Restranscript_roledefaultExtension
{
    public static void SetCanTakeItemNum(this Restranscript_roledefault row)
    {
        foreach (var (slot, count) in row.Equipment.Trim().LuaString2Dic())
            row.equipSlot[slot] = count;
    }

    public static int GetEquipNum(this Restranscript_roledefault row, int type) => row.equipSlot.GetValueOrDefault(type);
}
