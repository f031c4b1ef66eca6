/*
 * Tests how the panel's files reach its folder: PanelCache.Refresh copies them from the package,
 * and HotPatch.Patch then replaces them with newer ones from a server. WritePackage has to come
 * before Refresh, because it also sets the folder that Refresh reads. Patch compares the served
 * list with the installed files.txt, so the digests that were installed decide what is downloaded.
 * The encryption of scripts is tested separately, without any files.
 */
using System.Text;
using Engine;
using Servers;

namespace Game.Tests;

public sealed class PanelFilesTests
{
    [Fact]
    public void PackagedFiles_AreCopiedAgainWhenTheyChange() => FreshClient.Run(static () =>
    {
        // Each package contains two files of the panel, and three that describe the package.
        const int FileCount = 5;

        // Each line of the list has a name, a tab and a digest. Other lines, such as the one with two tabs, are ignored.
        string package = WritePackage("first", "lua/Main.lua\t1", "an unknown line", "", "emoji/1.png\t2\t3", "sky.png\t4");
        // Refresh returns the number of copied files. The digests 1 and 4 don't belong to the
        // contents, so packaged files are copied without comparing digests.
        Assert.Equal(FileCount, PanelCache.Refresh());
        Assert.Equal("Main.lua of first", Read("lua/Main.lua"));
        Assert.False(File.Exists(PanelCache.PathOf("emoji/1.png")));
        File.WriteAllText(PanelCache.PathOf("fetched.png")!, "a later one");
        // Nothing in the package has changed, so nothing is copied and fetched.png stays. The next
        // package differs, and fetched.png disappears because it isn't part of it.
        Assert.Equal(0, PanelCache.Refresh());

        WritePackage("second", "lua/Main.lua\t1", "sky.png\t4");
        Assert.Equal(FileCount, PanelCache.Refresh());
        Assert.Equal("Main.lua of second", Read("lua/Main.lua"));
        Assert.False(File.Exists(PanelCache.PathOf("fetched.png")));

        // After an error at any file, the next start copies all files again.
        foreach (string name in new[] { "files.txt", "lua/Main.lua", "sky.png", "version.txt" })
        {
            WritePackage($"without {name}", "lua/Main.lua\t1", "sky.png\t4");
            // The path from the first call still holds, because WritePackage builds the same one
            // each time.
            string missing = Path.Combine(package, name);
            File.Move(missing, missing + ".away");
            Assert.ThrowsAny<IOException>(() => PanelCache.Refresh());
            File.Move(missing + ".away", missing);
            Assert.Equal(FileCount, PanelCache.Refresh());
            Assert.Equal($"sky.png of without {name}", Read("sky.png"));
        }

        // No file is copied to a place outside the panel's folder.
        WritePackage("escaping", "../outside\t1");
        // The source file has to exist. Otherwise, the copy could fail because it is missing, and
        // not because its target is outside. Throws also demands exactly IOException, so a
        // FileNotFoundException would not pass.
        File.WriteAllText(Path.Combine(package, "../outside"), "");
        Assert.Throws<IOException>(() => PanelCache.Refresh());
        Assert.False(File.Exists(Path.Combine(Folders.Persistent, "outside")));
    });

    [Fact]
    public void NewerFiles_AreInstalledIfTheirDigestsMatch() => FreshClient.Run(static () =>
    {
        // These digests are real, unlike those in the test above, because Patch compares them. The
        // one of sky.png is also in the served list, so that file needs no download.
        WritePackage("mine", $"lua/Main.lua\t{DigestOf("Main.lua of mine")}", $"sky.png\t{DigestOf("sky.png of mine")}");
        PanelCache.Refresh();
        string served = Path.Combine(Folders.Persistent, "served");
        // The version names the folder on the server that holds the files, here 2. The space and
        // the line break around it must be ignored.
        Serve("version.txt", " 2\n");
        Serve("2/lua/Main.lua", "a newer one");
        Serve("2/leaf.png", "a new one");
        Serve("2/bad.png", "not the listed content");
        Serve("outside", "caught");
        string unchanged = $"sky.png\t{DigestOf("sky.png of mine")}";
        // The digest in capitals must match too, and the installed list keeps it as it was served.
        string[] correct = [$"lua/Main.lua\t{DigestOf("a newer one").ToUpperInvariant()}", $"leaf.png\t{DigestOf("a new one")}"];
        // Each line is refused for a different reason: other content than listed, a path that
        // leaves the folder, a file that the server doesn't have, and a line without a tab.
        string[] incorrect = [$"bad.png\t{DigestOf("good")}", $"../outside\t{DigestOf("caught")}", $"gone.png\t{DigestOf("gone")}", "nonsense"];
        Serve("2/files.txt", string.Join("\r\n", [unchanged, .. correct, .. incorrect]));
        using var service = new UpdateService(served);
        var requests = new List<string>();
        // The lock is needed because the service may report requests from several threads.
        service.Watcher = path => { lock (requests) requests.Add(path); };
        service.Start();

        // Nothing is downloaded without HTTPS.
        Patch(service.Url + "/files");
        Assert.Empty(requests);
        UpdateServices.PlainHttp = true;
        // The second start finds the digest of leaf.png in the installed list, so the file is
        // requested once in total. Refused lines are left out of that list.
        for (int start = 1; start <= 2; start++)
        {
            Patch(service.Url + "/files");
            Assert.Equal("a newer one", Read("lua/Main.lua"));
            Assert.Equal("a new one", Read("leaf.png"));
            Assert.Equal([unchanged, .. correct], File.ReadAllLines(PanelCache.PathOf("files.txt")!));
            Assert.False(File.Exists(PanelCache.PathOf("bad.png")) || File.Exists(Path.Combine(Folders.Persistent, "outside")));
        }
        Assert.Equal(1, requests.Count(path => path.EndsWith("leaf.png")));
        Assert.DoesNotContain(requests, path => path.EndsWith("sky.png"));

        // Without the list of installed files, all files are downloaded again. The server doesn't have sky.png.
        File.Delete(PanelCache.PathOf("files.txt")!);
        Patch(service.Url + "/files");
        Assert.Equal(correct, File.ReadAllLines(PanelCache.PathOf("files.txt")!));

        // If the responses end after 3 bytes, the installed files stay.
        service.Faults = new Faults { Cut = 3 };
        Patch(service.Url + "/files");
        Assert.Equal("a newer one", Read("lua/Main.lua"));

        void Serve(string name, string text) => SafeFile.Write(Path.Combine(served, name), Encoding.UTF8.GetBytes(text));
    });

    [Theory]
    [InlineData("")]
    [InlineData("print 'longer than the key, which is repeated'")]
    [InlineData("return '面包 🍞 \u0001'")]
    public void EncryptedScript_CanBeDecrypted(string script)
    {
        Assert.Equal(script, LuaCrypt.Decrypt(LuaCrypt.Encrypt(script)));
        // The result must differ from the mere Base64 form of the script, which anyone could read.
        Assert.True(script.Length == 0 || LuaCrypt.Encrypt(script) != Convert.ToBase64String(Encoding.UTF8.GetBytes(script)));
    }

    /// <summary>Writes the packaged files of the panel.</summary>
    static string WritePackage(string marker, params string[] list)
    {
        // Changes Folders.Packaged for the caller, too. The marker goes into the contents, such as
        // "Main.lua of first", and into uniq.txt, so packages with equal lists still differ.
        Folders.Packaged = Path.Combine(Folders.Persistent, "packaged");
        string package = Path.Combine(Folders.Packaged, PanelFiles.Packaged);
        foreach (string name in new[] { "lua/Main.lua", "sky.png", "version.txt" })
            SafeFile.Write(Path.Combine(package, name), Encoding.UTF8.GetBytes($"{Path.GetFileName(name)} of {marker}"));
        File.WriteAllLines(Path.Combine(package, "files.txt"), list);
        File.WriteAllText(Path.Combine(package, "uniq.txt"), marker);
        return package;
    }

    static string Read(string name) => File.ReadAllText(PanelCache.PathOf(name)!);

    static string DigestOf(string text) => PanelFiles.DigestOf(Encoding.UTF8.GetBytes(text));

    /// <summary>
    /// The task must succeed even if the address is refused or the responses are cut, so a failed
    /// update doesn't surface as an exception.
    /// </summary>
    static void Patch(string address)
    {
        var patching = HotPatch.Patch(address);
        Headless.Until(() => patching.IsCompleted);
        Assert.True(patching.IsCompletedSuccessfully);
    }
}
