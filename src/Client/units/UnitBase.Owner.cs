using Engine;

namespace Game;

/// <summary>Units carry others: a hat on a head, a rider on a mount.</summary>
public partial class UnitBase
{
    /// <summary>Whether carried units are shown at all.</summary>
    public static bool ChildVisable { get; private set; } = true;

    /// <summary>The unit that carries it; none when free, or when that one isn't there yet.</summary>
    public UnitBase? Owner { get; private set; }

    public bool HasOwner => Owner != null;

    /// <summary>The units that it carries.</summary>
    public List<UnitBase> SubUnit { get; } = [];

    /// <summary>Refused when it would end up carrying itself: then it is free.</summary>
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

    /// <summary>What it carries waits for it to come back.</summary>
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

    /// <summary>Its carrier sets it down where it is.</summary>
    internal void StepDown()
    {
        RemoveSelfFromOwner();
        RemoveOwner();
        Skin?.RemoveAttachSymbols();
    }

    public void SetChildVisable(bool show)
    {
        ChildVisable = show;
        foreach (var carried in SubUnit)
        {
            if (carried.Alive)
                carried.ShowCarried();
        }
    }

    /// <summary>Hangs all carried units to their places on this one, with a new one.</summary>
    public void ApplyCurrent2Owner(UnitBase child)
    {
        if (!SubUnit.Contains(child))
            SubUnit.Add(child);
        if (!Alive)
            return;
        foreach (var carried in SubUnit)
        {
            // On its carrier it would be seen.
            if (!carried.Alive || !carried.ShowCarried())
                continue;
            var place = DBManager.Getinstance().GetRessymbolsList().GetRessymbolsByPrefab(Data.Prefab, carried.Data.Prefab);
            Skin.AttachSymbols(carried.Skin,
                place?.OwnerSymbols ?? carried.Data.OwnerSymbols, place?.OffsetPos ?? carried.Data.OwnerOffset);
        }
    }

    /// <returns>Whether it is to be seen.</returns>
    bool ShowCarried()
    {
        bool shown = ChildVisable && !IsHidden;
        if (Skin!.Show != shown)
            Skin.Show = shown;
        return shown;
    }
}
