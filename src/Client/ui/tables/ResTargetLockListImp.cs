namespace PallixResource;

/// <summary>How units are locked on to.</summary>
public sealed partial class ResTargetLockListImp
{
    public ResTargetLock? GetPlayerLockInfo() => Rows.FirstOrDefault(row => row.Name.Contains("player"));
}
