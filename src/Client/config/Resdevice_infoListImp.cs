namespace PallixResource;

/// <summary>How fast the known devices are.</summary>
public sealed partial class Resdevice_infoListImp
{
    /// <summary>By the model in capitals.</summary>
    public Dictionary<string, Resdevice_info> deviceInfoDic { get; private set; } = [];

    public override void FormatData() => deviceInfoDic = RowsBy(row => row.PhoneType.ToUpperInvariant());
}
