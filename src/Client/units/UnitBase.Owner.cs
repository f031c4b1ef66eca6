using Engine;

namespace Game;

/// <summary>Units can carry other units, as a head carries a hat and a mount its rider.</summary>
public partial class UnitBase
{
    /// <summary>For scripts: whether any carried units are visible. See also <see cref="SetChildVisable"/>.</summary>
    public static bool ChildVisable { get; set; } = true;

    /// <summary>The unit that carries this one. Null if there is none, or if it hasn't appeared yet.</summary>
    public UnitBase? Owner { get; private set; }

    public bool HasOwner => Owner != null;

    /// <summary>The units that this one carries.</summary>
    public List<UnitBase> SubUnit { get; } = [];

    internal bool ShowsCarried { get; private set; } = true;

    /// <summary>Sets the unit that carries this one. If this one would end up carrying itself, it is detached instead.</summary>
    public void ApplyOwner(UnitBase owner)
    {
        if (Data == null || owner.Data == null)
            return;
        for (var carrier = owner; carrier != null; carrier = carrier.Owner)
        {
            if (carrier != this)
                continue;
            Log.Warning($"Unit {Data.UserObjId} can't be carried by {owner.Data.UserObjId}, which it carries itself");
            RemoveOwner();
            return;
        }
        Data.OwnerID = owner.Data.UserObjId;
        Owner = owner;
    }

    public void RemoveOwner()
    {
        if (Data != null)
            Data.OwnerID = 0;
        Owner = null;
    }

    /// <summary>Detaches the units that this one carries. They are attached again once this unit has been re-created.</summary>
    public void LeaveCarried()
    {
        foreach (var carried in SubUnit)
        {
            carried.Owner = null;
            carried.Skin?.RemoveAttachSymbols();
        }
        SubUnit.Clear();
    }

    public void RemoveSelfFromOwner() => Owner?.SubUnit.Remove(this);

    /// <summary>Leaves the carrier and stays at the current position.</summary>
    internal void LeaveOwner()
    {
        RemoveSelfFromOwner();
        RemoveOwner();
        Skin?.RemoveAttachSymbols();
    }

    /// <summary>Shows or hides the units that this one carries.</summary>
    public void SetChildVisable(bool show) => ShowsCarried = show;

    /// <summary>Adds a carried unit, and attaches all carried units to their symbols.</summary>
    public void ApplyCurrent2Owner(UnitBase child)
    {
        if (!SubUnit.Contains(child))
            SubUnit.Add(child);
        if (!Alive)
            return;
        foreach (var carried in SubUnit)
        {
            if (!carried.Alive)
                continue;
            var symbol = DBManager.Getinstance().GetRessymbolsList().GetRessymbolsByPrefab(Data.Prefab, carried.Data.Prefab);
            Skin.AttachSymbols(carried.Skin,
                symbol?.OwnerSymbols ?? carried.Data.OwnerSymbols, symbol?.OffsetPos ?? carried.Data.OwnerOffset);
        }
    }
}
