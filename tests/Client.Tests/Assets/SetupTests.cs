/*
 * Checks the first start of the game, which copies the packaged files to the persistent folder,
 * and the reading of files from an archive. In the first test, "dplst" lists the files to copy and
 * "local_version.dat" holds the version; both stay in place between the calls of Run, so each call
 * continues from the state that the last one left. The second test gives IFSLoader an archive that
 * is simulated in memory.
 */
using System.Text;
using Engine;
using Engine.Scenes;

namespace Game.Tests;

public sealed class SetupTests
{
    [Fact]
    public void PackagedFiles_AreCopiedOncePerVersion() => FreshClient.Run(static () =>
    {
        AssetFolders.Start();
        Preferences.Set("mine", "kept");
        Put("a/one.txt", "1");
        // Mixes both kinds of line ends. Two of the four files can't be copied: "a/two.txt"
        // doesn't exist yet, and "../out.txt" leads out of the folder.
        Put("dplst", "a/one.txt\r\na/two.txt\r\n../out.txt\nlocal_version.dat");
        Put("local_version.dat", "v1");

        // Each of the two tasks reports 100 percent at its end. Before that, the second task reports 25 percent after copying the first
        // of the four files, and 100 after the last. The others can't be copied.
        Assert.Equal([100, 25, 100, 100], Run());
        Assert.Equal("1", Read("a/one.txt"));
        Assert.False(SetupDisposeResourcesTask.IsDspComplete);

        Put("a/two.txt", "2");
        Put("dplst", "a/one.txt\na/two.txt\nlocal_version.dat\n");
        Run();
        // The incomplete copy is tried again at the next start, and now all listed files exist.
        Assert.True(SetupDisposeResourcesTask.IsDspComplete);

        Put("a/one.txt", "changed");
        Run();
        // The version is the same and the copy was complete, so the changed file is not copied
        // again.
        Assert.Equal("1", Read("a/one.txt"));

        // A new version deletes the copied files, but not the player's preferences.
        Put("local_version.dat", "v2");
        // "a/two.txt" is no longer listed, so its absence below shows that old files are deleted
        // and not just overwritten.
        Put("dplst", "a/one.txt\nlocal_version.dat\n");
        Run();
        Assert.Equal("changed", Read("a/one.txt"));
        Assert.Null(Read("a/two.txt"));
        Assert.Equal("kept", Preferences.GetText("mine"));
    });

    [Fact]
    public void ArchivedFile_IsReadCompletelyOrNotAtAll() => FreshClient.Run(static () =>
    {
        AssetFolders.Start();

        // Without assets, this file is empty.
        Assert.Contains("DataMappingConfig.pb", Assert.Single(Headless.Errors));
        var loader = new IFSLoader(new Archive());
        byte[] buffer = new byte[3];
        Assert.Equal(3, loader.Read("abc", buffer));
        Assert.Equal("abc", Encoding.UTF8.GetString(buffer));
        Assert.True(loader.CheckFileExist("abcd"));
        // The file has four bytes and the buffer three, so nothing is read instead of a part.
        Assert.Equal(0, loader.Read("abcd", buffer));
        Assert.False(loader.CheckFileExist(""));
        Assert.Equal(0, loader.Read("", buffer));
        Assert.Equal(["IFSLoader Read [abcd] failed", "IFSLoader Read [] failed"], Headless.Errors);
    });

    static void Put(string name, string text) => AssetFolders.PutFile(Folders.Packaged, name, Encoding.UTF8.GetBytes(text));

    static string? Read(string name)
    {
        string path = Path.Combine(Folders.Persistent, name);
        return File.Exists(path) ? File.ReadAllText(path) : null;
    }

    /// <returns>The reported progress.</returns>
    static List<int> Run()
    {
        // Each run gets a new component, so its list of progress starts empty.
        var setup = new SceneObject("setup").Add<Setup>();
        Headless.Frame(0.03);
        Headless.Until(() => setup.TaskContainer.IsTaskQueueOver);
        setup.Object.DestroyNow();
        return setup.Progress;
    }

    sealed class Setup : BaseGameSetup
    {
        public List<int> Progress { get; } = [];

        public override void TaskContainerProgress(int progress) => Progress.Add(progress);
    }

    /// <summary>Each file contains its own name.</summary>
    sealed class Archive : IOrcavelIFSDataInterface
    {
        string name = "";

        public bool Init(DataIFSInitInfo info) => info is { ifsname: "first_source.png", ifspath: "here", isHasPwd: false };

        public string GetIFSPath(bool packaged) => packaged ? "" : "here";

        /// <summary>
        /// Remembers the name, as all files share the id 1. GetFileSize and Read therefore answer
        /// for the name that was asked for last.
        /// </summary>
        public uint GetFileId(string name)
        {
            this.name = name;
            return name == "" ? IOrcavelIFSDataInterface.NoFile : 1;
        }

        public uint GetFileSize(uint id) => (uint)name.Length;

        public bool Read(uint id, ulong offset, byte[] buffer, ref uint length)
        {
            // Throws if the buffer is too short, so the loader has to compare the size before it
            // reads.
            Encoding.UTF8.GetBytes(name, buffer);
            return true;
        }

        public uint GetLastError() => 0;
    }
}
