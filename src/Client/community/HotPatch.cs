using System.Text;
using Engine;

namespace Game;

/// <summary>
/// Replaces files of the community's panel by newer ones from a server. A file counts as known only once it has arrived as it was
/// announced, so what is cut off goes on at the next start.
/// </summary>
[NotReplaceable]
public static class HotPatch
{
    /// <param name="resPath">The web address of a folder like the packaged one, or of one with a folder for each version.</param>
    public static async Task Patch(string resPath)
    {
        if (!UpdateServices.PlainHttp && !resPath.StartsWith("https://", StringComparison.OrdinalIgnoreCase))
        {
            Log.Error($"[Zorvath SDK] {resPath} could be anybody, and what it sends would be run: nothing is fetched");
            return;
        }
        try
        {
            await Fetch(resPath);
        }
        catch (Exception e) when (e is UpdateException or IOException or UnauthorizedAccessException)
        {
            Log.Error($"[Zorvath SDK] The panel stays as it is: {e.Message}");
        }
        Log.Info("[Zorvath SDK] Hot Patch End");
    }

    static async Task Fetch(string resPath)
    {
        string version = (await ReadText($"{resPath}/{PanelFiles.Version}")).Trim();
        Log.Info($"[Zorvath SDK] Hot Patch, Version: {version}");
        string folder = version == "0.0.0" ? resPath : $"{resPath}/{version}";

        string listFile = PanelCache.PathOf(PanelFiles.List)!;
        var known = File.Exists(listFile) ? PanelFiles.ReadList(await File.ReadAllTextAsync(listFile)).ToHashSet() : [];
        var wanted = PanelFiles.ReadList(await ReadText($"{folder}/{PanelFiles.List}")).ToLookup(known.Contains);
        if (!wanted.Contains(false))
            return;
        var here = wanted[true].ToList();
        NoteFiles();
        foreach (var file in wanted[false])
        {
            if (!await Fetch(folder, file.Name, file.Digest))
                continue;
            here.Add(file);
            NoteFiles();
        }

        void NoteFiles() => SafeFile.Write(listFile, Encoding.UTF8.GetBytes(PanelFiles.WriteList(here)));
    }

    static async Task<bool> Fetch(string folder, string name, string digest)
    {
        if (PanelCache.PathOf(name) is not { } place)
        {
            Log.Error($"[Zorvath SDK] {name} lies outside the panel's folder");
            return false;
        }
        string url = UpdateServices.UrlOf(folder, name);
        Log.Info($"[Zorvath SDK] Download: {url}");
        try
        {
            byte[] content = await NewDownloader().Read(url, CancellationToken.None);
            if (!digest.Equals(PanelFiles.DigestOf(content), StringComparison.OrdinalIgnoreCase))
            {
                Log.Error($"[Zorvath SDK] {url} isn't what the list says");
                return false;
            }
            SafeFile.Write(place, content);
            return true;
        }
        catch (UpdateException e)
        {
            Log.Error($"[Zorvath SDK] {e.Message}");
            return false;
        }
    }

    static Downloader NewDownloader() => new() { UserAgent = HttpHelper.UserAgent };

    /// <param name="url">Asked in a way that no cache between here and there has an old answer to.</param>
    static async Task<string> ReadText(string url) =>
        Encoding.UTF8.GetString(await NewDownloader().Read($"{url}?t={Clock.Now.Ticks}", CancellationToken.None));
}
