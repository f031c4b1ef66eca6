using System.Diagnostics;
using System.Text.Json;
using Engine;
using Engine.Display;
using Engine.Kit;
using Engine.Scenes;
using Servers;

namespace Game.Tests;

/// <summary>The launcher, with real files from a real server.</summary>
public sealed class LauncherTests
{
    const string ChangedFile = "a/1";
    const string FileUrl = "/files/" + ChangedFile;
    /// <summary>
    /// FileList.Packaged is the list's name in a packaged or published folder. An installed update
    /// keeps its list as filelist.json in the persistent folder.
    /// </summary>
    const string ListUrl = "/files/" + FileList.Packaged;

    /// <summary>Environment variables for <see cref="StartOther"/>: the folder of the installed game, and the update server.</summary>
    const string HomeVariable = "LAUNCHER_TEST_HOME";
    /// <summary>
    /// Its presence also marks the second process, see
    /// CrashDuringAnUpdate_IsRepairedAtTheNextStart.
    /// </summary>
    const string HostVariable = "LAUNCHER_TEST_HOST";

    /// <summary>Short, to save time, but long enough for a busy computer to respond.</summary>
    static TimeSpan ShortTimeout => TimeSpan.FromSeconds(2);

    /// <summary>Large enough to arrive in several parts.</summary>
    static readonly string newContent = new string('w', 300_000) + "!";

    /// <summary>
    /// Computed at each use, because Folders.Persistent can change, as in Update. This folder and
    /// Newer lie inside the persistent folder, so Publish deletes them together with the installed
    /// files.
    /// </summary>
    static string Packaged => Path.Combine(Folders.Persistent, "packaged");

    static string Newer => Path.Combine(Folders.Persistent, "newer");

    /// <summary>
    /// Follows one installation through four starts: a confirmed update, a start with nothing to
    /// do, a repair, and a program that brings newer content than the server.
    /// </summary>
    [Fact]
    public void NewVersion_DownloadsOnlyChangedFiles() => FreshClient.Run(static () =>
    {
        using var service = Publish();
        var requests = new List<string>();
        service.Watcher = path =>
        {
            lock (requests)
                requests.Add(path);
        };
        using var launcher = new LauncherFixture(LauncherFixture.HostOf(service));
        launcher.Until(() => LauncherFixture.Message != null);
        // The size comes from newContent: 300,001 bytes / 1,048,576 is 0.286, shown as 0.29.
        Assert.Equal("new 0.0.5.9, 0.29 MB", LauncherFixture.Message);
        launcher.Confirm();
        launcher.Until(() => LauncherFixture.InGame);
        AssertNew(ChangedFile);
        // same/1 is equal in both versions, so the packaged copy suffices and none may appear
        // among the downloads.
        Assert.False(File.Exists(Path.Combine(Folders.Persistent, "same/1")));

        // The sum of the program's version 1.11.0.0 and the content's version 0.0.5.9.
        Assert.Equal("1.11.5.9", LauncherFixture.Version);

        requests.Clear();
        launcher.Start();
        launcher.Until(() => LauncherFixture.InGame);
        // Comparing the versions has to be enough here. The addresses of the list and of the files
        // both begin with /files, so neither may be requested.
        Assert.DoesNotContain(requests, path => path.StartsWith("/files"));

        File.WriteAllText(Path.Combine(Folders.Persistent, ChangedFile), "damaged");
        File.WriteAllText(Path.Combine(Folders.Persistent, "filelist.json"), "damaged");
        // The repair has to work although both the file and its list are damaged. It asks for no
        // confirmation, so the test waits directly for the game.
        PlatformManager.Instance.MarkFix();
        launcher.Start();
        launcher.Until(() => LauncherFixture.InGame);
        AssertNew(ChangedFile);

        // When the program itself has newer content, the downloaded files are deleted.
        LauncherFixture.Pack(Packaged, "0.0.6.0", (ChangedFile, "newest"));
        launcher.Start();
        launcher.Until(() => LauncherFixture.InGame);
        Assert.Equal("1.11.6.0", LauncherFixture.Version);
        Assert.False(File.Exists(Path.Combine(Folders.Persistent, ChangedFile)));
    });

    /// <summary>Testers have to hold F5 for some frames. Meanwhile, a fast service could already respond.</summary>
    [Fact]
    public void Tester_GetsThePrereleaseVersion() => FreshClient.Run(static () =>
    {
        using var prerelease = Publish();
        using var release = new UpdateService(Packaged);
        release.Start();
        UpdateServices.PreRelease = LauncherFixture.HostOf(prerelease);
        using var launcher = new LauncherFixture(LauncherFixture.HostOf(release));
        launcher.Press(Key.F5);
        launcher.Start();
        // Either outcome ends the wait. If the answer of the release service were used, the game
        // would start, and the assertion below would find no message.
        launcher.Until(() =>
        {
            Thread.Sleep(10); // Frames take longer in the real game.
            return LauncherFixture.InGame || LauncherFixture.Message != null;
        });
        Assert.Equal("new 0.0.5.9, 0.29 MB", LauncherFixture.Message);
    });

    [Fact]
    public void ProgressBar_FillsWhileTheServiceIsSilent() => FreshClient.Run(static () =>
    {
        using var service = Publish();
        // Has to be set before the fixture exists, because its creation already leads to the first
        // request.
        service.Faults = new Faults { Silent = true };
        Headless.Prepare();
        using var launcher = new LauncherFixture(LauncherFixture.HostOf(service));
        var bar = World.Find("progress")!.Get<ProgressBar>()!;
        launcher.Until(() =>
        {
            Headless.Step(0.1);
            return bar.Value > 0;
        });
        float before = bar.Value;
        for (int i = 0; i < 10; i++)
            Headless.Step(0.1);
        // Ten steps of 0.1 seconds make one second, in which the bar moves by a quarter although
        // the service sends nothing. The first value is read after the bar has begun to move, so
        // the time before doesn't count.
        Assert.Equal(before + 0.25f, bar.Value, 0.01f);
    });

    /// <summary>Without the list, the downloaded files aren't used.</summary>
    [Fact]
    public void LostListOfDownloads_IsRestoredByARepair() => FreshClient.Run(static () =>
    {
        using var service = Publish();
        foreach (string name in (string[])[ChangedFile, FileList.VersionFile])
            AssetFolders.PutFile(Folders.Persistent, name, File.ReadAllBytes(Path.Combine(Newer, name)));
        File.Copy(Path.Combine(Newer, FileList.Packaged), Path.Combine(Folders.Persistent, "filelist.json"));
        File.WriteAllText(Path.Combine(Folders.Persistent, "downloads.json"), "damaged");
        Assert.False(DownloadRecord.Matches(ChangedFile, Path.Combine(Folders.Persistent, ChangedFile)));
        PlatformManager.Instance.MarkFix();
        using var launcher = new LauncherFixture(LauncherFixture.HostOf(service));
        launcher.Until(() => LauncherFixture.InGame);
        AssertNew(ChangedFile);
    });

    [Fact]
    public void RepairWithoutChangedFiles_StillInstallsTheNewestVersion() => FreshClient.Run(static () =>
    {
        using var service = Publish();
        // Packs the new version again without the changed file. Its list then names nothing that
        // differs from the installed content, so the repair has no file to fetch, but must still
        // raise the version.
        LauncherFixture.Pack(Newer, "0.0.5.9", ("same/1", "same"));
        PlatformManager.Instance.MarkFix();
        Folders.Settings = Path.Combine(Folders.Persistent, "players/ann"); // the next game may start with another player's settings
        using var launcher = new LauncherFixture(LauncherFixture.HostOf(service));
        launcher.Until(() => LauncherFixture.InGame);
        Assert.Equal("1.11.5.9", LauncherFixture.Version);
    });

    [Fact]
    public void DamagedFile_IsRepairedAtTheNextStart() => FreshClient.Run(static () =>
    {
        using var service = Publish();
        using var launcher = new LauncherFixture(LauncherFixture.HostOf(service));
        launcher.Until(() => LauncherFixture.Message != null);
        launcher.Confirm();
        launcher.Until(() => LauncherFixture.InGame);
        string file = Path.Combine(Folders.Persistent, ChangedFile);

        // The wrong size is noticed at the start, and the wrong content when the file is used.
        File.WriteAllText(file, "w");
        Restart();
        // Replaces just the last character. The size stays at 300,001 bytes, so the check of sizes
        // at the start can't notice the damage.
        File.WriteAllText(file, newContent.Replace('!', '?'));
        // This call is the use of the file that notices the wrong content, so it has to come
        // before the restart that repairs it.
        Assert.False(DownloadRecord.Matches(ChangedFile, file));
        Restart();
        Assert.False(InstalledFiles.NeedRepair());

        void Restart()
        {
            launcher.Start();
            launcher.Until(() => LauncherFixture.InGame);
            AssertNew(ChangedFile);
        }
    });

    /// <summary>Without the lists, an existing file could be one of the player's own, so the game keeps a copy.</summary>
    [Fact]
    public void LostLists_CauseANewDownloadOfAllFiles() => FreshClient.Run(static () =>
    {
        using var service = Publish();
        AssetFolders.PutFile(Folders.Persistent, ChangedFile, "mine"u8.ToArray());
        // The version already equals the published one, so comparing versions would find nothing
        // to do. The missing lists must cause the download.
        AssetFolders.PutFile(Folders.Persistent, FileList.VersionFile, "0.0.5.9"u8.ToArray());
        using var launcher = new LauncherFixture(LauncherFixture.HostOf(service));
        launcher.Until(() => LauncherFixture.InGame);
        AssertNew(ChangedFile);
        Assert.Equal("mine", File.ReadAllText(Path.Combine(Folders.Persistent, ChangedFile + ".old")));
        Assert.False(InstalledFiles.NeedRepair());
    });

    [Fact]
    public void FailingServer_ShowsAMessageAndAllowsARetry() => FreshClient.Run(static () =>
    {
        UpdateServices.ResponseTimeout = ShortTimeout;
        // The server disconnects after five bytes, never responds, or sends wrong bytes.
        Faults[] faults = [new() { Cut = 5 }, new() { Silent = true }, new() { Corrupt = 1 }];
        foreach (string stage in (string[])["/version", ListUrl, FileUrl])
        {
            // Corrupt files cause no message. The player can play, and the next start tries again.
            foreach (var fault in stage == "/version" ? faults : faults[..2])
            {
                using var service = Publish();
                // The watcher is called before the response is sent, so the fault hits the chosen
                // stage, and other requests are answered normally. It has to be set before the
                // fixture causes the request for /version.
                service.Watcher = path => service.Faults = path == stage ? fault : new Faults();
                using var launcher = new LauncherFixture(LauncherFixture.HostOf(service));
                launcher.Until(() => LauncherFixture.Message != null);
                // For a file, the first message is the question about the update, and the failure
                // follows the confirmation. In the other stages, the first message already is the
                // failure.
                if (stage == FileUrl)
                {
                    launcher.Confirm();
                    launcher.Until(() => LauncherFixture.Message != null);
                }
                // The reason, and then details in parentheses.
                Assert.EndsWith(")", LauncherFixture.Message);
                Assert.Equal(fault.Silent, LauncherFixture.Message!.StartsWith("silence"));
                // The watcher is removed first, because a request that still reached it could set
                // the fault again.
                service.Watcher = null;
                service.Faults = new Faults();
                launcher.Confirm();

                // A confirmed update isn't confirmed again.
                if (stage != FileUrl)
                {
                    launcher.Until(() => LauncherFixture.Message != null);
                    Assert.StartsWith("new", LauncherFixture.Message);
                    launcher.Confirm();
                }
                launcher.Until(() => LauncherFixture.InGame);
                AssertNew(ChangedFile);
            }
        }
    });

    /// <summary>The list is published before its files. Until they follow, the player uses the old version.</summary>
    [Fact]
    public void IncompletelyPublishedUpdate_IsInstalledAtALaterStart() => FreshClient.Run(static () =>
    {
        UpdateServices.ResponseTimeout = ShortTimeout;
        using var service = Publish();
        string published = Path.Combine(Newer, ChangedFile);
        // The list was packed for newContent, so the launcher receives a file that doesn't fit the
        // list.
        File.WriteAllText(published, "old");
        using var launcher = new LauncherFixture(LauncherFixture.HostOf(service));
        ConfirmUpdate();
        Assert.Equal("1.11.5.8", LauncherFixture.Version);
        File.WriteAllText(published, newContent);
        launcher.Start();
        ConfirmUpdate();
        AssertNew(ChangedFile);

        void ConfirmUpdate()
        {
            launcher.Until(() => LauncherFixture.Message != null);
            launcher.Confirm();
            // A message ends the wait as well. An unexpected one then fails the assertion below
            // directly, instead of letting the wait run out.
            launcher.Until(() => LauncherFixture.InGame || LauncherFixture.Message != null);
            Assert.Null(LauncherFixture.Message);
        }
    });

    /// <summary>For example, the game can't start without the servers on this computer.</summary>
    [Fact]
    public void FailedPrerequisite_CanBeRetried() => FreshClient.Run(static () =>
    {
        const int NoSpace = 28;
        Exception? error = new IOException("No space left on device", NoSpace);
        // The lambda captures the variable, not its value, so each assignment to error below
        // decides how the next attempt ends.
        Launcher.Prerequisite = () => error != null ? Task.FromException(error) : Task.CompletedTask;
        using var service = Publish();
        using var launcher = new LauncherFixture(LauncherFixture.HostOf(service));
        launcher.Until(() => LauncherFixture.Message != null);
        launcher.Confirm();
        launcher.Until(() => LauncherFixture.Message != null);
        Assert.StartsWith("full (", LauncherFixture.Message);
        error = new UnauthorizedAccessException();
        launcher.Confirm();
        launcher.Until(() => LauncherFixture.Message != null);
        Assert.StartsWith($"closed: {Folders.Persistent} (", LauncherFixture.Message);
        error = null;
        launcher.Confirm();
        launcher.Until(() => LauncherFixture.InGame);
    });

    [Fact]
    public void ChangedTables_AreDownloadedAtTheStartAndDuringTheGame() => FreshClient.Run(static () =>
    {
        const string Tables = "common2/1001";
        string folder = Path.Combine(Folders.Persistent, "ondemand");
        string installed = Path.Combine(Folders.Persistent, Tables);
        AssetFolders.PutFile(folder, Tables, File.ReadAllBytes(Path.Combine(Folders.Packaged, "common/1001")));
        WriteList("0.0.7.1", Tables);
        // The regular content is served from the installed folder itself, so no regular update is
        // due, and the test deals with the on-demand tables alone.
        using var service = new UpdateService(Folders.Packaged) { OnDemand = folder };
        service.Start();
        using var launcher = new LauncherFixture(LauncherFixture.HostOf(service));
        launcher.Confirm();
        launcher.Until(() => LauncherFixture.InGame);
        Assert.True(DownloadRecord.Matches(Tables, installed));
        Assert.Equal("0.0.7.1", DBResourceSys.DownloadedVersion);

        // If some files of a version can't be downloaded, the previous version stays in use.
        WriteList("0.0.7.2", Tables, "missing");
        launcher.Start();
        launcher.Until(() => LauncherFixture.InGame);
        Assert.Equal("0.0.7.1", DBResourceSys.DownloadedVersion);

        // Even without the service, the next start uses the same tables.
        StartWithoutService();
        Assert.Equal("0.0.7.1", DBResourceSys.DownloadedVersion);

        Headless.Start();
        bool refreshed = false;
        // Registered before the check begins, so the event can't be missed.
        GameEvents.GameDataConfigRefreshed.Add(() => refreshed = true);
        File.AppendAllText(Path.Combine(folder, Tables), "!");
        // The last part of this version is far above 65,535, so 16 bits per part wouldn't be
        // enough.
        WriteList("0.0.7.20261229", Tables);
        GNetReconnectManager.Instance.CheckLatestResBackgroud();
        launcher.Until(() => refreshed);
        Assert.Equal(File.ReadAllBytes(Path.Combine(folder, Tables)), File.ReadAllBytes(installed));
        Assert.Equal("0.0.7.20261229", DBResourceSys.DownloadedVersion);

        // An incomplete version isn't used.
        WriteList("0.0.7.20261230", Tables, "missing");
        CheckKeepsVersion();

        // Init cancels a running check, whose callback must still be called.
        File.AppendAllText(Path.Combine(folder, Tables), "!");
        bool isEnded = false;
        // The callback starts a check and calls Init again at once, so the check is cancelled
        // while it has hardly begun. Then isEnded becomes true only if the cancelled check still
        // reports its end.
        GulpenComponent.GetInstance().Init(() =>
        {
            GulpenComponent.GetInstance().StartCheckLatestRes(() => isEnded = true, fromLaunch: false);
            GulpenComponent.GetInstance().Init(static () => { });
        });
        launcher.Until(() => isEnded);

        // A callback that fails doesn't prevent the next check.
        bool hasFailed = false;
        GulpenComponent.GetInstance().StartCheckLatestResBackgroud(() =>
        {
            hasFailed = true;
            throw new InvalidOperationException("a script's mistake");
        });
        launcher.Until(() => hasFailed);

        // A version with an invalid list of files isn't used either.
        File.WriteAllText(Path.Combine(folder, "gulpenFilelist.json"), "{}");
        // This is also the next check after the failed callback above: its wait ends only if
        // checks still run.
        CheckKeepsVersion();

        void StartWithoutService()
        {
            UpdateServices.Release = "";
            // Without this reset, the static value from the last start would satisfy the
            // assertion. Together with the destroyed component, it makes sure that the version is
            // really determined anew.
            DBResourceSys.DownloadedVersion = "0.0.0.0";
            GulpenComponent.GetInstance().Object.DestroyNow();
            launcher.Start();
            launcher.Until(() => LauncherFixture.InGame);
            UpdateServices.Release = LauncherFixture.HostOf(service);
        }

        void WriteList(string version, params string[] files) =>
            File.WriteAllText(Path.Combine(folder, "gulpenFilelist.json"), JsonSerializer.Serialize(new { files, version }));

        void CheckKeepsVersion()
        {
            bool done = false;
            GulpenComponent.GetInstance().StartCheckLatestResBackgroud(() => done = true);
            launcher.Until(() => done);
            Assert.Equal("0.0.7.20261229", DBResourceSys.DownloadedVersion);
        }
    });

    /// <summary>The game must not run downloaded programs.</summary>
    [Fact]
    public void NewProgram_HasToBeInstalledByThePlayer() => FreshClient.Run(static () =>
    {
        foreach (bool forced in (bool[])[true, false])
        {
            // Called for the folders it fills. Its service is disposed, because this test needs
            // one with a package and the Forced setting.
            Publish().Dispose();
            File.WriteAllText(Path.Combine(Newer, "AppLocalVer.txt"), "1.12.0.0");
            // The content keeps the installed version, so the program is the one thing that is
            // new.
            File.WriteAllText(Path.Combine(Newer, "resource_version.txt"), "0.0.5.8");
            using var service = new UpdateService(Newer) { Package = Path.Combine(Newer, ChangedFile), Forced = forced };
            service.Start();
            using var launcher = new LauncherFixture(LauncherFixture.HostOf(service));
            launcher.Until(() => LauncherFixture.Message != null);
            Assert.Equal("program 1.12.0.0, 0.29 MB", LauncherFixture.Message);
            Assert.Equal(forced, World.Find("CancelBtn") == null);
            launcher.Confirm();
            launcher.Until(() => LauncherFixture.Message != null);
            AssertDownloaded();

            // The second start uses the existing download.
            launcher.Start();
            launcher.Until(() => LauncherFixture.Message != null);
            AssertDownloaded();
            launcher.Confirm();
            // The same confirmation has two meanings: a forced update ends the game loop, while an
            // optional one lets the player go on with the old program.
            if (forced)
                Assert.False(GameLoop.Running);
            else
                launcher.Until(() => LauncherFixture.InGame);
        }

        static void AssertDownloaded()
        {
            Assert.StartsWith("here: ", LauncherFixture.Message);
            // The path begins after "here: ", which has six characters.
            Assert.Equal(newContent, File.ReadAllText(LauncherFixture.Message![6..]));
        }
    });

    /// <summary>
    /// Three ways to reach a wrong file: leaving the folder with "..", overwriting the player's
    /// preferences inside it, and an absolute path, for which Path.Combine ignores the folder in
    /// front.
    /// </summary>
    [Theory]
    [InlineData("../outside")]
    [InlineData("preferences.json")]
    [InlineData("/etc/outside")]
    public void UpdateWithForeignFiles_ChangesNothing(string name)
    {
        // A static lambda can't capture the parameter, so the name is passed through AppContext.
        AppContext.SetData("name", name);
        FreshClient.Run(static () =>
        {
            // The prefix "x" keeps the new file inside the folder. Without the prefix, the list names a forbidden file.
            using var service = Publish(("x" + AppContext.GetData("name"), "rubbish"));
            string list = File.ReadAllText(Path.Combine(Newer, FileList.Packaged));
            File.WriteAllText(Path.Combine(Newer, FileList.Packaged), list.Replace("\"x", "\""));
            Preferences.Set("mine", "saved");
            UpdateServices.ResponseTimeout = ShortTimeout;
            using var launcher = new LauncherFixture(LauncherFixture.HostOf(service));
            launcher.Until(() => LauncherFixture.InGame);
            Assert.Equal("1.11.5.8", LauncherFixture.Version);
            Preferences.Finish();
            Assert.Contains("saved", File.ReadAllText(Path.Combine(Folders.Persistent, "preferences.json")));
        });
    }

    /// <summary>Ten times, kills a second process at a random moment of its update. That process runs this test, too.</summary>
    [Fact]
    public void CrashDuringAnUpdate_IsRepairedAtTheNextStart()
    {
        // Without this branch, the second process would start processes of its own.
        if (Environment.GetEnvironmentVariable(HostVariable) != null)
        {
            FreshClient.Run(Update);
            return;
        }
        var random = new Random();
        for (int i = 0; i < 10; i++)
        {
            // Waits for 1 to 7 requests and then for 0 to 29 milliseconds more, so the kills hit
            // different steps of the update.
            int requests = random.Next(1, 8);
            int milliseconds = random.Next(30);
            AppContext.SetData("moment", (requests, milliseconds));
            FreshClient.Run(static () =>
            {
                var (requests, milliseconds) = ((int, int))AppContext.GetData("moment")!;
                using var service = Publish(("b/1", newContent), ("b/2", newContent), ("c", "new"));
                service.Faults = new Faults { Delay = 5 };
                using var enoughRequests = new CountdownEvent(requests);
                service.Watcher = _ =>
                {
                    // Signal throws an exception when the count is already zero, and the update
                    // can send more requests than the test waits for.
                    if (!enoughRequests.IsSet)
                        enoughRequests.Signal();
                };
                using (var process = StartOther(LauncherFixture.HostOf(service)))
                {
                    Assert.True(enoughRequests.Wait(Headless.Patience));
                    Thread.Sleep(milliseconds);
                    process.Kill();
                    process.WaitForExit();
                }
                service.Watcher = null;
                using var launcher = new LauncherFixture(LauncherFixture.HostOf(service));
                // Depending on the moment of the kill, the launcher asks about the update again or
                // continues without a question. Both end this wait.
                launcher.Until(() => LauncherFixture.InGame || LauncherFixture.Message != null);
                launcher.Confirm();
                launcher.Until(() => LauncherFixture.InGame);
                Assert.Equal("1.11.5.9", LauncherFixture.Version);
                AssertNew(ChangedFile, "b/1", "b/2");
                Assert.False(Directory.Exists(InstalledFiles.UpdateFolder));
            });
        }
    }

    [Fact]
    public void VersionPublishedDuringAnUpdate_NeedsNoSecondConfirmation() => FreshClient.Run(static () =>
    {
        using var service = Publish();
        using var launcher = new LauncherFixture(LauncherFixture.HostOf(service));
        launcher.Until(() => LauncherFixture.Message != null);
        service.Watcher = path =>
        {
            if (path != FileUrl)
                return;
            // Comes first, or the request for the newer a/1 would pack the version once more.
            service.Watcher = null;
            LauncherFixture.Pack(Newer, "0.0.6.0", (ChangedFile, "newest"));
        };
        launcher.Confirm();
        launcher.Until(() => LauncherFixture.InGame || LauncherFixture.Message != null);
        Assert.Null(LauncherFixture.Message);
        Assert.Equal("1.11.6.0", LauncherFixture.Version);
        Assert.Equal("newest", File.ReadAllText(Path.Combine(Folders.Persistent, ChangedFile)));
    });

    /// <summary>Updates the game in the other process.</summary>
    static void Update()
    {
        // Has to precede the next line, because Packaged is derived from this folder.
        Folders.Persistent = Environment.GetEnvironmentVariable(HomeVariable)!;
        Folders.Packaged = Packaged;
        using var launcher = new LauncherFixture(Environment.GetEnvironmentVariable(HostVariable)!);
        launcher.Until(() => LauncherFixture.Message != null);
        launcher.Confirm();
        launcher.Until(() => LauncherFixture.InGame);
    }

    /// <summary>
    /// Runs just the crash test in a new process. The process inherits this one's environment plus
    /// the two variables, and the redirection keeps its output out of this run's output.
    /// </summary>
    static Process StartOther(string host) => Process.Start(new ProcessStartInfo("dotnet",
        [Path.Combine(AppContext.BaseDirectory, "Client.Tests.dll"), "-method",
            $"{typeof(LauncherTests).FullName}.{nameof(CrashDuringAnUpdate_IsRepairedAtTheNextStart)}"])
    {
        RedirectStandardOutput = true,
        Environment = { [HomeVariable] = Folders.Persistent, [HostVariable] = host },
    })!;

    /// <summary>Installs version 0.0.5.8, and publishes version 0.0.5.9.</summary>
    static UpdateService Publish(params (string Name, string Text)[] additionalFiles)
    {
        foreach (string old in Directory.EnumerateFileSystemEntries(Folders.Persistent))
        {
            if (Directory.Exists(old))
                Directory.Delete(old, recursive: true);
            else
                File.Delete(old);
        }
        // Deleting the files may not undo a version remembered in the preferences, and tests that
        // call Publish repeatedly must begin with the same state.
        Preferences.Remove("CurrResVersion");
        Folders.Packaged = LauncherFixture.Pack(Packaged, "0.0.5.8", (ChangedFile, "old"), ("same/1", "same"));
        LauncherFixture.Pack(Newer, "0.0.5.9", [(ChangedFile, newContent), ("same/1", "same"), .. additionalFiles]);
        var service = new UpdateService(Newer);
        service.Start();
        return service;
    }

    /// <summary>
    /// The content alone isn't enough: without a matching record, the game wouldn't treat the file
    /// as its own download.
    /// </summary>
    static void AssertNew(params string[] names)
    {
        foreach (string name in names)
        {
            string file = Path.Combine(Folders.Persistent, name);
            Assert.Equal(newContent, File.ReadAllText(file));
            Assert.True(DownloadRecord.Matches(name, file));
        }
    }
}
