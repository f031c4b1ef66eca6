namespace PallixResource;

/// <summary>The numbers of unit templates.</summary>
public sealed partial class Resprefab2templateListImp
{
    Dictionary<string, Resprefab2template> mDic = [];

    public override void FormatData() => mDic = RowsBy(row => row.Name);

    /// <summary>0 when the name has none.</summary>
    public int GetTemplateId(string name) => mDic.GetValueOrDefault(name)?.Id ?? 0;

    /// <summary>An empty text when nothing has that number.</summary>
    public string GetName(int templateId) => Find(templateId)?.Name ?? "";
}
