namespace ZERur;

/// <summary>Where the graphs of a host are, and where their copies go.</summary>
public sealed class OverlordBackData
{
    public BackupDataItem? internalData;

    /// <summary>By the names of the graphs' files.</summary>
    public Dictionary<string, BackupDataItem> externalDatas = [];
    public bool isPlaying;

    public OverlordBackData() { }

    /// <param name="dataPath">The folder of the copies, with a "/" at its end.</param>
    /// <exception cref="ArgumentException">Two graphs have one name, so that one copy would replace the other.</exception>
    public OverlordBackData(string dataPath, ZERurBaseOverlord overlord)
    {
        if (overlord.internalData is { } own)
            internalData = Item(own);
        externalDatas = overlord.externalDatas.ToDictionary(file => file.name, Item);
        isPlaying = overlord.isPlaying;

        BackupDataItem Item(ZERurExternalData file) => new(overlord.AssetDatabaseGetAssetPath(file), $"{dataPath}{file.name}_back.dbak");
    }
}

public sealed record BackupDataItem(string resourcePath, string backupPath);
