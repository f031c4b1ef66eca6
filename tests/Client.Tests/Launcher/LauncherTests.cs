using System.Diagnostics;
using System.Text.Json;
using Engine;
using Engine.Scenes;
using Servers;

namespace Game.Tests;

/// <summary>The way from the start to the game, with real files from a real server.</summary>
public sealed class LauncherTests
{
    const string ChangedFile = "a/1";
    const string FileUrl = "/files/" + ChangedFile;
    const string ListUrl = "/files/" + FileList.Packaged;

    /// <summary>What the other process gets.</summary>
    const string Home = "LAUNCHER_TEST_HOME";
    const string Host = "LAUNCHER_TEST_HOST";

    /// <summary>So large that it comes in several pieces.</summary>
    static readonly string news = new string('w', 300_000) + "!";

    static string Packaged => Path.Combine(Folders.Persistent, "packaged");

    static string Newer => Path.Combine(Folders.Persistent, "newer");

    [Fact]
    public void FetchesWhatChangedOnce() => FreshClient.Run(static () =>
    {
        using var service = Publish();
        var asked = new List<string>();
        service.Watcher = path =>
        {
            lock (asked)
                asked.Add(path);
        };
        using var player = new UpdateStage(UpdateStage.HostOf(service));
        player.Until(() => UpdateStage.Message != null);
        Assert.Equal("new 0.0.5.9, 0.29 MB", UpdateStage.Message);
        player.Confirm();
        player.Until(() => UpdateStage.InGame);
        AssertNew(ChangedFile);
        Assert.False(File.Exists(Path.Combine(Folders.Persistent, "same/1")));
        Assert.Equal("1.11.5.9", UpdateStage.Version);

        asked.Clear();
        player.Start();
        player.Until(() => UpdateStage.InGame);
        Assert.DoesNotContain(asked, path => path.StartsWith("/files"));

        File.WriteAllText(Path.Combine(Folders.Persistent, ChangedFile), "damaged");
        File.WriteAllText(Path.Combine(Folders.Persistent, "filelist.json"), "damaged");
        PlatformManager.Instance.MarkFix();
        player.Start();
        player.Until(() => UpdateStage.InGame);
        AssertNew(ChangedFile);

        // A program that brings something newer needs nothing of what was fetched.
        UpdateStage.Pack(Packaged, "0.0.6.0", (ChangedFile, "newest"));
        player.Start();
        player.Until(() => UpdateStage.InGame);
        Assert.Equal("1.11.6.0", UpdateStage.Version);
        Assert.False(File.Exists(Path.Combine(Folders.Persistent, ChangedFile)));
    });

    /// <summary>Without the list of downloads none of them is used, though all are there.</summary>
    [Fact]
    public void ARepairMakesGoodALostListOfDownloads() => FreshClient.Run(static () =>
    {
        using var service = Publish();
        foreach (string name in (string[])[ChangedFile, FileList.VersionFile])
            AssetFolders.PutFile(Folders.Persistent, name, File.ReadAllBytes(Path.Combine(Newer, name)));
        File.Copy(Path.Combine(Newer, FileList.Packaged), Path.Combine(Folders.Persistent, "filelist.json"));
        File.WriteAllText(Path.Combine(Folders.Persistent, "downloads.json"), "damaged");
        Assert.False(DownloadRecord.Matches(ChangedFile, Path.Combine(Folders.Persistent, ChangedFile)));
        PlatformManager.Instance.MarkFix();
        using var player = new UpdateStage(UpdateStage.HostOf(service));
        player.Until(() => UpdateStage.InGame);
        AssertNew(ChangedFile);
    });

    [Fact]
    public void ARepairBringsTheNewestVersionAlsoWhenNothingIsFetched() => FreshClient.Run(static () =>
    {
        using var service = Publish();
        UpdateStage.Pack(Newer, "0.0.5.9", ("same/1", "same"));
        PlatformManager.Instance.MarkFix();
        using var player = new UpdateStage(UpdateStage.HostOf(service));
        player.Until(() => UpdateStage.InGame);
        Assert.Equal("1.11.5.9", UpdateStage.Version);
    });

    [Fact]
    public void WhatIsLostOrDamagedIsMadeGoodAtTheNextStart() => FreshClient.Run(static () =>
    {
        using var service = Publish();
        using var player = new UpdateStage(UpdateStage.HostOf(service));
        player.Until(() => UpdateStage.Message != null);
        player.Confirm();
        player.Until(() => UpdateStage.InGame);
        string file = Path.Combine(Folders.Persistent, ChangedFile);

        // One is cut short; the other is found when it is used.
        File.WriteAllText(file, "w");
        StartAgain();
        File.WriteAllText(file, news.Replace('!', '?'));
        Assert.False(DownloadRecord.Matches(ChangedFile, file));
        StartAgain();
        Assert.False(InstalledFiles.NeedRepair());

        void StartAgain()
        {
            player.Start();
            player.Until(() => UpdateStage.InGame);
            AssertNew(ChangedFile);
        }
    });

    /// <summary>Nobody knows then whose file it is, so that it stays beside the new one.</summary>
    [Fact]
    public void WithoutAnyListTheGameIsFetchedAgain() => FreshClient.Run(static () =>
    {
        using var service = Publish();
        AssetFolders.PutFile(Folders.Persistent, ChangedFile, "mine"u8.ToArray());
        AssetFolders.PutFile(Folders.Persistent, FileList.VersionFile, "0.0.5.9"u8.ToArray());
        using var player = new UpdateStage(UpdateStage.HostOf(service));
        player.Until(() => UpdateStage.InGame);
        AssertNew(ChangedFile);
        Assert.Equal("mine", File.ReadAllText(Path.Combine(Folders.Persistent, ChangedFile + ".old")));
        Assert.False(InstalledFiles.NeedRepair());
    });

    /// <summary>The player is told, tries again when the server is well, and comes to the game.</summary>
    [Fact]
    public void AFaultyServerIsAMessageWithAWayOn() => FreshClient.Run(static () =>
    {
        UpdateServices.Patience = TimeSpan.FromMilliseconds(500);
        Faults[] faults = [new() { Cut = 5 }, new() { Silent = true }, new() { Corrupt = 1 }];
        foreach (string stage in (string[])["/version", ListUrl, FileUrl])
        {
            // Of what comes whole and wrong, only the first answer keeps anybody from playing.
            foreach (var fault in stage == "/version" ? faults : faults[..2])
            {
                using var service = Publish();
                service.Watcher = path => service.Faults = path == stage ? fault : new Faults();
                using var player = new UpdateStage(UpdateStage.HostOf(service));
                player.Until(() => UpdateStage.Message != null);
                if (stage == FileUrl)
                {
                    player.Confirm();
                    player.Until(() => UpdateStage.Message != null);
                }
                Assert.EndsWith(")", UpdateStage.Message);
                Assert.Equal(fault.Silent, UpdateStage.Message!.StartsWith("silence"));
                service.Watcher = null;
                service.Faults = new Faults();
                player.Confirm();

                // Who has agreed isn't asked again.
                if (stage != FileUrl)
                {
                    player.Until(() => UpdateStage.Message != null);
                    Assert.StartsWith("new", UpdateStage.Message);
                    player.Confirm();
                }
                player.Until(() => UpdateStage.InGame);
                AssertNew(ChangedFile);
            }
        }
    });

    /// <summary>The list is there before its files. Until they are, he plays what he has.</summary>
    [Fact]
    public void WhatIsHalfPublishedComesAtALaterStart() => FreshClient.Run(static () =>
    {
        UpdateServices.Patience = TimeSpan.FromMilliseconds(500);
        using var service = Publish();
        string published = Path.Combine(Newer, ChangedFile);
        File.WriteAllText(published, "old");
        using var player = new UpdateStage(UpdateStage.HostOf(service));
        Agree();
        Assert.Equal("1.11.5.8", UpdateStage.Version);
        File.WriteAllText(published, news);
        player.Start();
        Agree();
        AssertNew(ChangedFile);

        void Agree()
        {
            player.Until(() => UpdateStage.Message != null);
            player.Confirm();
            player.Until(() => UpdateStage.InGame || UpdateStage.Message != null);
            Assert.Null(UpdateStage.Message);
        }
    });

    [Fact]
    public void WhatTheGameCannotBeginWithoutIsAskedForAgain() => FreshClient.Run(static () =>
    {
        const int NoSpace = 28;
        Exception? trouble = new IOException("No space left on device", NoSpace);
        Launcher.Awaited = () => trouble != null ? Task.FromException(trouble) : Task.CompletedTask;
        using var service = Publish();
        using var player = new UpdateStage(UpdateStage.HostOf(service));
        player.Until(() => UpdateStage.Message != null);
        player.Confirm();
        player.Until(() => UpdateStage.Message != null);
        Assert.StartsWith("full (", UpdateStage.Message);
        trouble = new UnauthorizedAccessException();
        player.Confirm();
        player.Until(() => UpdateStage.Message != null);
        Assert.StartsWith($"closed: {Folders.Persistent} (", UpdateStage.Message);
        trouble = null;
        player.Confirm();
        player.Until(() => UpdateStage.InGame);
    });

    /// <summary>Corrected tables come at the start, and again while the game runs.</summary>
    [Fact]
    public void TablesComeWhenTheyChange() => FreshClient.Run(static () =>
    {
        const string Tables = "common2/1001";
        string folder = Path.Combine(Folders.Persistent, "ondemand");
        string kept = Path.Combine(Folders.Persistent, Tables);
        AssetFolders.PutFile(folder, Tables, File.ReadAllBytes(Path.Combine(Folders.Packaged, "common/1001")));
        List("0.0.7.1", Tables);
        using var service = new UpdateService(Folders.Packaged) { OnDemand = folder };
        service.Start();
        using var player = new UpdateStage(UpdateStage.HostOf(service));
        player.Confirm();
        player.Until(() => UpdateStage.InGame);
        Assert.True(DownloadRecord.Matches(Tables, kept));
        Assert.Equal("0.0.7.1", DBResourceSys.DownloadedVersion);

        Headless.Start();
        bool told = false;
        GameEvents.GameDataConfigRefreshed.Add(() => told = true);
        File.AppendAllText(Path.Combine(folder, Tables), "!");
        List("0.0.7.2", Tables);
        GNetReconnectManager.Instance.CheckLatestResBackgroud();
        player.Until(() => told);
        Assert.Equal(File.ReadAllBytes(Path.Combine(folder, Tables)), File.ReadAllBytes(kept));
        Assert.Equal("0.0.7.2", DBResourceSys.DownloadedVersion);

        // Half of a version is none.
        List("0.0.7.3", Tables, "missing");
        CheckKeepsVersion();

        // When somebody begins anew, nobody waits for what he has ended.
        File.AppendAllText(Path.Combine(folder, Tables), "!");
        bool ended = false;
        GulpenComponent.GetInstance().Init(() =>
        {
            GulpenComponent.GetInstance().StartCheckLatestRes(() => ended = true, fromLaunch: false);
            GulpenComponent.GetInstance().Init(static () => { });
        });
        player.Until(() => ended);

        // Nor does a list that says nothing make it whole.
        File.WriteAllText(Path.Combine(folder, "gulpenFilelist.json"), "{}");
        CheckKeepsVersion();

        void List(string version, params string[] files) =>
            File.WriteAllText(Path.Combine(folder, "gulpenFilelist.json"), JsonSerializer.Serialize(new { files, version }));

        void CheckKeepsVersion()
        {
            bool done = false;
            GulpenComponent.GetInstance().StartCheckLatestResBackgroud(() => done = true);
            player.Until(() => done);
            Assert.Equal("0.0.7.2", DBResourceSys.DownloadedVersion);
        }
    });

    /// <summary>The game runs nothing that it has fetched.</summary>
    [Fact]
    public void ANewProgramIsLeftToThePlayer() => FreshClient.Run(static () =>
    {
        foreach (bool forced in (bool[])[true, false])
        {
            Publish().Dispose();
            File.WriteAllText(Path.Combine(Newer, "AppLocalVer.txt"), "1.12.0.0");
            File.WriteAllText(Path.Combine(Newer, "resource_version.txt"), "0.0.5.8");
            using var service = new UpdateService(Newer) { Package = Path.Combine(Newer, ChangedFile), Forced = forced };
            service.Start();
            using var player = new UpdateStage(UpdateStage.HostOf(service));
            player.Until(() => UpdateStage.Message != null);
            Assert.Equal("program 1.12.0.0, 0.29 MB", UpdateStage.Message);
            Assert.Equal(forced, World.Find("CancelBtn") == null);
            player.Confirm();
            player.Until(() => UpdateStage.Message != null);
            AssertIsHere();

            // It isn't offered again.
            player.Start();
            player.Until(() => UpdateStage.Message != null);
            AssertIsHere();
            player.Confirm();
            if (forced)
                Assert.False(GameLoop.Running);
            else
                player.Until(() => UpdateStage.InGame);
        }

        static void AssertIsHere()
        {
            Assert.StartsWith("here: ", UpdateStage.Message);
            Assert.Equal(news, File.ReadAllText(UpdateStage.Message![6..]));
        }
    });

    [Theory]
    [InlineData("../outside")]
    [InlineData("preferences.json")]
    [InlineData("/etc/outside")]
    public void AnUpdateChangesNothingButTheGame(string name)
    {
        AppContext.SetData("name", name);
        FreshClient.Run(static () =>
        {
            using var service = Publish(("x" + AppContext.GetData("name"), "rubbish"));
            string list = File.ReadAllText(Path.Combine(Newer, FileList.Packaged));
            File.WriteAllText(Path.Combine(Newer, FileList.Packaged), list.Replace("\"x", "\""));
            Preferences.Set("mine", "kept");
            UpdateServices.Patience = TimeSpan.FromMilliseconds(500);
            using var player = new UpdateStage(UpdateStage.HostOf(service));
            player.Until(() => UpdateStage.InGame);
            Assert.Equal("1.11.5.8", UpdateStage.Version);
            Preferences.Finish();
            Assert.Contains("kept", File.ReadAllText(Path.Combine(Folders.Persistent, "preferences.json")));
        });
    }

    /// <summary>
    /// Ten times the program is killed somewhere on its way, and started again. The process that dies runs this test, too.
    /// </summary>
    [Fact]
    public void AKilledUpdateIsMadeGoodAtTheNextStart()
    {
        if (Environment.GetEnvironmentVariable(Host) != null)
        {
            FreshClient.Run(Update);
            return;
        }
        var dice = new Random();
        for (int i = 0; i < 10; i++)
        {
            int requests = dice.Next(1, 8);
            int moment = dice.Next(30);
            AppContext.SetData("moment", (requests, moment));
            FreshClient.Run(static () =>
            {
                var (requests, moment) = ((int, int))AppContext.GetData("moment")!;
                using var service = Publish(("b/1", news), ("b/2", news), ("c", "new"));
                service.Faults = new Faults { Delay = 5 };
                using var enough = new CountdownEvent(requests);
                service.Watcher = _ =>
                {
                    if (!enough.IsSet)
                        enough.Signal();
                };
                using (var victim = StartOther(UpdateStage.HostOf(service)))
                {
                    Assert.True(enough.Wait(Headless.Patience));
                    Thread.Sleep(moment);
                    victim.Kill();
                    victim.WaitForExit();
                }
                service.Watcher = null;
                using var player = new UpdateStage(UpdateStage.HostOf(service));
                player.Until(() => UpdateStage.InGame || UpdateStage.Message != null);
                player.Confirm();
                player.Until(() => UpdateStage.InGame);
                Assert.Equal("1.11.5.9", UpdateStage.Version);
                AssertNew(ChangedFile, "b/1", "b/2");
                Assert.False(Directory.Exists(InstalledFiles.Aside));
            });
        }
    }

    /// <summary>
    /// Somebody has clicked twice, or plays with his sister on one machine. While nobody answers one of them, the other one goes on; and
    /// only one of them fetches the update.
    /// </summary>
    [Fact]
    public void OfTwoGamesThatStartTogetherOneBringsTheUpdate() => FreshClient.Run(static () =>
    {
        using var service = Publish(("b/1", news), ("b/2", news));
        service.Faults = new Faults { Delay = 15 };
        using var begun = new ManualResetEventSlim();
        var fetched = new List<string>();
        service.Watcher = path =>
        {
            if (!path.StartsWith("/files/") || path == ListUrl)
                return;
            lock (fetched)
                fetched.Add(path);
            begun.Set();
        };
        Assert.True(DownloadRecord.IsEmpty);
        using var player = new UpdateStage(UpdateStage.HostOf(service));
        player.Until(() => UpdateStage.Message != null);
        using var other = StartOther(UpdateStage.HostOf(service));
        Assert.True(begun.Wait(Headless.Patience));
        player.Confirm();
        player.Until(() => UpdateStage.InGame || UpdateStage.Message != null);
        Assert.Null(UpdateStage.Message);
        Assert.Equal("1.11.5.9", UpdateStage.Version);
        AssertNew(ChangedFile, "b/1", "b/2");
        Assert.Equal([FileUrl, "/files/b/1", "/files/b/2"], fetched.Order());
        Assert.True(other.WaitForExit(Headless.Patience));
    });

    /// <summary>He has agreed to an update, and gets the newest.</summary>
    [Fact]
    public void WhatIsPublishedMeanwhileComesWithoutAnotherQuestion() => FreshClient.Run(static () =>
    {
        using var service = Publish();
        using var player = new UpdateStage(UpdateStage.HostOf(service));
        player.Until(() => UpdateStage.Message != null);
        service.Watcher = path =>
        {
            if (path != FileUrl)
                return;
            service.Watcher = null;
            UpdateStage.Pack(Newer, "0.0.6.0", (ChangedFile, "newest"));
        };
        player.Confirm();
        player.Until(() => UpdateStage.InGame || UpdateStage.Message != null);
        Assert.Null(UpdateStage.Message);
        Assert.Equal("1.11.6.0", UpdateStage.Version);
        Assert.Equal("newest", File.ReadAllText(Path.Combine(Folders.Persistent, ChangedFile)));
    });

    /// <summary>Another game has begun to play while he read what went wrong.</summary>
    [Fact]
    public void ARepairThatCannotBeDoneNowIsDoneAtTheNextStart() => FreshClient.Run(static () =>
    {
        UpdateServices.Patience = TimeSpan.FromMilliseconds(500);
        using var service = Publish();
        service.Faults = new Faults { Cut = 5 };
        PlatformManager.Instance.MarkFix();
        using var player = new UpdateStage(UpdateStage.HostOf(service));
        player.Until(() => UpdateStage.Message != null);
        service.Faults = new Faults();
        using (SafeFile.Share(Path.Combine(Folders.Persistent, "update.lock")))
        {
            player.Confirm();
            player.Until(() => UpdateStage.InGame);
        }
        player.Start();
        player.Until(() => UpdateStage.InGame);
        AssertNew(ChangedFile);
    });

    [Fact]
    public void NothingIsReplacedWhileAnotherGamePlays() => FreshClient.Run(static () =>
    {
        using var service = Publish();
        using var player = new UpdateStage(UpdateStage.HostOf(service));
        using (SafeFile.Share(Path.Combine(Folders.Persistent, "update.lock")))
        {
            player.Until(() => UpdateStage.InGame || UpdateStage.Message != null);
            Assert.Null(UpdateStage.Message);
        }
        player.Start();
        player.Until(() => UpdateStage.Message != null);
    });

    /// <summary>What the other process does.</summary>
    static void Update()
    {
        Folders.Persistent = Environment.GetEnvironmentVariable(Home)!;
        Folders.Packaged = Packaged;
        using var player = new UpdateStage(Environment.GetEnvironmentVariable(Host)!);
        player.Until(() => UpdateStage.Message != null);
        player.Confirm();
        player.Until(() => UpdateStage.InGame);
    }

    static Process StartOther(string host) => Process.Start(new ProcessStartInfo("dotnet",
        [Path.Combine(AppContext.BaseDirectory, "Client.Tests.dll"), "-method",
            $"{typeof(LauncherTests).FullName}.{nameof(AKilledUpdateIsMadeGoodAtTheNextStart)}"])
    {
        RedirectStandardOutput = true,
        Environment = { [Home] = Folders.Persistent, [Host] = host },
    })!;

    /// <summary>Installs a game, and offers a newer one.</summary>
    static UpdateService Publish(params (string Name, string Text)[] more)
    {
        foreach (string old in Directory.EnumerateFileSystemEntries(Folders.Persistent))
        {
            if (Directory.Exists(old))
                Directory.Delete(old, recursive: true);
            else
                File.Delete(old);
        }
        Preferences.Remove("CurrResVersion");
        Folders.Packaged = UpdateStage.Pack(Packaged, "0.0.5.8", (ChangedFile, "old"), ("same/1", "same"));
        UpdateStage.Pack(Newer, "0.0.5.9", [(ChangedFile, news), ("same/1", "same"), .. more]);
        var service = new UpdateService(Newer);
        service.Start();
        return service;
    }

    static void AssertNew(params string[] names)
    {
        foreach (string name in names)
        {
            string file = Path.Combine(Folders.Persistent, name);
            Assert.Equal(news, File.ReadAllText(file));
            Assert.True(DownloadRecord.Matches(name, file));
        }
    }
}
