/*
 * Keeps the table that tells which bundle holds an asset, and answers questions about it.
 * RefreshDataMappingConfig has to run first, which Setup takes care of; single lookups then use
 * dictionaries. Folder searches walk the whole list instead and remember their results in
 * tempFetchResourceItems. Before the table is loaded, lookups find nothing rather than throw.
 */
using System.Text;
using Engine;

namespace Game;

public abstract partial class ResModuleBase
{
    const string Template = ".prefab";

    /// <summary>The results of earlier searches, by <see cref="ScanKey"/>.</summary>
    readonly Dictionary<string, List<string>> tempFetchResourceItems = [];

    /// <summary>Loads the mapping, unless it is already loaded.</summary>
    public void RefreshDataMappingConfig()
    {
        if (DataMapping != null)
            return;
        DataMapping = new DataMappingConfig();
        var container = ConfigContainerFactory.GetInstance(DataContainerType.RUNTIME_PROTOBUF);
        var read = container.LoadConfig<ConfigBase<ResourceItem>>(ResourceModuleConfig.DataMappingConfigPath);
        // A missing or empty file leaves an empty list. DataMapping is set even then, so a later
        // call doesn't read the file again.
        DataMapping.ConfigList = read?.ConfigList ?? [];
        // Works from ConfigList, so it has to follow the assignment.
        DataMapping.ToDic();
        ProfileTool.PrintLog(DataMapping.ConfigList.Count + "<< 当前加载到的数据", record: true); // "<< loaded entries"
    }

    /// <param name="key">Case-sensitive, unlike keys for loading.</param>
    public ResourceItem? FindResourceItem(string key)
    {
        if (DataMapping == null)
        {
            Log.Info($"请确认资源管理器已经Setup完毕，如果没有进行初始化会导致报错哦。res[{key}]"); // "Call Setup first"
            return null;
        }
        if (DataMapping._assetItemDic.TryGetValue(key, out var item))
            return item;
        Log.Error("无法从AB包中加载到资源: " + key); // "No bundle contains this asset"
        return null;
    }

    public bool IsResourceItemExists(string key)
    {
        // Only the mapping is asked; the path in the log line isn't checked on disk.
        bool exists = IsMapped(key);
        ProfileTool.PrintLog($"IsResourceItemExists : {Folders.Packaged}/Data/{key} Exists ? {exists}", record: true);
        return exists;
    }

    /// <summary>Returns the key of an animation's object template, or an empty string.</summary>
    public string FetchAnimItemsInResModule(string animation) =>
        DataMapping?._animItemDic.GetValueOrDefault(animation.ToLowerInvariant())?.AssetRelPath ?? "";

    public List<string> FetchResourceItemsInResModule(string? folder, bool includeSubfolders)
    {
        var found = new List<string>();
        FetchResourceItemsInResModule(found, folder, includeSubfolders);
        return found;
    }

    /// <summary>Lists the keys of all object templates in a folder. Its name must end with "/".</summary>
    public void FetchResourceItemsInResModule(List<string> found, string? folder, bool includeSubfolders)
    {
        // Cleared even when the folder is empty, so that no earlier results remain.
        found.Clear();
        if (string.IsNullOrEmpty(folder))
            return;
        if (GetTempFetchResourceItems(folder, includeSubfolders) is { } existing)
        {
            found.AddRange(existing);
            return;
        }
        // Slashes tell direct children from deeper ones: "ui/icons/" has 2, as has
        // "ui/icons/a.prefab", but "ui/icons/big/b.prefab" has 3 and needs includeSubfolders.
        int depth = folder.Count(letter => letter == '/');
        foreach (var item in DataMapping?.ConfigList ?? [])
        {
            string key = item.AssetRelPath;
            if (key.StartsWith(folder, StringComparison.Ordinal) && key.EndsWith(Template, StringComparison.OrdinalIgnoreCase)
                && (includeSubfolders || key.Count(letter => letter == '/') == depth))
            {
                found.Add(key);
            }
        }
        var text = new StringBuilder();
        // This only warns, as the search is already done. For "ui/icons" the depth is 1, so
        // "ui/icons/a.prefab" is found only with includeSubfolders.
        if (!folder.EndsWith('/'))
            text.Append("路径必须以[ / ]结尾。请你参考一下 FetchResourceItemsInResModule 函数的范例。\n"); // "The path must end with /"
        text.Append("FetchResourceItemsInResModule Complete ： \n");
        found.ForEach(key => text.Append(key).Append('\n'));
        ProfileTool.PrintLog(text.ToString(), record: true);
        AddTempFetchResourceItems(found, folder, includeSubfolders);
    }

    /// <summary>
    /// Returns the stored list itself, so callers must copy it before changing it.
    /// </summary>
    public List<string>? GetTempFetchResourceItems(string folder, bool includeSubfolders) =>
        tempFetchResourceItems.GetValueOrDefault(ScanKey(folder, includeSubfolders));

    public void AddTempFetchResourceItems(List<string> found, string folder, bool includeSubfolders)
    {
        // Empty results aren't stored, so a search made before the mapping was loaded doesn't hide
        // later matches. The copy keeps the caller's changes out.
        if (found.Count > 0)
            tempFetchResourceItems[ScanKey(folder, includeSubfolders)] = [.. found];
    }

    /// <summary>
    /// False before the mapping is loaded; unlike FindResourceItem, it logs nothing.
    /// </summary>
    protected bool IsMapped(string key) => DataMapping?._assetItemDic.ContainsKey(key) == true;

    /// <summary>
    /// The flag belongs to the key because the same folder gives different results with and without
    /// subfolders, as in "True&amp;ui/icons/".
    /// </summary>
    static string ScanKey(string folder, bool includeSubfolders) => $"{includeSubfolders}&{folder}";
}
