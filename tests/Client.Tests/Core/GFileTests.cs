/*
 * Tests the path functions, which only work on text, and the file operations, which work on real
 * files in a temporary folder. The constructor makes that folder the game's persistent one, and
 * Dispose restores the old setting before it deletes the folder. At and Write build the paths and
 * files for the tests.
 */
using Engine;

namespace Game.Tests;

public sealed class GFileTests : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("files-").FullName;

    /// <summary>
    /// Field initializers run before the constructor's body, so this still gets the value from
    /// before the change.
    /// </summary>
    readonly string persistent = Folders.Persistent;

    public GFileTests() => Folders.Persistent = folder;

    public void Dispose()
    {
        Folders.Persistent = persistent;
        Directory.Delete(folder, recursive: true);
    }

    [Fact]
    public void PathFunctions_ReturnTheExpectedParts()
    {
        Assert.Equal("b", GFile.GetDirctoryName("a/b/c.png"));
        // A slash at the end doesn't count, so the folder c is treated like the file above. With a
        // single slash, as in the next line, the result is empty.
        Assert.Equal("b", GFile.GetDirctoryName("a/b/c/"));
        Assert.Equal("", GFile.GetDirctoryName("a/b"));
        Assert.Equal("a/b/", GFile.GetDirectoryByLastIndex("a/b/c", 1));
        Assert.Equal("", GFile.GetDirectoryByLastIndex("a/b/c", 3));
        Assert.Equal("Assets/Res/x.png", GFile.GetAssetPath("D:/proj/Assets/Res/x.png"));
        Assert.Equal("UI/icon", GFile.GetResourcesPath("Assets/Resources/UI/icon.png"));
        Assert.Equal("a/b/", GFile.GetPreviousFolderPath("a/b/c/"));
        Assert.Equal("a/b/c", GFile.GetPreviousFolderPath("a/b/c"));
        // Only the last part may go, even if the same name also occurs earlier in the path.
        // Without a parent, the path stays as it is.
        Assert.Equal("x/y/", GFile.GetPreviousFolderPath("x/y/x/"));
        Assert.Equal("c/", GFile.GetPreviousFolderPath("c/"));
        Assert.True(GFile.FilterInvalidFiles("foo.png.meta", isUsingMeta: false));
        Assert.False(GFile.FilterInvalidFiles("foo.png.meta", isUsingMeta: true));
        Assert.False(GFile.FilterInvalidFiles(".DS_Store", isUsingMeta: false));
    }

    [Fact]
    public void FileOperations_IncludeMetaFiles()
    {
        Write("tree/a.txt");
        Write("tree/.svn/hidden.txt");
        Write("tree/inner/b.png");
        Write("tree/inner/b.png.meta");
        GFile.CopyDirectory(At("tree"), At("copy"), copySubDirs: true);
        // The hidden file is missing from the list because the .svn folder isn't copied. The
        // result is sorted because the file system promises no order.
        Assert.Equal([At("copy/a.txt"), At("copy/inner/b.png"), At("copy/inner/b.png.meta")],
            GFile.GetFilesInDirectory(At("copy")).Order());
        Assert.Equal([At("copy/inner/b.png")], UtilFunc.GetFiles(At("copy"), "*.png"));
        Assert.Empty(UtilFunc.GetFiles(At("missing"), "*"));

        // The .meta file moves along with its file, but the next move shows that a file without
        // one can be moved too.
        GFile.MoveFile(At("copy/inner/b.png"), At("copy/c.png"));
        Assert.True(File.Exists(At("copy/c.png.meta")));
        GFile.MoveFile(At("copy/a.txt"), At("copy/d.txt"));
        Assert.True(File.Exists(At("copy/d.txt")));

        File.SetAttributes(At("copy/d.txt"), FileAttributes.ReadOnly);
        Assert.True(GFile.DeleteFile(At("copy/d.txt")));
        Assert.False(GFile.DeleteFile(At("copy/d.txt")));
        Assert.True(GFile.DeleteDirectory(At("copy")));
        Assert.False(GFile.DeleteDirectory(At("copy")));
        Assert.Throws<DirectoryNotFoundException>(() => GFile.CopyDirectory(At("copy"), At("other"), copySubDirs: true));

        // A missing file counts as very old, so the second file is newer.
        Assert.True(GFile.CompareTimeStamp(At("copy"), At("tree/a.txt")) > 0);
    }

    string At(string path) => folder + "/" + path;

    void Write(string path)
    {
        // WriteAllText doesn't create missing folders, so this must come first.
        GFile.CreateDirectoryFromFileName(At(path));
        File.WriteAllText(At(path), path);
    }
}
