using System.Collections.Concurrent;
using System.Globalization;
using System.IO.Compression;
using System.Text.Json;
using System.Text.Json.Nodes;
using Engine;

namespace Game;

/// <summary>
/// A single run of the update service. It looks for a new version and downloads it after a confirmation. It works in the
/// background, and only calls the callback during <see cref="MgrPoll"/>.
/// </summary>
/// <param name="configuration">The text from <see cref="UpdateConfiguration"/>.</param>
[NotReplaceable]
public sealed class LocalVersionManager(OOVRMobileVersionCallBackInterface callback, string configuration)
{
    /// <summary>The message that is sent when the first files were extracted from their archive.</summary>
    public const string FirstExtracted = """{"first_extract":"success"}""";

    const int ParallelDownloads = 3;
    const int MaxAttempts = 4;
    const int NotFound = 404;

    /// <summary>The responses to <see cref="RequestVersionsEarly"/>, by address.</summary>
    static readonly ConcurrentDictionary<string, Task<byte[]>> earlyResponses = new();

    readonly ConcurrentQueue<Action> reports = new();
    readonly CancellationTokenSource cancellation = new();
    readonly TaskCompletionSource confirmed = new(TaskCreationOptions.RunContinuationsAsynchronously);
    readonly Downloader downloader = new();
    readonly JsonNode settings = JsonNode.Parse(configuration)!;
    string service = "";
    volatile Progress? progress;

    /// <summary>Requests the newest versions before the first run, which then uses the response.</summary>
    public static void RequestVersionsEarly(string host)
    {
        if (host.Length == 0)
            return;
        string address = UpdateServices.UrlOf(host) + Versions.Url;
        earlyResponses[address] = Task.Run(() => new Downloader().Read(address, CancellationToken.None));
    }

    public void MgrCheckAppUpdate()
    {
        var basic = settings["basic_version"]!;
        string host = (string)basic["m_server_url_list"]![0]!;
        service = UpdateServices.UrlOf(host);
        downloader.MaxSpeed = (long?)settings["basic_diffupdata"]?["m_nMaxDownloadSpeed"] ?? 0;
        Task.Run(() => Run(host, basic));
    }

    /// <summary>Confirms the download of the new version.</summary>
    public void MgrSetNextStage() => confirmed.TrySetResult();

    public void MgrCancelUpdate() => cancellation.Cancel();

    /// <param name="value">The timeout in seconds, or the buffer size in bytes.</param>
    public void MgrDynamicAdjustOrcavelSystemParameter(SystemParameterKey key, string value)
    {
        int number = int.Parse(value, CultureInfo.InvariantCulture);
        ArgumentOutOfRangeException.ThrowIfNegativeOrZero(number, nameof(value));
        if (key == SystemParameterKey.HttpCurlSigleDownloadTimeout)
            downloader.ResponseTimeout = TimeSpan.FromSeconds(number);
        else
            downloader.BufferSize = number;
    }

    public void MgrPoll()
    {
        if (Interlocked.Exchange(ref progress, null) is { } latest)
            callback.OnProgress(latest.Stage, latest.Total, latest.Now);
        while (reports.TryDequeue(out var report))
            report();
    }

    async Task Run(string host, JsonNode basic)
    {
        try
        {
            var first = settings["first_extract"];
            if (first != null)
                Extract(first);
            if (first?["m_extract_type"] != null)
                reports.Enqueue(callback.OnSuccess);
            else if (host.Length == 0)
                await ReportUpToDate();
            else
                await Update(basic);
        }
        catch (OperationCanceledException)
        {
            // The run was cancelled, so its result doesn't matter.
        }
        catch (UpdateException e)
        {
            Fail(e.Code, e.Message);
        }
        catch (JsonException e)
        {
            Fail(OOVRMobileErrorCodeCheck.WrongContentCode, $"{service} sent an invalid response: {e.Message}");
        }
        catch (Exception e)
        {
            Fail(OOVRMobileErrorCodeCheck.SystemCode(e.HResult), e.ToString());
        }
    }

    void Fail(uint code, string reason)
    {
        Log.Error($"The update has failed: {reason}");
        reports.Enqueue(() => callback.OnError(VERSIONSTAGE.VS_Fail, code));
    }

    /// <summary>
    /// While a newer version is being published, files and lists don't match. So retry a few times with growing pauses, then leave
    /// the update for the next start.
    /// </summary>
    async Task Update(JsonNode basic)
    {
        int type = (int)settings["m_update_type"]!;
        for (int attempt = 1; ; attempt++)
        {
            try
            {
                await (type switch
                {
                    UpdateConfiguration.CheckAndSync => UpdateFiles(repair: true, current: null),
                    UpdateConfiguration.SourceUpdate or UpdateConfiguration.GraySourceUpdate =>
                        UpdateFiles(repair: false, APPVERSION.Parse((string)basic["m_cur_src_version_str"]!)),
                    _ => UpdateProgram(APPVERSION.Parse((string)basic["m_cur_app_version_str"]!)),
                });
                return;
            }
            catch (Exception e) when (IsIncomplete(e)
                && (attempt < MaxAttempts || type is UpdateConfiguration.SourceUpdate or UpdateConfiguration.GraySourceUpdate))
            {
                Log.Warning($"The update is incomplete: {e.Message}");
            }
            if (attempt == MaxAttempts)
            {
                await ReportUpToDate();
                return;
            }
            await Task.Delay((attempt - 1) * UpdateServices.ResponseTimeout / MaxAttempts, cancellation.Token);
        }

        static bool IsIncomplete(Exception e) => e is JsonException || (e is UpdateException { Code: var code }
            && (code == OOVRMobileErrorCodeCheck.WrongContentCode || code == OOVRMobileErrorCodeCheck.NetworkCode(NotFound)));
    }

    async Task UpdateProgram(APPVERSION? current)
    {
        var newest = await ReadVersions();
        if (newest.Package == null || APPVERSION.Parse(newest.App) is not { } version || version.CompareTo(current ?? default) <= 0)
        {
            await ReportUpToDate();
            return;
        }
        string file = Path.Combine((string)settings["basic_diffupdata"]!["m_diff_temp_path"]!, "package");
        await RequestConfirmation(version, Downloader.Matches(file, newest.Package) ? 0 : newest.Package.Size, newest.Forced);
        await ReportProgress(VERSIONSTAGE.VS_ApkUpdateDownFullApk, newest.Package.Size, Task.Run(() =>
            downloader.Download(service + "/package", file, newest.Package, cancellation.Token)));
        reports.Enqueue(() => callback.OnNoticeInstallApk(file));
    }

    /// <param name="repair">Whether to check every file instead of trusting the list of installed files.</param>
    async Task UpdateFiles(bool repair, APPVERSION? current)
    {
        var newest = await ReadVersions();
        if (APPVERSION.Parse(newest.Resources) is not { } version)
            throw new JsonException($"\"{newest.Resources}\" isn't a version");
        if (!repair && version.CompareTo(current ?? default) <= 0)
        {
            await ReportUpToDate();
            return;
        }
        progress = new Progress(VERSIONSTAGE.VS_SourceAnalyseDiff, Total: 0, Now: 0);
        var list = Read<FileList>(await downloader.Read(UrlOf(FileList.Packaged), cancellation.Token));
        if (APPVERSION.Parse(list.Version) is { } listed && listed.CompareTo(version) < 0)
            throw new JsonException($"the files are still those of version {listed}");
        var installed = InstalledFiles.ReadList();

        // Selected folders can only be repaired within the same version. Otherwise, files of different versions would be mixed.
        var folders = list.Version == installed.Version ? settings["filelist_check"]?["m_need_extract_dir_list"] : null;
        string[] relevant = [.. list.Files.Keys.Where(name => IsIn(folders, name))];
        string[] changed = [.. relevant.Where(name => IsChanged(name, list.Files[name], installed, repair))];
        if (repair)
            InstalledFiles.RecordAgain(list, relevant.Except(changed));
        if (repair && changed.Length == 0 && list.Version == installed.Version)
        {
            InstalledFiles.Install(list, []);
            await ReportUpToDate();
            return;
        }
        long size = changed.Sum(name => list.Files[name].Size);
        await RequestConfirmation(version, size, forced: false);
        await ReportProgress(VERSIONSTAGE.VS_SourceDownload, size, Parallel.ForEachAsync(
            changed, new ParallelOptions { MaxDegreeOfParallelism = ParallelDownloads, CancellationToken = cancellation.Token },
            async (name, cancelled) => await downloader.Download(
                UrlOf(name), Path.Combine(InstalledFiles.UpdateFolder, name), list.Files[name], cancelled)));
        cancellation.Token.ThrowIfCancellationRequested();
        InstalledFiles.Install(list, changed);
        reports.Enqueue(callback.OnSuccess);
    }

    /// <summary>Extracts files from the packaged archive. Existing files stay, because they may be newer.</summary>
    void Extract(JsonNode request)
    {
        using var archive = ZipFile.OpenRead((string)request["filelist"]![0]!["filepath"]!);
        ZipArchiveEntry[] files = [.. archive.Entries.Where(file => file.Name.Length > 0 && IsIn(request["m_need_extract_dir_list"], file.FullName))];
        for (int i = 0; i < files.Length; i++)
        {
            cancellation.Token.ThrowIfCancellationRequested();
            progress = new Progress(VERSIONSTAGE.VS_FirstExtract, (ulong)files.Length, (ulong)i);
            string name = files[i].FullName;
            if (Folders.Inside(Folders.Persistent, name) is not { } path)
                throw new InvalidDataException($"\"{name}\" is outside the folder");
            if (File.Exists(path))
                continue;
            using var content = files[i].Open();
            var bytes = new MemoryStream();
            content.CopyTo(bytes);

            // Record it first, because an unrecorded file would count as one of the player's own.
            DownloadRecord.Add(name, FileEntry.Of(bytes.ToArray()).Sha256);
            SafeFile.Write(path, bytes.ToArray());
        }
        reports.Enqueue(() => callback.OnActionMsg(FirstExtracted));
    }

    /// <param name="folders">The names of folders or files, or null for everything.</param>
    static bool IsIn(JsonNode? folders, string name) => folders == null || folders.AsArray().Any(folder =>
        (string)folder! is { Length: > 0 } start && $"{name}/".StartsWith(start.TrimEnd('/') + "/", StringComparison.Ordinal));

    static bool IsChanged(string name, FileEntry file, FileList installed, bool repair)
    {
        // An update must never write outside the folder or replace one of the player's own files. If all records were lost, any
        // file may be replaced, but the installation keeps the old one under another name.
        if (Folders.Inside(Folders.Persistent, name) is not { } path
            || (File.Exists(path) && !InstalledFiles.IsKnown(name, installed) && !(installed.Files.Count == 0 && DownloadRecord.IsEmpty)))
            throw new JsonException($"an update can't replace \"{name}\"");
        if (!repair)
            return installed.Files.GetValueOrDefault(name) != file;
        return !Downloader.Matches(InstalledFiles.Find(name), file);
    }

    async Task<Versions> ReadVersions()
    {
        progress = new Progress(VERSIONSTAGE.VS_Orcavel_Version, Total: 1, Now: 0);
        string[] addresses = VersionAddresses(settings["basic_version"]!);
        var response = addresses is [var only] && earlyResponses.TryRemove(only, out var early) ? early : ReadFirstAvailable(addresses);
        var versions = Read<Versions>(await response.WaitAsync(cancellation.Token));
        if (versions.Channel != null && (int?)settings["basic_version"]!["m_u32GetChannelConfig"] is > 0)
            reports.Enqueue(() => callback.OnActionMsg(versions.Channel.ToJsonString()));
        return versions;
    }

    /// <summary>The versions may come from another server than the files.</summary>
    string[] VersionAddresses(JsonNode basic)
    {
        if ((bool?)basic["m_enable_cdn_getversion"] == true
            || (int?)basic["mVersionGetMode"] == (int)VersionUpdateMode.UpdateVersionGetByCDN)
            return [.. basic["cdn_version_url"]!.AsArray().Select(static address => (string)address!)];
        return [((string?)basic["m_version_url_list"]?[0] is { Length: > 0 } host ? UpdateServices.UrlOf(host) : service) + Versions.Url];
    }

    /// <summary>Returns the first successful response.</summary>
    async Task<byte[]> ReadFirstAvailable(string[] addresses)
    {
        foreach (string address in addresses.SkipLast(1))
        {
            try
            {
                return await downloader.Read(address, cancellation.Token);
            }
            catch (UpdateException e)
            {
                Log.Warning(e.Message);
            }
        }
        return await downloader.Read(addresses[^1], cancellation.Token);
    }

    string UrlOf(string file) => UpdateServices.UrlOf(service + "/files", file);

    static T Read<T>(byte[] json) =>
        JsonSerializer.Deserialize<T>(json, Json.Options) ?? throw new JsonException("the response is empty");

    /// <summary>Reports that there is nothing to update. If the game confirms this, the run succeeds without a change.</summary>
    async Task ReportUpToDate()
    {
        reports.Enqueue(() => callback.OnGetNewVersionInfo(default));
        await confirmed.Task.WaitAsync(cancellation.Token);
        reports.Enqueue(callback.OnSuccess);
    }

    /// <summary>Reports a new version, and waits until its download is confirmed.</summary>
    Task RequestConfirmation(APPVERSION version, long size, bool forced)
    {
        var found = new VERSIONINFO
        {
            isNeedUpdating = true, isForcedUpdating = forced, newAppVersion = version, needDownloadSize = (ulong)size,
        };
        reports.Enqueue(() => callback.OnGetNewVersionInfo(found));
        return confirmed.Task.WaitAsync(cancellation.Token);
    }

    /// <summary>Reports the progress until the work is done.</summary>
    async Task ReportProgress(VERSIONSTAGE stage, long total, Task work)
    {
        long before = downloader.Received;
        while (await Task.WhenAny(work, Task.Delay(50)) != work)
            progress = new Progress(stage, (ulong)total, (ulong)Math.Min(total, downloader.Received - before));
        await work;
        progress = new Progress(stage, (ulong)total, (ulong)total);
    }

    sealed record Progress(VERSIONSTAGE Stage, ulong Total, ulong Now);

    /// <param name="Package">The newer program, if the service has it.</param>
    /// <param name="Channel">Settings of the distribution channel, which are passed on to the game.</param>
    sealed record Versions(
        string App, string Resources, FileEntry? Package = null, bool Forced = false, JsonObject? Channel = null)
    {
        public const string Url = "/version";
    }
}
