namespace PallixResource;

/// <summary>How much room units of a template take.</summary>
public sealed partial class ResprefabradiusListImp
{
    Dictionary<string, Resprefabradius> mDic = [];

    public override void FormatData() => mDic = RowsBy(row => row.Preafab);

    public Resprefabradius? GetEntity(string prefabName) => mDic.GetValueOrDefault(prefabName);
}
