using System.Diagnostics;
using System.Text.Json.Nodes;
using Engine;
using Servers;
using static Game.OOVRMobileErrorCodeCheck.error_type;

namespace Game.Tests;

/// <summary>What passes between the launcher and whoever does the work of an update.</summary>
public sealed class UpdateServiceTests
{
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
    public void CodesSayWhatThePlayerIsTold(int code, OOVRMobileErrorCodeCheck.error_type type, int real)
    {
        var info = OOVRMobileErrorCodeCheck.CheckOOVRErrorCode((uint)code);
        Assert.Equal((type, real), (info.m_nErrorType, info.m_nErrorCode));
    }

    /// <summary>In the order in which the library reads it, and whatever the player's folder is called.</summary>
    [Theory]
    [InlineData(UpdateInitType.UpdateInitType_OnlyProgram, 20, "basic_diffupdata", "basic_version predownload_config first_extract")]
    [InlineData(UpdateInitType.UpdateInitType_OnlySource, 21, "full_diff", "basic_version predownload_config first_extract")]
    [InlineData(UpdateInitType.UpdateInitType_SourceCheckAndSync, 19, "filelist_check", "basic_version predownload_config first_extract")]
    [InlineData(UpdateInitType.UpdateInitType_SourceCheckAndSync_Optimize_Full, 19, "filelist_check", "basic_version predownload_config")]
    [InlineData(UpdateInitType.UpdateInitType_SourceCheckAndSync_Optimize_Part, 19, "filelist_check", "basic_version predownload_config")]
    [InlineData(UpdateInitType.UpdateInitType_Only_FirstExtract_Part, 21, "full_diff", "basic_version predownload_config first_extract")]
    public void ARunIsDescribedInJson(UpdateInitType type, int number, string work, string objects)
    {
        string before = Folders.Persistent;
        Folders.Persistent = """/home/J"ürgen\""";
        try
        {
            var info = new UpdateInitInfo { updateInitType = type, mNeedExtractList = "a|b#", gameUpdateUrl = "host" };
            string text = UpdateConfiguration.Write(info, firstExtract: true);
            Assert.All(text, letter => Assert.True(letter < 128));
            var json = JsonNode.Parse(text)!.AsObject();
            Assert.Equal(
                $"m_update_type log_debug log_error log_save_path need_down_size kyrost_path {objects} {work}",
                string.Join(' ', json.Select(member => member.Key)));
            Assert.Equal(number, (int)json["m_update_type"]!);
            Assert.Equal(Folders.Persistent, (string)json["log_save_path"]!);
            Assert.Equal("host", (string)json["basic_version"]!["m_server_url_list"]![0]!);
            if (json[work]!["m_need_extract_dir_list"] is { } parts)
                Assert.Equal("""["a","b",""]""", parts.ToJsonString());
        }
        finally
        {
            Folders.Persistent = before;
        }
    }

    [Fact]
    public void LatestSecondsCountMost()
    {
        var counter = new OrcavelSpeedCounter();
        counter.StartSpeedCounter();
        foreach (uint size in (uint[])[100, 300])
        {
            counter.SetSize(size);
            counter.SpeedCounter(1);
        }
        Assert.Equal(180u, counter.GetSpeed());

        // After an error all begins anew.
        counter.StartSpeedCounter();
        counter.SetSize(50);
        counter.SpeedCounter(1);
        Assert.Equal(50u, counter.GetSpeed());
    }

    /// <summary>The first files come out of their archive, an update follows, and then a folder alone is made good.</summary>
    [Fact]
    public void ARunDoesAsMuchAsItIsToldTo() => FreshClient.Run(static () =>
    {
        string folder = Path.Combine(Folders.Persistent, "newer");
        Folders.Packaged = UpdateStage.Pack(Path.Combine(Folders.Persistent, "packaged"), "0.0.5.8");
        UpdateStage.Pack(folder, "0.0.5.9", ("a/1", "one"), ("b/1", "two"));
        using (var archive = System.IO.Compression.ZipFile.Open(InstalledFiles.FirstArchive, System.IO.Compression.ZipArchiveMode.Create))
        {
            foreach (string name in (string[])["a/first", "b/first"])
            {
                using var file = new StreamWriter(archive.CreateEntry(name).Open());
                file.Write(name);
            }
        }
        using var service = new UpdateService(folder) { Channel = new { tip = "hello" } };
        service.Start();
        UpdateServices.PlainHttp = true;

        Assert.Equal("extracted done", Run(UpdateInitType.UpdateInitType_Only_FirstExtract_Part, "a"));
        Assert.True(DownloadRecord.Matches("a/first", PathOf("a/first")));
        Assert.False(File.Exists(PathOf("b/first")));
        Assert.Equal("""extracted {"tip":"hello"} newest {"tip":"hello"} found 0.0.5.9 done""", Run(UpdateInitType.UpdateInitType_Normal, ""));
        Assert.True(File.Exists(PathOf("b/first")));
        Assert.Equal("two", File.ReadAllText(PathOf("b/1")));

        File.WriteAllText(PathOf("a/1"), "damaged");
        File.WriteAllText(PathOf("b/1"), "damaged");
        Assert.Equal("found 0.0.5.9 done", Run(UpdateInitType.UpdateInitType_SourceCheckAndSync_Optimize_Part, "b|"));
        Assert.Equal(("damaged", "two"), (File.ReadAllText(PathOf("a/1")), File.ReadAllText(PathOf("b/1"))));
        Assert.Equal("newest done", Run(UpdateInitType.UpdateInitType_SourceCheckAndSync_Optimize_Part, "b"));

        // Others may tell the version, and one of them has to answer.
        UpdateStage.Pack(folder, "0.0.6.0", ("a/1", "new"));
        using var behind = new UpdateService(Folders.Packaged);
        behind.Start();
        Assert.Equal("newest done", Run(UpdateInitType.UpdateInitType_OnlySource, "", $"{behind.Url}/version"));
        Assert.Equal(
            """{"tip":"hello"} found 0.0.6.0 done""",
            Run(UpdateInitType.UpdateInitType_OnlySource, "", $"http://127.0.0.1:1/|{service.Url}/version"));

        string PathOf(string name) => Path.Combine(Folders.Persistent, name);

        string Run(UpdateInitType type, string parts, string versions = "")
        {
            var launcher = new Launched();
            var run = launcher.Manager = new OrcavelMgrImp(launcher, new UpdateInitInfo
            {
                updateInitType = type, gameUpdateUrl = UpdateStage.HostOf(service), mNeedExtractList = parts, getChannelConfig = true,
                enableCDNGetVersion = versions.Length > 0, cdnVersionUrl = versions,
            }, chinese: false, needFirstExtract: versions.Length == 0);
            run.StartUpdateService();
            Headless.Until(() =>
            {
                run.DriveUpdateService();
                return launcher.Heard.LastOrDefault() == "done";
            });
            return string.Join(' ', launcher.Heard);
        }
    });

    /// <summary>One at a time: the most urgent first, and none that is paused or was given up.</summary>
    [Fact]
    public void OnDemandFilesComeInTheirOrder() => FreshClient.Run(static () =>
    {
        string folder = Path.Combine(Folders.Persistent, "ondemand");
        foreach (string name in (string[])["a", "b", "c", "d"])
            AssetFolders.PutFile(folder, name, [1]);
        using var service = new UpdateService(folder) { OnDemand = folder };
        service.Start();
        UpdateServices.PlainHttp = true;
        var heard = new Heard();
        var manager = new GulpenResMgrCore(
            new GulpenConfig { gulpenServerUrl = UpdateStage.HostOf(service), maxDownTask = 1 }, heard);
        Until(manager, () => heard.Ready);
        ulong[] tasks = [.. "abcd".Select(name => manager.DownloadFile(manager.GetFileId($"{name}"), forceDownload: false, priority: 1))];
        Assert.Equal(GulpenResMgrCore.InvalidTaskId, manager.DownloadFile(manager.GetFileId("e"), forceDownload: false, priority: 1));
        Assert.True(manager.PauseTask(tasks[0]));
        Assert.True(manager.SetTaskPriority(tasks[2], 9));
        Assert.True(manager.RemoveTask(tasks[3]));
        Assert.False(manager.PauseTask(tasks[3]));
        Until(manager, () => heard.Done.Count == 2);
        Assert.Equal([tasks[2], tasks[1]], heard.Done);
        Assert.False(manager.IsFileReady(manager.GetFileId("a")));
        Assert.True(manager.ResumeTask(tasks[0]));
        Until(manager, () => heard.Done.Count == 3);
        Assert.True(manager.IsFileReady(manager.GetFileId("a")));
    });

    /// <summary>Also when so little comes at a time that none of it takes a millisecond.</summary>
    [Fact]
    public void DownloadsKeepTheirSpeed() => FreshClient.Run(static () =>
    {
        AssetFolders.PutFile(Folders.Persistent, "a", new byte[100_000]);
        using var service = new UpdateService(Folders.Persistent);
        service.Start();
        var begun = Stopwatch.StartNew();
        new Downloader { BufferSize = 100, MaxSpeed = 500_000 }.Read(service.Url + "/files/a", CancellationToken.None).Wait();
        Assert.True(begun.ElapsedMilliseconds >= 190);
    });

    [Fact]
    public void APausedDownloadStopsAndGoesOnFromThere() => FreshClient.Run(static () =>
    {
        string folder = Path.Combine(Folders.Persistent, "ondemand");
        AssetFolders.PutFile(folder, "a", new byte[1 << 20]);
        using var service = new UpdateService(folder) { OnDemand = folder };
        service.Start();
        UpdateServices.PlainHttp = true;
        var heard = new Heard();
        var manager = new GulpenResMgrCore(
            new GulpenConfig { gulpenServerUrl = UpdateStage.HostOf(service), maxDownloadSpeed = 100 }, heard);
        Until(manager, () => heard.Ready);
        ulong task = manager.DownloadFile(manager.GetFileId("a"), forceDownload: false, priority: 1);
        Until(manager, () => manager.GetDownloadTaskInfo(task) is { downloadSize: > 0 });

        // The rest would take hours if the download had only been told to wait.
        Assert.True(manager.PauseTask(task));
        manager.SetDLMaxSpeed(0);
        Assert.True(manager.ResumeTask(task));
        Until(manager, () => heard.Done.Count == 1);
        Assert.Null(manager.GetDownloadTaskInfo(task));
    });

    [Fact]
    public void FoldersOfOnDemandFilesComeTogetherAndAreRestored() => FreshClient.Run(static () =>
    {
        string folder = Path.Combine(Folders.Persistent, "ondemand");
        foreach (string name in (string[])["a/1", "a/2", "a/b/3", "4"])
            AssetFolders.PutFile(folder, name, [1, 2]);
        using var service = new UpdateService(folder) { OnDemand = folder };
        service.Start();
        UpdateServices.PlainHttp = true;
        var heard = new Heard();
        var manager = new GulpenResMgrCore(new GulpenConfig { gulpenServerUrl = UpdateStage.HostOf(service) }, heard);
        Until(manager, () => heard.Ready);
        Assert.True(manager.GetBatchDirFileCount("a", false, out uint count));
        Assert.Equal((2u, 6ul), (count, manager.GetBatchDirSizeCompressed("a/", true)));
        Assert.Equal(GulpenResMgrCore.InvalidTaskId, manager.DownloadBatchDir("b", true, false, 1));

        manager.PauseDownload();
        ulong batch = manager.DownloadBatchDir("a", blSubDir: true, forceSync: false, priority: 1);
        Assert.True(manager.PauseTask(batch));
        Assert.True(manager.ResumeTask(batch));
        manager.ResumeDownload();
        Until(manager, () => heard.Batches.Count == 1);
        Assert.Equal((batch, 3, 6ul), (heard.Batches[0], heard.OfBatches, heard.Progress));
        Assert.True(manager.IsBatchDirReady("a", true, out _, out uint ready, out _));
        Assert.False(manager.IsBatchDirReady("", true, out _, out _, out uint missing));
        Assert.Equal((3u, 1u), (ready, missing));
        Assert.Equal(PanelFiles.DigestOf([1, 2]), manager.GetFileMd5(manager.GetFileId("a/1")));
        Assert.Equal("", manager.GetFileMd5(manager.GetFileId("4")));

        // What is here already comes again only if that is wanted.
        manager.DownloadBatchList(["a/1", "nothing"], forceSync: false, priority: 1);
        Until(manager, () => heard.Batches.Count == 2);
        Assert.Equal(3, heard.OfBatches);
        manager.DownloadBatchList(["a/1"], forceSync: true, priority: 1);
        Until(manager, () => heard.Batches.Count == 3);
        Assert.Equal(4, heard.OfBatches);

        string damaged = Path.Combine(Folders.Persistent, "a/2");
        File.WriteAllText(damaged, "xx");
        manager.StartRestoreFiles(priority: 1);
        Until(manager, () => heard.Restored);
        Assert.Equal([1, 2], File.ReadAllBytes(damaged));
        Assert.True(manager.IsFileReady(manager.GetFileId("a/2")));
    });

    /// <summary>The program may end between a file and its note, and without the note the file is of no use.</summary>
    [Fact]
    public void EachOnDemandFileIsNoted() => FreshClient.Run(static () =>
    {
        string folder = Path.Combine(Folders.Persistent, "ondemand");
        string place = Path.Combine(Folders.Persistent, "a");
        AssetFolders.PutFile(folder, "a", [1]);
        using var service = new UpdateService(folder) { OnDemand = folder };
        service.Start();
        UpdateServices.PlainHttp = true;

        // Something is in the way of the note.
        string notes = Path.Combine(Folders.Persistent, "downloads.json");
        Directory.CreateDirectory(notes);
        Assert.False(Fetch());
        Assert.False(File.Exists(place));
        Directory.Delete(notes);
        Assert.True(Fetch());
        Assert.True(DownloadRecord.Matches("a", place));

        DownloadRecord.Note("a", "that of an older one");
        Assert.True(Fetch());
        Assert.True(DownloadRecord.Matches("a", place));

        bool Fetch()
        {
            var heard = new Heard();
            var manager = new GulpenResMgrCore(new GulpenConfig { gulpenServerUrl = UpdateStage.HostOf(service) }, heard);
            Until(manager, () => heard.Ready);
            Assert.False(manager.IsFileReady(manager.GetFileId("a")));
            manager.DownloadFile(manager.GetFileId("a"), forceDownload: false, priority: 1);
            Until(manager, () => heard.Done.Count + heard.Failed == 1);
            return heard.Failed == 0;
        }
    });

    /// <summary>Otherwise they would count as the player's own, and never be replaced.</summary>
    [Fact]
    public void OnDemandFilesOutliveALostListOfDownloads() => FreshClient.Run(static () =>
    {
        string folder = Path.Combine(Folders.Persistent, "ondemand");
        foreach (string place in (string[])[folder, Folders.Persistent])
            AssetFolders.PutFile(place, "a", [1]);
        File.WriteAllText(Path.Combine(Folders.Persistent, "downloads.json"), "damaged");
        using var service = new UpdateService(folder) { OnDemand = folder };
        service.Start();
        UpdateServices.PlainHttp = true;
        var heard = new Heard();
        var manager = new GulpenResMgrCore(new GulpenConfig { gulpenServerUrl = UpdateStage.HostOf(service) }, heard);
        Until(manager, () => heard.Ready);
        Assert.True(manager.IsFileReady(manager.GetFileId("a")));
        Assert.True(DownloadRecord.Matches("a", Path.Combine(Folders.Persistent, "a")));
    });

    [Fact]
    public void OnDemandFilesAreListed() => FreshClient.Run(static () =>
    {
        string folder = Path.Combine(Folders.Persistent, "ondemand");
        foreach (string name in (string[])["a", "b", "c"])
            AssetFolders.PutFile(folder, name, [1]);
        AssetFolders.PutFile(Folders.Persistent, "a", [1]);
        AssetFolders.PutFile(Folders.Persistent, "b", [2]);
        DownloadRecord.Note(new[] { "b", "gone" }.Select(name => KeyValuePair.Create(name, "that of an older one")));
        using var service = new UpdateService(folder) { OnDemand = folder };
        service.Start();
        UpdateServices.PlainHttp = true;
        var config = new GulpenConfig { showFileList = ShowCurrentFileListType.Gulpen_ShowCurrentFileList_ALL };
        var heard = new Heard();
        var manager = new GulpenResMgrCore(config with { gulpenServerUrl = UpdateStage.HostOf(service) }, heard);
        Until(manager, () => heard.Ready);
        Assert.Equal("a Normal, b Update, c Add, gone Delete", string.Join(", ", heard.Listed.Order()));
        Assert.Equal(
            """
            {"res_dir":"","gulpen_server":"","gulpen_group_mark_id":"","max_down_speed":10485760,"max_down_task":3,"max_download_pertask":3,
            "need_check":false,"user_id":"","gulpen_product_id":0,"gulpen_game_id":0,"update_type":0,"orcavel_product_id":0,
            "orcavel_app_version":"","orcavel_res_version":"","need_fileRestore":false,"isAuditVersion":false,
            "remove_old_when_update":true,"enable_ios_bgdownload":false,"show_filelist":2}
            """.Replace("\n", ""), config.ToJson());
    });

    static void Until(GulpenResMgrCore manager, Func<bool> condition) => Headless.Until(() =>
    {
        manager.Update();
        return condition();
    });

    /// <summary>Goes on with whatever is found.</summary>
    sealed class Launched : OrcavelCallBackInterface
    {
        public List<string> Heard { get; } = [];

        public OrcavelMgrImp Manager { get; set; } = null!;

        public void OnNoticeNewVersionInfo(NewVersionInfo newVersionInfo)
        {
            Heard.Add(newVersionInfo.isCurrentNewest ? "newest" : "found");
            Manager.Continue();
        }

        public void OnUpdateProgressInfo(VERSIONSTAGE curVersionStage, string msg, ulong nowSize, ulong totalSize, bool isDownloading) { }

        public void OnUpdateMessageBoxInfo(string msg, uint errorCode) => Assert.Fail(msg);

        public bool OnNoticeInstallApk(string apkPath) => false;

        public void OnNoticeUpdateSuccess() => Heard.Add("done");

        public void OnNoticeChangeSourceVersion(string newVersionStr) => Heard.Add(newVersionStr);

        public void OnNoticeFirstExtractSuccess() => Heard.Add("extracted");

        public void OnNoticeServerCfgInfo(string config) => Heard.Add(config);
    }

    sealed class Heard : IGulpenCallBack
    {
        public bool Ready { get; private set; }

        public List<ulong> Done { get; } = [];

        public int Failed { get; private set; }

        public List<ulong> Batches { get; } = [];

        public int OfBatches { get; private set; }

        public ulong Progress { get; private set; }

        public bool Restored { get; private set; }

        public List<string> Listed { get; } = [];

        void IGulpenCallBack.OnGulpenFileListItem(string fileName, GulpenFileListStatus st) => Listed.Add($"{fileName} {$"{st}".Split('_')[^1]}");

        void IGulpenCallBack.OnDownloadBatchProgress(ulong batchTaskId, ulong nowSize, ulong totalSize) => Progress = nowSize;

        void IGulpenCallBack.OnRestoreReturn(bool isSuccess, uint errorCode) => Restored = isSuccess;

        void IGulpenCallBack.OnDownloadBatchReturn(
            ulong batchTaskId, uint fileid, bool isSuccess, uint errorCode, GulpenBatchDownloadType batchType, string strRet)
        {
            Assert.True(isSuccess);
            if (batchType == GulpenBatchDownloadType.PBT_BatchTask)
                Batches.Add(batchTaskId);
            else
                OfBatches++;
        }

        void IGulpenCallBack.OnInitReturn(bool isSuccess, uint errorCode) => Ready = isSuccess;

        void IGulpenCallBack.OnDownloadReturn(ulong taskId, uint fileid, bool isSuccess, uint errorCode)
        {
            if (isSuccess)
                Done.Add(taskId);
            else
                Failed++;
        }
    }
}
