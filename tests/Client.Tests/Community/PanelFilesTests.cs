using Engine;

namespace Game.Tests;

public sealed class PanelFilesTests
{
    [Fact]
    public void ThePackageIsCopiedOnceAndAnewWhenItChanges() => FreshClient.Run(static () =>
    {
        string package = Deliver("first", "lua/Main.lua\t1", "a line of another kind", "", "emoji/1.png\t2\t3", "sky.png\t4");
        Assert.Equal(5, PanelFiles.Refresh());
        Assert.Equal("Main.lua of first", Read("lua/Main.lua"));
        Assert.False(File.Exists(PanelFiles.PathOf("emoji/1.png")));
        File.WriteAllText(PanelFiles.PathOf("fetched.png")!, "a later one");
        Assert.Equal(0, PanelFiles.Refresh());

        Deliver("second", "lua/Main.lua\t1", "sky.png\t4");
        Assert.Equal(5, PanelFiles.Refresh());
        Assert.Equal("Main.lua of second", Read("lua/Main.lua"));
        Assert.False(File.Exists(PanelFiles.PathOf("fetched.png")));

        // Whatever ends the copying, at any file, the next start makes up for.
        foreach (string name in new[] { "files.txt", "lua/Main.lua", "sky.png", "version.txt" })
        {
            Deliver($"without {name}", "lua/Main.lua\t1", "sky.png\t4");
            string missing = Path.Combine(package, name);
            File.Move(missing, missing + ".away");
            Assert.ThrowsAny<IOException>(() => PanelFiles.Refresh());
            File.Move(missing + ".away", missing);
            Assert.Equal(5, PanelFiles.Refresh());
            Assert.Equal($"sky.png of without {name}", Read("sky.png"));
        }

        Deliver("escaping", "../outside\t1");
        File.WriteAllText(Path.Combine(package, "../outside"), "");
        Assert.Throws<IOException>(() => PanelFiles.Refresh());
        Assert.False(File.Exists(Path.Combine(Folders.Persistent, "outside")));
    });

    [Theory]
    [InlineData("")]
    [InlineData("print 'exactly one letter too many'")]
    [InlineData("return '面包 🍞 \u0001'")]
    public void ScriptsSurviveTheScrambling(string script)
    {
        Assert.Equal(script, LuaCrypt.Decrypt(LuaCrypt.Encrypt(script)));
        Assert.True(script.Length == 0 || LuaCrypt.Encrypt(script) != Convert.ToBase64String(System.Text.Encoding.UTF8.GetBytes(script)));
    }

    /// <summary>Puts a package where the program finds what it was delivered with.</summary>
    static string Deliver(string marker, params string[] list)
    {
        Folders.Packaged = Path.Combine(Folders.Persistent, "packaged");
        string package = Path.Combine(Folders.Packaged, PanelFiles.Packaged);
        foreach (string name in new[] { "lua/Main.lua", "sky.png", "version.txt" })
            SafeFile.Write(Path.Combine(package, name), System.Text.Encoding.UTF8.GetBytes($"{Path.GetFileName(name)} of {marker}"));
        File.WriteAllLines(Path.Combine(package, "files.txt"), list);
        File.WriteAllText(Path.Combine(package, "uniq.txt"), marker);
        return package;
    }

    static string Read(string name) => File.ReadAllText(PanelFiles.PathOf(name)!);
}
