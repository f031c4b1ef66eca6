using System.Text;
using Engine;

namespace Game;

/// <summary>
/// Replaces files of the community panel with newer ones from a server. A file is only added to the local list when its
/// download is complete, so an interrupted update continues at the next start.
/// </summary>
[NotReplaceable]
public static class HotPatch
{
    /// <param name="resPath">
    /// The address of a folder that contains the panel's files, or a subfolder with these files for each version.
    /// </param>
    public static async Task Patch(string resPath)
    {
        if (!UpdateServices.PlainHttp && !resPath.StartsWith("https://", StringComparison.OrdinalIgnoreCase))
        {
            Log.Error($"[Zorvath SDK] {resPath} doesn't use HTTPS. Its scripts can't be trusted, so nothing is downloaded");
            return;
        }
        try
        {
            await UpdateFiles(resPath);
        }
        catch (Exception e) when (e is UpdateException or IOException or UnauthorizedAccessException)
        {
            Log.Error($"[Zorvath SDK] The panel can't be updated: {e.Message}");
        }
        Log.Info("[Zorvath SDK] Hot Patch End");
    }

    static async Task UpdateFiles(string resPath)
    {
        string version = (await ReadText($"{resPath}/{PanelFiles.Version}")).Trim();
        Log.Info($"[Zorvath SDK] Hot Patch, Version: {version}");
        string folder = version == "0.0.0" ? resPath : $"{resPath}/{version}";

        string listFile = PanelCache.PathOf(PanelFiles.List)!;
        var installed = File.Exists(listFile) ? PanelFiles.ReadList(await File.ReadAllTextAsync(listFile)).ToHashSet() : [];
        // The key is whether the published version of a file is already installed.
        var published = PanelFiles.ReadList(await ReadText($"{folder}/{PanelFiles.List}")).ToLookup(installed.Contains);
        if (!published.Contains(false))
            return;
        var upToDate = published[true].ToList();
        SaveList();
        foreach (var file in published[false])
        {
            if (!await DownloadFile(folder, file.Name, file.Digest))
                continue;
            upToDate.Add(file);
            SaveList();
        }

        void SaveList() => SafeFile.Write(listFile, Encoding.UTF8.GetBytes(PanelFiles.WriteList(upToDate)));
    }

    static async Task<bool> DownloadFile(string folder, string name, string digest)
    {
        if (PanelCache.PathOf(name) is not { } path)
        {
            Log.Error($"[Zorvath SDK] {name} is outside the panel's folder");
            return false;
        }
        string url = UpdateServices.UrlOf(folder, name);
        Log.Info($"[Zorvath SDK] Download: {url}");
        try
        {
            byte[] content = await NewDownloader().Read(url, CancellationToken.None);
            if (!digest.Equals(PanelFiles.DigestOf(content), StringComparison.OrdinalIgnoreCase))
            {
                Log.Error($"[Zorvath SDK] {url} doesn't match its digest in the list");
                return false;
            }
            SafeFile.Write(path, content);
            return true;
        }
        catch (UpdateException e)
        {
            Log.Error($"[Zorvath SDK] {e.Message}");
            return false;
        }
    }

    static Downloader NewDownloader() => new() { UserAgent = HttpHelper.UserAgent };

    /// <summary>Adds the time to the address, so that no proxy sends an old response from its cache.</summary>
    static async Task<string> ReadText(string url) =>
        Encoding.UTF8.GetString(await NewDownloader().Read($"{url}?t={Clock.Now.Ticks}", CancellationToken.None));
}
