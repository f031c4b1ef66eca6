/*
 * Checks the code beneath the launcher's screen: error codes, the settings text, the speed
 * counter, and two download managers that talk to a local UpdateService. OrcavelMgrImp installs
 * whole versions and reports to ConfirmingLauncher, which answers its notices with Continue.
 * GulpenResMgrCore fetches single files, folders or lists on demand and reports to
 * DownloadResults. The tests drive both managers themselves, by calling DriveUpdateService or
 * Update in a loop until the collected callbacks show the expected state. On-demand tests wait for
 * Ready first, because the ids of files are looked up in the published list.
 */
using System.Diagnostics;
using System.Text.Json.Nodes;
using Engine;
using Servers;
using static Game.OOVRMobileErrorCodeCheck.error_type;

namespace Game.Tests;

/// <summary>The messages between the launcher and the update service, and on-demand downloads.</summary>
public sealed class UpdateServiceTests
{
    /// <summary>
    /// The upper bits of a code contain where the error happened: 1 for a download, 2 for the system, 3 for a part of the launcher.
    /// Downloads also have a cause: 1 for a timeout, 2 for the network, 5 for the system.
    /// </summary>
    [Theory]
    [InlineData(1376284, error_type_device_hasno_space, 28)]
    [InlineData(154140688, error_type_cur_version_not_support_update, 16)]
    [InlineData(1 << 20 | 5 << 16 | 2, error_type_other_system_error, 2)]
    [InlineData(1 << 20 | 1 << 16 | 7, error_type_net_timeout, 1 << 16 | 7)]
    [InlineData(1 << 20 | 2 << 16 | 404, error_type_network, 404)]
    [InlineData(2 << 20 | 112, error_type_device_hasno_space, 112)]
    [InlineData(3 << 20 | 1 << 23 | 2 << 26 | 16, error_type_other_error, 16)]
    [InlineData(3 << 20 | 2 << 23 | 6 << 26 | 1, error_type_can_not_sure, 1)]
    [InlineData(0, error_type_other_error, 0)]
    public void ErrorCode_SelectsThePlayersMessage(int code, OOVRMobileErrorCodeCheck.error_type type, int actualCode)
    {
        // Two codes are given as plain numbers: 1376284 is 1 << 20 | 5 << 16 | 28, a download
        // stopped by the system, and 154140688 is 3 << 20 | 2 << 23 | 2 << 26 | 16, an error in a
        // part of the launcher.
        var info = OOVRMobileErrorCodeCheck.CheckOOVRErrorCode((uint)code);
        // How much of the code remains depends on the type: the network error keeps just 404, but
        // the timeout also keeps its cause, so 1 << 16 | 7 is 65543.
        Assert.Equal((type, actualCode), (info.m_nErrorType, info.m_nErrorCode));
    }

    /// <summary>The service requires this order of the settings.</summary>
    [Theory]
    [InlineData(UpdateInitType.UpdateInitType_OnlyProgram, 20, "basic_diffupdata", "basic_version predownload_config first_extract")]
    [InlineData(UpdateInitType.UpdateInitType_OnlySource, 21, "full_diff", "basic_version predownload_config first_extract")]
    [InlineData(UpdateInitType.UpdateInitType_SourceCheckAndSync, 19, "filelist_check", "basic_version predownload_config first_extract")]
    [InlineData(UpdateInitType.UpdateInitType_SourceCheckAndSync_Optimize_Full, 19, "filelist_check", "basic_version predownload_config")]
    [InlineData(UpdateInitType.UpdateInitType_SourceCheckAndSync_Optimize_Part, 19, "filelist_check", "basic_version predownload_config")]
    [InlineData(UpdateInitType.UpdateInitType_Only_FirstExtract_Part, 21, "full_diff", "basic_version predownload_config first_extract")]
    public void UpdateSettings_AreWrittenInTheServicesFormat(UpdateInitType type, int number, string section, string objects)
    {
        // This test runs outside FreshClient, so it has to restore the static folder itself, even
        // after a failed assertion.
        string before = Folders.Persistent;

        // The name of the player's folder can contain any characters.
        Folders.Persistent = """/home/J"ürgen\""";
        try
        {
            var info = new UpdateInitInfo { updateInitType = type, mNeedExtractList = "a|b#", gameUpdateUrl = "host" };
            string text = UpdateConfiguration.Write(info, firstExtract: true);
            // The ü in the folder's name must therefore be escaped. The comparison of
            // log_save_path below shows that reading the text restores it.
            Assert.All(text, letter => Assert.True(letter < 128));
            var json = JsonNode.Parse(text)!.AsObject();
            // JsonObject keeps the order of the text, so joining the keys tests the order. The
            // section for the type comes last, and first_extract is missing for the two Optimize
            // types although firstExtract is true.
            Assert.Equal(
                $"m_update_type log_debug log_error log_save_path need_down_size kyrost_path {objects} {section}",
                string.Join(' ', json.Select(member => member.Key)));
            Assert.Equal(number, (int)json["m_update_type"]!);
            Assert.Equal(Folders.Persistent, (string)json["log_save_path"]!);
            Assert.Equal("host", (string)json["basic_version"]!["m_server_url_list"]![0]!);
            // Both | and # separate folders, so "a|b#" ends with an empty entry. Sections without
            // this list are skipped.
            if (json[section]!["m_need_extract_dir_list"] is { } folders)
                Assert.Equal("""["a","b",""]""", folders.ToJsonString());
        }
        finally
        {
            Folders.Persistent = before;
        }
    }

    [Fact]
    public void DownloadSpeed_DependsMostOnRecentSeconds()
    {
        var counter = new OrcavelSpeedCounter();
        counter.StartSpeedCounter();
        // The sizes are totals, so 100 bytes arrive in the first second, and 200 in the next one.
        foreach (uint size in (uint[])[100, 300])
        {
            counter.SetSize(size);
            counter.SpeedCounter(1);
        }
        // The two seconds brought 100 and 200 bytes. A plain average would be 150, while weights
        // of 0.2 and 0.8 give 180.
        Assert.Equal(180u, counter.GetSpeed());

        // A restart discards the old values.
        counter.StartSpeedCounter();
        // This total is below the previous 300, so the old total must be forgotten together with
        // the old speeds.
        counter.SetSize(50);
        counter.SpeedCounter(1);
        Assert.Equal(50u, counter.GetSpeed());
    }

    /// <summary>Extracts the first files from their archive, installs an update, and then repairs a single folder.</summary>
    [Fact]
    public void EachTypeOfUpdate_ChangesOnlyItsFiles() => FreshClient.Run(static () =>
    {
        string folder = Path.Combine(Folders.Persistent, "newer");
        Folders.Packaged = LauncherFixture.Pack(Path.Combine(Folders.Persistent, "packaged"), "0.0.5.8");
        LauncherFixture.Pack(folder, "0.0.5.9", ("a/1", "one"), ("b/1", "two"));
        // The archive's directory is written when the block ends, so the archive has to be closed
        // before an update reads it.
        using (var archive = System.IO.Compression.ZipFile.Open(InstalledFiles.FirstArchive, System.IO.Compression.ZipArchiveMode.Create))
        {
            foreach (string name in (string[])["a/first", "b/first"])
            {
                // Disposed at the end of each pass, because an archive in Create mode allows just
                // one open entry at a time.
                using var file = new StreamWriter(archive.CreateEntry(name).Open());
                file.Write(name);
            }
        }
        using var service = new UpdateService(folder) { Channel = new { tip = "hello" } };
        service.Start();
        UpdateServices.PlainHttp = true;

        // Limited to folder a, so b/first stays in the archive until the normal update below
        // extracts it.
        Assert.Equal("extracted done", Run(UpdateInitType.UpdateInitType_Only_FirstExtract_Part, "a"));
        Assert.True(DownloadRecord.Matches("a/first", PathOf("a/first")));
        Assert.False(File.Exists(PathOf("b/first")));
        // After the extraction come two checks, each preceded by the channel's text: the first
        // finds nothing newer, and the second finds and installs 0.0.5.9.
        Assert.Equal("""extracted {"tip":"hello"} newest {"tip":"hello"} found 0.0.5.9 done""", Run(UpdateInitType.UpdateInitType_Normal, ""));
        Assert.True(File.Exists(PathOf("b/first")));
        Assert.Equal("two", File.ReadAllText(PathOf("b/1")));

        File.WriteAllText(PathOf("a/1"), "damaged");
        File.WriteAllText(PathOf("b/1"), "damaged");
        // The repair covers folder b, so a/1 stays damaged. The list of folders is accepted with a
        // closing | here and without it below, where nothing is left to repair.
        Assert.Equal("found 0.0.5.9 done", Run(UpdateInitType.UpdateInitType_SourceCheckAndSync_Optimize_Part, "b|"));
        Assert.Equal(("damaged", "two"), (File.ReadAllText(PathOf("a/1")), File.ReadAllText(PathOf("b/1"))));
        Assert.Equal("newest done", Run(UpdateInitType.UpdateInitType_SourceCheckAndSync_Optimize_Part, "b"));

        // The versions can be read from other servers. It's enough if one of these responds.
        LauncherFixture.Pack(folder, "0.0.6.0", ("a/1", "new"));
        using var outdatedService = new UpdateService(Folders.Packaged);
        outdatedService.Start();
        Assert.Equal("newest done", Run(UpdateInitType.UpdateInitType_OnlySource, "", $"{outdatedService.Url}/version"));
        Assert.Equal(
            """{"tip":"hello"} found 0.0.6.0 done""",
            Run(UpdateInitType.UpdateInitType_OnlySource, "", $"http://127.0.0.1:1/|{service.Url}/version"));

        string PathOf(string name) => Path.Combine(Folders.Persistent, name);

        // Runs one update to its end and returns its callbacks as one text, in their order.
        // Version addresses also switch off the first extraction, so "extracted" is absent then.
        string Run(UpdateInitType type, string folders, string versionUrls = "")
        {
            var launcher = new ConfirmingLauncher();
            // The manager needs the launcher in its constructor, and the launcher needs the
            // manager to answer it. So the property is set afterwards, but before the start can
            // cause a callback.
            var run = launcher.Manager = new OrcavelMgrImp(launcher, new UpdateInitInfo
            {
                updateInitType = type, gameUpdateUrl = LauncherFixture.HostOf(service), mNeedExtractList = folders, getChannelConfig = true,
                enableCDNGetVersion = versionUrls.Length > 0, cdnVersionUrl = versionUrls,
            }, chinese: false, needFirstExtract: versionUrls.Length == 0);
            run.StartUpdateService();
            Headless.Until(() =>
            {
                run.DriveUpdateService();
                // LastOrDefault gives null as long as there are no messages, so the loop simply
                // goes on.
                return launcher.Messages.LastOrDefault() == "done";
            });
            return string.Join(' ', launcher.Messages);
        }
    });

    /// <summary>Paused and removed tasks are skipped.</summary>
    [Fact]
    public void OnDemandFiles_AreDownloadedByPriority() => FreshClient.Run(static () =>
    {
        string folder = Path.Combine(Folders.Persistent, "ondemand");
        foreach (string name in (string[])["a", "b", "c", "d"])
            AssetFolders.PutFile(folder, name, [1]);
        using var service = new UpdateService(folder) { OnDemand = folder };
        service.Start();
        UpdateServices.PlainHttp = true;
        var results = new DownloadResults();
        var manager = new GulpenResMgrCore(
            new GulpenConfig { gulpenServerUrl = LauncherFixture.HostOf(service), maxDownTask = 1 }, results);
        Until(manager, () => results.Ready);
        ulong[] tasks = [.. "abcd".Select(name => manager.DownloadFile(manager.GetFileId($"{name}"), forceDownload: false, priority: 1))];
        // The published list has no file e, so there is no task to create.
        Assert.Equal(GulpenResMgrCore.InvalidTaskId, manager.DownloadFile(manager.GetFileId("e"), forceDownload: false, priority: 1));
        // The tasks are changed before the next call of Update, so the order in which they were
        // added can't decide the result yet.
        Assert.True(manager.PauseTask(tasks[0]));
        Assert.True(manager.SetTaskPriority(tasks[2], 9));
        Assert.True(manager.RemoveTask(tasks[3]));
        Assert.False(manager.PauseTask(tasks[3]));
        Until(manager, () => results.Done.Count == 2);
        // With maxDownTask = 1, the files finish one after another: c with priority 9, and then b
        // with priority 1. The paused a and the removed d are left out.
        Assert.Equal([tasks[2], tasks[1]], results.Done);
        Assert.False(manager.IsFileReady(manager.GetFileId("a")));
        Assert.True(manager.ResumeTask(tasks[0]));
        Until(manager, () => results.Done.Count == 3);
        Assert.True(manager.IsFileReady(manager.GetFileId("a")));
    });

    /// <summary>The limit must also work if each buffer arrives in less than a millisecond.</summary>
    [Fact]
    public void SpeedLimit_IsNotExceeded() => FreshClient.Run(static () =>
    {
        AssetFolders.PutFile(Folders.Persistent, "a", new byte[100_000]);
        using var service = new UpdateService(Folders.Persistent);
        service.Start();
        var stopwatch = Stopwatch.StartNew();
        // 100,000 bytes at 500,000 bytes per second take 200 milliseconds. They arrive in 1,000
        // buffers of 0.2 milliseconds each, so a wait rounded down to whole milliseconds per
        // buffer would be no wait at all.
        new Downloader { BufferSize = 100, MaxSpeed = 500_000 }.Read(service.Url + "/files/a", CancellationToken.None).Wait();
        // Leaves a margin of ten milliseconds below the calculated 200.
        Assert.True(stopwatch.ElapsedMilliseconds >= 190);
    });

    [Fact]
    public void PausedDownload_ContinuesWhereItStopped() => FreshClient.Run(static () =>
    {
        string folder = Path.Combine(Folders.Persistent, "ondemand");
        AssetFolders.PutFile(folder, "a", new byte[1 << 20]);
        using var service = new UpdateService(folder) { OnDemand = folder };
        service.Start();
        UpdateServices.PlainHttp = true;
        var results = new DownloadResults();
        var manager = new GulpenResMgrCore(
            new GulpenConfig { gulpenServerUrl = LauncherFixture.HostOf(service), maxDownloadSpeed = 100 }, results);
        Until(manager, () => results.Ready);
        ulong task = manager.DownloadFile(manager.GetFileId("a"), forceDownload: false, priority: 1);
        // Makes sure that the pause hits a running download and not a waiting task. The pattern is
        // also false while there is no information about the task.
        Until(manager, () => manager.GetDownloadTaskInfo(task) is { downloadSize: > 0 });

        // The pause must cancel the download. Otherwise, the download would go on waiting for minutes because of the old speed limit.
        Assert.True(manager.PauseTask(task));
        // Lifts the limit before the task resumes, so a download that really starts again finishes
        // quickly.
        manager.SetDLMaxSpeed(0);
        Assert.True(manager.ResumeTask(task));
        Until(manager, () => results.Done.Count == 1);
        // A finished task is no longer known to the manager.
        Assert.Null(manager.GetDownloadTaskInfo(task));
    });

    [Fact]
    public void FolderOfOnDemandFiles_IsDownloadedAndRepaired() => FreshClient.Run(static () =>
    {
        string folder = Path.Combine(Folders.Persistent, "ondemand");
        foreach (string name in (string[])["a/1", "a/2", "a/b/3", "4"])
            AssetFolders.PutFile(folder, name, [1, 2]);
        using var service = new UpdateService(folder) { OnDemand = folder };
        service.Start();
        UpdateServices.PlainHttp = true;
        var results = new DownloadResults();
        var manager = new GulpenResMgrCore(new GulpenConfig { gulpenServerUrl = LauncherFixture.HostOf(service) }, results);
        Until(manager, () => results.Ready);
        Assert.True(manager.GetBatchDirFileCount("a", blSubDir: false, out uint count));
        // Two files lie directly in a. With a/b there are three of 2 bytes each, which makes 6.
        // The folder's name may end with a slash.
        Assert.Equal((2u, 6ul), (count, manager.GetBatchDirSizeCompressed("a/", blSubDir: true)));
        // Names are paths from the top folder, so b, which exists just inside a, isn't found.
        Assert.Equal(GulpenResMgrCore.InvalidTaskId, manager.DownloadBatchDir("b", blSubDir: true, forceSync: false, priority: 1));

        // Holds back the downloads, so the batch can't finish before it has been paused and
        // resumed.
        manager.PauseDownload();
        ulong batch = manager.DownloadBatchDir("a", blSubDir: true, forceSync: false, priority: 1);
        Assert.True(manager.PauseTask(batch));
        Assert.True(manager.ResumeTask(batch));
        manager.ResumeDownload();
        Until(manager, () => results.Batches.Count == 1);
        Assert.Equal((batch, 3, 6ul), (results.Batches[0], results.BatchFiles, results.Progress));
        Assert.True(manager.IsBatchDirReady("a", blSubDir: true, out _, out uint ready, out _));
        // The top folder also contains 4, which wasn't part of the batch, so one of the four files
        // is missing.
        Assert.False(manager.IsBatchDirReady("", blSubDir: true, out _, out _, out uint missing));
        Assert.Equal((3u, 1u), (ready, missing));
        Assert.Equal(PanelFiles.DigestOf([1, 2]), manager.GetFileMd5(manager.GetFileId("a/1")));
        Assert.Equal("", manager.GetFileMd5(manager.GetFileId("4")));

        // Existing files are only downloaded again with forceSync.
        manager.DownloadBatchList(["a/1", "nothing"], forceSync: false, priority: 1);
        Until(manager, () => results.Batches.Count == 2);
        Assert.Equal(3, results.BatchFiles);
        manager.DownloadBatchList(["a/1"], forceSync: true, priority: 1);
        Until(manager, () => results.Batches.Count == 3);
        Assert.Equal(4, results.BatchFiles);

        string damaged = Path.Combine(Folders.Persistent, "a/2");
        // Two bytes, like the published content, so the size doesn't reveal the damage.
        File.WriteAllText(damaged, "xx");
        // While the file is open without sharing, the manager can't repair it and has to report
        // the failure. The second attempt follows after the file is closed.
        using (new FileStream(damaged, FileMode.Open, FileAccess.Read, FileShare.None))
        {
            manager.StartRestoreFiles(priority: 1);
            Until(manager, () => results.Restored == false);
        }
        manager.StartRestoreFiles(priority: 1);
        Until(manager, () => results.Restored == true);
        Assert.Equal([1, 2], File.ReadAllBytes(damaged));
        Assert.True(manager.IsFileReady(manager.GetFileId("a/2")));
    });

    /// <summary>If the file existed first, a crash could leave it without a record, and the game couldn't use it.</summary>
    [Fact]
    public void OnDemandFile_IsRecordedBeforeItExists() => FreshClient.Run(static () =>
    {
        string folder = Path.Combine(Folders.Persistent, "ondemand");
        string path = Path.Combine(Folders.Persistent, "a");
        AssetFolders.PutFile(folder, "a", [1]);
        using var service = new UpdateService(folder) { OnDemand = folder };
        service.Start();
        UpdateServices.PlainHttp = true;

        // A folder with the record's name prevents the game from writing it.
        string recordFile = Path.Combine(Folders.Persistent, "downloads.json");
        Directory.CreateDirectory(recordFile);
        // Without a record, the download has to fail and leave no file behind. The success after
        // the folder is deleted shows that nothing else prevented it.
        Assert.False(Download());
        Assert.False(File.Exists(path));
        Directory.Delete(recordFile);
        Assert.True(Download());
        Assert.True(DownloadRecord.Matches("a", path));

        // The file exists, but its content no longer fits the recorded hash, so it must count as
        // not ready and be downloaded again.
        DownloadRecord.Add("a", "old hash");
        Assert.True(Download());
        Assert.True(DownloadRecord.Matches("a", path));

        bool Download()
        {
            var results = new DownloadResults();
            var manager = new GulpenResMgrCore(new GulpenConfig { gulpenServerUrl = LauncherFixture.HostOf(service) }, results);
            Until(manager, () => results.Ready);
            Assert.False(manager.IsFileReady(manager.GetFileId("a")));
            manager.DownloadFile(manager.GetFileId("a"), forceDownload: false, priority: 1);
            // Ends with the first result of either kind, so a failure is returned instead of
            // letting the wait run out.
            Until(manager, () => results.Done.Count + results.Failed == 1);
            return results.Failed == 0;
        }
    });

    /// <summary>Files without a record would count as the player's own, and never be replaced.</summary>
    [Fact]
    public void LostListOfDownloads_IsRestoredForOnDemandFiles() => FreshClient.Run(static () =>
    {
        string folder = Path.Combine(Folders.Persistent, "ondemand");
        foreach (string path in (string[])[folder, Folders.Persistent])
            AssetFolders.PutFile(path, "a", [1]);
        File.WriteAllText(Path.Combine(Folders.Persistent, "downloads.json"), "damaged");
        using var service = new UpdateService(folder) { OnDemand = folder };
        service.Start();
        UpdateServices.PlainHttp = true;
        var results = new DownloadResults();
        var manager = new GulpenResMgrCore(new GulpenConfig { gulpenServerUrl = LauncherFixture.HostOf(service) }, results);
        Until(manager, () => results.Ready);
        // No download was requested. The installed file equals the published one, so loading the
        // list must be enough to restore the record.
        Assert.True(manager.IsFileReady(manager.GetFileId("a")));
        Assert.True(DownloadRecord.Matches("a", Path.Combine(Folders.Persistent, "a")));
    });

    [Fact]
    public void OnDemandFiles_ReportTheirStatus() => FreshClient.Run(static () =>
    {
        string folder = Path.Combine(Folders.Persistent, "ondemand");
        foreach (string name in (string[])["a", "b", "c"])
            AssetFolders.PutFile(folder, name, [1]);
        AssetFolders.PutFile(Folders.Persistent, "a", [1]);
        AssetFolders.PutFile(Folders.Persistent, "b", [2]);
        // a is installed with the published content. b differs from it but has a record, so it's
        // an outdated download. c isn't installed, and gone has a record but isn't published.
        DownloadRecord.Add(new[] { "b", "gone" }.Select(name => KeyValuePair.Create(name, "old hash")));
        using var service = new UpdateService(folder) { OnDemand = folder };
        service.Start();
        UpdateServices.PlainHttp = true;
        var config = new GulpenConfig { showFileList = ShowCurrentFileListType.Gulpen_ShowCurrentFileList_ALL };
        var results = new DownloadResults();
        // The with expression copies the record, so config keeps its defaults, and the text below
        // doesn't depend on the address of the service.
        var manager = new GulpenResMgrCore(config with { gulpenServerUrl = LauncherFixture.HostOf(service) }, results);
        Until(manager, () => results.Ready);
        // Sorted, because the test doesn't depend on the order of the callbacks.
        Assert.Equal("a Normal, b Update, c Add, gone Delete", string.Join(", ", results.Statuses.Order()));
        Assert.Equal(
            """
            {"res_dir":"","gulpen_server":"","gulpen_group_mark_id":"","max_down_speed":10485760,"max_down_task":3,"max_download_pertask":3,
            "need_check":false,"user_id":"","gulpen_product_id":0,"gulpen_game_id":0,"update_type":0,"orcavel_product_id":0,
            "orcavel_app_version":"","orcavel_res_version":"","need_fileRestore":false,"isAuditVersion":false,
            "remove_old_when_update":true,"enable_ios_bgdownload":false,"show_filelist":2}
            """.Replace("\n", ""), config.ToJson());
    });

    /// <summary>
    /// Updates the manager before it tests the condition, so results delivered by that update
    /// already count.
    /// </summary>
    static void Until(GulpenResMgrCore manager, Func<bool> condition) => Headless.Until(() =>
    {
        manager.Update();
        return condition();
    });

    /// <summary>Confirms every update.</summary>
    sealed class ConfirmingLauncher : OrcavelCallBackInterface
    {
        public List<string> Messages { get; } = [];

        public OrcavelMgrImp Manager { get; set; } = null!;

        public void OnNoticeNewVersionInfo(NewVersionInfo newVersionInfo)
        {
            Messages.Add(newVersionInfo.isCurrentNewest ? "newest" : "found");
            // The manager waits for this answer after both kinds of notice, even if there is
            // nothing newer.
            Manager.Continue();
        }

        public void OnUpdateProgressInfo(VERSIONSTAGE curVersionStage, string msg, ulong nowSize, ulong totalSize, bool isDownloading) { }

        /// <summary>
        /// Fails with the error's text, instead of waiting for a "done" that wouldn't come.
        /// </summary>
        public void OnUpdateMessageBoxInfo(string msg, uint errorCode) => Assert.Fail(msg);

        public bool OnNoticeInstallApk(string apkPath) => false;

        public void OnNoticeUpdateSuccess() => Messages.Add("done");

        public void OnNoticeChangeSourceVersion(string newVersionStr) => Messages.Add(newVersionStr);

        public void OnNoticeFirstExtractSuccess() => Messages.Add("extracted");

        public void OnNoticeServerCfgInfo(string config) => Messages.Add(config);
    }

    sealed class DownloadResults : IGulpenCallBack
    {
        public bool Ready { get; private set; }

        public List<ulong> Done { get; } = [];

        public int Failed { get; private set; }

        public List<ulong> Batches { get; } = [];

        public int BatchFiles { get; private set; }

        /// <summary>
        /// The last reported size, not a sum. After a finished batch it equals the batch's total
        /// size.
        /// </summary>
        public ulong Progress { get; private set; }

        /// <summary>
        /// Null until a repair has ended, so waiting for false can't succeed too early.
        /// </summary>
        public bool? Restored { get; private set; }

        public List<string> Statuses { get; } = [];

        /// <summary>
        /// Keeps what follows the last underscore of the enum's name, which gives texts such as "c
        /// Add".
        /// </summary>
        void IGulpenCallBack.OnGulpenFileListItem(string fileName, GulpenFileListStatus st) => Statuses.Add($"{fileName} {$"{st}".Split('_')[^1]}");

        void IGulpenCallBack.OnDownloadBatchProgress(ulong batchTaskId, ulong nowSize, ulong totalSize) => Progress = nowSize;

        void IGulpenCallBack.OnRestoreReturn(bool isSuccess, uint errorCode) => Restored = isSuccess;

        void IGulpenCallBack.OnDownloadBatchReturn(
            ulong batchTaskId, uint fileid, bool isSuccess, uint errorCode, GulpenBatchDownloadType batchType, string strRet)
        {
            Assert.True(isSuccess);
            // One callback reports the batch itself, and the others report its files. BatchFiles
            // goes on counting across batches, so tests compare it with the running total.
            if (batchType == GulpenBatchDownloadType.PBT_BatchTask)
                Batches.Add(batchTaskId);
            else
                BatchFiles++;
        }

        /// <summary>
        /// After a failed start, Ready stays false, so no test goes on without a list of files.
        /// </summary>
        void IGulpenCallBack.OnInitReturn(bool isSuccess, uint errorCode) => Ready = isSuccess;

        void IGulpenCallBack.OnDownloadReturn(ulong taskId, uint fileid, bool isSuccess, uint errorCode)
        {
            // Failures are counted and not asserted, because OnDemandFile_IsRecordedBeforeItExists
            // expects one.
            if (isSuccess)
                Done.Add(taskId);
            else
                Failed++;
        }
    }
}
