namespace PallixResource;

/// <summary>The performance of known devices.</summary>
public sealed partial class Resdevice_infoListImp
{
    /// <summary>The devices by model, in uppercase.</summary>
    public Dictionary<string, Resdevice_info> deviceInfoDic { get; private set; } = [];

    public override void FormatData() => deviceInfoDic = RowsBy(row => row.PhoneType.ToUpperInvariant());
}
