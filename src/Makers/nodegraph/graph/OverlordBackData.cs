namespace ZERur;

/// <summary>The files of an overlord's graphs, and the files of their backups.</summary>
public sealed class OverlordBackData
{
    public BackupDataItem? internalData;

    /// <summary>The files of the added graphs, by the names of the graphs.</summary>
    public Dictionary<string, BackupDataItem> externalDatas = [];
    public bool isPlaying;

    public OverlordBackData() { }

    /// <param name="dataPath">The folder of the backups, with a slash at the end.</param>
    /// <exception cref="ArgumentException">Two graphs have the same name, so one backup would replace the other.</exception>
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
