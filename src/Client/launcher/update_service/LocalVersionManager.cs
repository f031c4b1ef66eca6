using System.Collections.Concurrent;
using System.Globalization;
using System.IO.Compression;
using System.Text.Json;
using System.Text.Json.Nodes;
using Engine;

namespace Game;

/// <summary>
/// A run of the update service: it looks for a new version and, if it may go on, brings it here. It works in the background, and
/// says everything while <see cref="MgrPoll"/> runs.
/// </summary>
/// <param name="configuration">What <see cref="UpdateConfiguration"/> has written.</param>
[NotReplaceable]
public sealed class LocalVersionManager(OOVRMobileVersionCallBackInterface callback, string configuration)
{
    /// <summary>Says that the first files are out of their archive.</summary>
    public const string FirstExtracted = """{"first_extract":"success"}""";

    const int FilesAtOnce = 3;
    const int SourceUpdate = 21;
    const int SourceUpdateForSome = 23;
    const int CheckAndSync = 19;

    const int MostLooks = 4;
    const int NotFound = 404;

    static Task<byte[]>? early;

    readonly ConcurrentQueue<Action> said = new();
    readonly CancellationTokenSource end = new();
    readonly TaskCompletionSource goOn = new(TaskCreationOptions.RunContinuationsAsynchronously);
    readonly Downloader downloader = new();
    readonly JsonNode settings = JsonNode.Parse(configuration)!;
    string service = "";
    volatile Progress? progress;

    /// <summary>Asks for the newest versions before there is a run; the first one then has the answer.</summary>
    public static void AskEarly(string host)
    {
        if (host.Length > 0)
            early = Task.Run(() => new Downloader().Read(UpdateServices.UrlOf(host) + Versions.Url, CancellationToken.None));
    }

    public void MgrCheckAppUpdate()
    {
        var basic = settings["basic_version"]!;
        string host = (string)basic["m_server_url_list"]![0]!;
        service = UpdateServices.UrlOf(host);
        downloader.MaxSpeed = (long?)settings["basic_diffupdata"]?["m_nMaxDownloadSpeed"] ?? 0;
        Task.Run(() => Run(host, basic));
    }

    /// <summary>Lets it fetch what it has found.</summary>
    public void MgrSetNextStage() => goOn.TrySetResult();

    public void MgrCancelUpdate() => end.Cancel();

    /// <param name="value">Seconds or bytes. What is being fetched stays as it is.</param>
    public void MgrDynamicAdjustOrcavelSystemParameter(SystemParameterKey key, string value)
    {
        int number = int.Parse(value, CultureInfo.InvariantCulture);
        ArgumentOutOfRangeException.ThrowIfNegativeOrZero(number, nameof(value));
        if (key == SystemParameterKey.HttpCurlSigleDownloadTimeout)
            downloader.Patience = TimeSpan.FromSeconds(number);
        else
            downloader.BufferSize = number;
    }

    public void MgrPoll()
    {
        if (progress is { } latest)
        {
            progress = null;
            callback.OnProgress(latest.Stage, latest.Total, latest.Now);
        }
        while (said.TryDequeue(out var say))
            say();
    }

    async Task Run(string host, JsonNode basic)
    {
        try
        {
            var first = settings["first_extract"];
            if (first != null)
                Extract(first);
            if (first?["m_extract_type"] != null)
                said.Enqueue(callback.OnSuccess);
            else if (host.Length == 0)
                await EndWithoutNews();
            else
                await Update(basic);
        }
        catch (OperationCanceledException)
        {
            // Nobody listens any more.
        }
        catch (UpdateException e)
        {
            Fail(e.Code, e.Message);
        }
        catch (JsonException e)
        {
            Fail(OOVRMobileErrorCodeCheck.WrongContentCode, $"{service} doesn't answer as an update service: {e.Message}");
        }
        catch (Exception e)
        {
            Fail(OOVRMobileErrorCodeCheck.SystemCode(e.HResult), e.ToString());
        }
    }

    void Fail(uint code, string why)
    {
        Log.Error($"The update can't go on: {why}");
        said.Enqueue(() => callback.OnError(VERSIONSTAGE.VS_Fail, code));
    }

    /// <summary>
    /// While a newer version is being published, nothing is what was announced. Then it looks again, a little later each time, and
    /// leaves it for the next start if that goes on.
    /// </summary>
    async Task Update(JsonNode basic)
    {
        int type = (int)settings["m_update_type"]!;
        for (int look = 1; ; look++)
        {
            try
            {
                await (type switch
                {
                    CheckAndSync => UpdateFiles(repair: true, current: null),
                    SourceUpdate or SourceUpdateForSome =>
                        UpdateFiles(repair: false, APPVERSION.Parse((string)basic["m_cur_src_version_str"]!)),
                    _ => UpdateProgram(APPVERSION.Parse((string)basic["m_cur_app_version_str"]!)),
                });
                return;
            }
            catch (Exception e) when (IsNotWhole(e) && (look < MostLooks || type is SourceUpdate or SourceUpdateForSome))
            {
                Log.Warning($"The update isn't whole: {e.Message}");
            }
            if (look == MostLooks)
            {
                await EndWithoutNews();
                return;
            }
            await Task.Delay((look - 1) * UpdateServices.Patience / MostLooks, end.Token);
        }

        static bool IsNotWhole(Exception e) => e is JsonException || (e is UpdateException { Code: var code }
            && (code == OOVRMobileErrorCodeCheck.WrongContentCode || code == OOVRMobileErrorCodeCheck.NetworkCode(NotFound)));
    }

    async Task UpdateProgram(APPVERSION? current)
    {
        var newest = await ReadVersions();
        if (newest.Package == null || APPVERSION.Parse(newest.App) is not { } version || version.CompareTo(current ?? default) <= 0)
        {
            await EndWithoutNews();
            return;
        }
        string file = Path.Combine((string)settings["basic_diffupdata"]!["m_diff_temp_path"]!, "package");
        await Ask(version, Downloader.Matches(file, newest.Package) ? 0 : newest.Package.Size, newest.Forced);
        await Watched(VERSIONSTAGE.VS_ApkUpdateDownFullApk, newest.Package.Size, Task.Run(() =>
            downloader.Fetch(service + "/package", file, newest.Package, end.Token)));
        said.Enqueue(() => callback.OnNoticeInstallApk(file));
    }

    /// <param name="repair">Looks at every file instead of trusting the list of those that are here.</param>
    async Task UpdateFiles(bool repair, APPVERSION? current)
    {
        var newest = await ReadVersions();
        if (APPVERSION.Parse(newest.Resources) is not { } version)
            throw new JsonException($"\"{newest.Resources}\" is no version");
        if (!repair && version.CompareTo(current ?? default) <= 0)
        {
            await EndWithoutNews();
            return;
        }
        progress = new Progress(VERSIONSTAGE.VS_SourceAnalyseDiff, 0, 0);
        var list = Read<FileList>(await downloader.Read(UrlOf(FileList.Packaged), end.Token));
        if (APPVERSION.Parse(list.Version) is { } listed && listed.CompareTo(version) < 0)
            throw new JsonException($"the files are still those of version {listed}");
        var here = InstalledFiles.ReadList();

        // Parts of one version don't fit those of another.
        var folders = list.Version == here.Version ? settings["filelist_check"]?["m_need_extract_dir_list"] : null;
        string[] seen = [.. list.Files.Keys.Where(name => IsIn(folders, name))];
        string[] changed = [.. seen.Where(name => IsChanged(name, list.Files[name], here, repair))];
        if (repair)
            InstalledFiles.NoteAgain(list, seen.Except(changed));
        if (repair && changed.Length == 0 && list.Version == here.Version)
        {
            InstalledFiles.Install(list, []);
            await EndWithoutNews();
            return;
        }
        long size = changed.Sum(name => list.Files[name].Size);
        await Ask(version, size, forced: false);
        await Watched(VERSIONSTAGE.VS_SourceDownload, size, Parallel.ForEachAsync(
            changed, new ParallelOptions { MaxDegreeOfParallelism = FilesAtOnce, CancellationToken = end.Token },
            async (name, cancelled) => await downloader.Fetch(
                UrlOf(name), Path.Combine(InstalledFiles.Aside, name), list.Files[name], cancelled)));
        end.Token.ThrowIfCancellationRequested();
        InstalledFiles.Install(list, changed);
        said.Enqueue(callback.OnSuccess);
    }

    /// <summary>Takes files out of the archive that the program was delivered with. Any that are here already may be newer.</summary>
    void Extract(JsonNode work)
    {
        using var archive = ZipFile.OpenRead((string)work["filelist"]![0]!["filepath"]!);
        ZipArchiveEntry[] files = [.. archive.Entries.Where(file => file.Name.Length > 0 && IsIn(work["m_need_extract_dir_list"], file.FullName))];
        for (int i = 0; i < files.Length; i++)
        {
            end.Token.ThrowIfCancellationRequested();
            progress = new Progress(VERSIONSTAGE.VS_FirstExtract, (ulong)files.Length, (ulong)i);
            string name = files[i].FullName;
            if (Folders.Inside(Folders.Persistent, name) is not { } place)
                throw new InvalidDataException($"\"{name}\" leads out of the folder");
            if (File.Exists(place))
                continue;
            using var content = files[i].Open();
            var bytes = new MemoryStream();
            content.CopyTo(bytes);

            // Unnoted it would count as the player's own.
            DownloadRecord.Note(name, FileEntry.Of(bytes.ToArray()).Sha256);
            SafeFile.Write(place, bytes.ToArray());
        }
        said.Enqueue(() => callback.OnActionMsg(FirstExtracted));
    }

    /// <param name="folders">Names of folders or files; none for everything.</param>
    static bool IsIn(JsonNode? folders, string name) => folders == null || folders.AsArray().Any(folder =>
        (string)folder! is { Length: > 0 } start && $"{name}/".StartsWith(start.TrimEnd('/') + "/", StringComparison.Ordinal));

    static bool IsChanged(string name, FileEntry file, FileList here, bool repair)
    {
        // An update brings files of the game, and never replaces one of the player's own.
        if (Folders.Inside(Folders.Persistent, name) is not { } place
            || (File.Exists(place) && !InstalledFiles.IsKnown(name, here) && !(here.Files.Count == 0 && DownloadRecord.IsEmpty)))
            throw new JsonException($"an update can't bring \"{name}\"");
        if (!repair)
            return here.Files.GetValueOrDefault(name) != file;
        return !Downloader.Matches(InstalledFiles.Find(name), file);
    }

    async Task<Versions> ReadVersions()
    {
        progress = new Progress(VERSIONSTAGE.VS_Orcavel_Version, 1, 0);
        string[] addresses = FindVersions(settings["basic_version"]!);
        var answer = addresses is [var only] && only == service + Versions.Url ? Interlocked.Exchange(ref early, null) : null;
        answer ??= ReadFirst(addresses);
        var versions = Read<Versions>(await answer.WaitAsync(end.Token));
        if (versions.Channel != null && (int?)settings["basic_version"]!["m_u32GetChannelConfig"] is > 0)
            said.Enqueue(() => callback.OnActionMsg(versions.Channel.ToJsonString()));
        return versions;
    }

    /// <summary>Others may tell the versions than have the files.</summary>
    string[] FindVersions(JsonNode basic)
    {
        if ((bool?)basic["m_enable_cdn_getversion"] == true
            || (int?)basic["mVersionGetMode"] == (int)VersionUpdateMode.UpdateVersionGetByCDN)
            return [.. basic["cdn_version_url"]!.AsArray().Select(static address => (string)address!)];
        return [((string?)basic["m_version_url_list"]?[0] is { Length: > 0 } host ? UpdateServices.UrlOf(host) : service) + Versions.Url];
    }

    /// <summary>What the first one says that answers.</summary>
    async Task<byte[]> ReadFirst(string[] addresses)
    {
        foreach (string address in addresses.SkipLast(1))
        {
            try
            {
                return await downloader.Read(address, end.Token);
            }
            catch (UpdateException e)
            {
                Log.Warning(e.Message);
            }
        }
        return await downloader.Read(addresses[^1], end.Token);
    }

    string UrlOf(string file) => UpdateServices.UrlOf(service + "/files", file);

    static T Read<T>(byte[] json) =>
        JsonSerializer.Deserialize<T>(json, Json.Options) ?? throw new JsonException("the answer is empty");

    /// <summary>Who goes on all the same has what he wanted.</summary>
    async Task EndWithoutNews()
    {
        said.Enqueue(() => callback.OnGetNewVersionInfo(default));
        await goOn.Task.WaitAsync(end.Token);
        said.Enqueue(callback.OnSuccess);
    }

    /// <summary>Waits until it may go on.</summary>
    Task Ask(APPVERSION version, long size, bool forced)
    {
        var found = new VERSIONINFO
        {
            isNeedUpdating = true, isForcedUpdating = forced, newAppVersion = version, needDownloadSize = (ulong)size,
        };
        said.Enqueue(() => callback.OnGetNewVersionInfo(found));
        return goOn.Task.WaitAsync(end.Token);
    }

    /// <summary>Tells how much has come until the work is done.</summary>
    async Task Watched(VERSIONSTAGE stage, long total, Task work)
    {
        long before = downloader.Received;
        while (await Task.WhenAny(work, Task.Delay(50)) != work)
            progress = new Progress(stage, (ulong)total, (ulong)Math.Min(total, downloader.Received - before));
        await work;
        progress = new Progress(stage, (ulong)total, (ulong)total);
    }

    sealed record Progress(VERSIONSTAGE Stage, ulong Total, ulong Now);

    /// <param name="Package">The program that would replace this one, if the service has it.</param>
    /// <param name="Channel">What those who run the channel want to say to the game beside.</param>
    sealed record Versions(
        string App, string Resources, FileEntry? Package = null, bool Forced = false, JsonObject? Channel = null)
    {
        public const string Url = "/version";
    }
}
