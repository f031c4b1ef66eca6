using Game;

namespace PallixResource;

/// <summary>How the action buttons choose their targets.</summary>
public sealed partial class ResActBtnCfgListImp
{
    Dictionary<int, ResActBtnCfg> lookUp = [];

    public override void FormatData()
    {
        lookUp = RowsBy(row => CalIndex(row.BtnID, row.OptMode, row.TargetSortFilter));
        foreach (var row in Rows)
        {
            row.LTargetFilterLst.AddRange(row.TargetFilterLink.ToInts(','));
            row.LInvalidLockType.AddRange(row.InvalidLockType.ToInts(','));
            if (row.PreSelectBlackLst != "")
                row.LPreSelectBlackLst.UnionWith(row.PreSelectBlackLst.Split(','));
            if (row.SwitchBlackLst != "")
                row.SwitchBlackItems.UnionWith(row.SwitchBlackLst.Split(','));
        }
    }

    public int CalIndex(int button, int mode, int sorting) => sorting | button << 20 | mode << 10;

    public ResActBtnCfg? GetConfig(int button, int mode, int sorting) =>
        lookUp.GetValueOrDefault(CalIndex(button, mode, sorting));

    /// <summary>The first one of that button.</summary>
    public ResActBtnCfg? GetConfig(int button) => lookUp.Values.FirstOrDefault(row => row.BtnID == button);
}
