namespace Game;

/// <summary>File operations that handle .meta files and version control folders.</summary>
[NotReplaceable]
public static partial class GFile
{
    const string VersionControl = ".svn";
    const string MetaFile = ".meta";

    public static void CreateDirectoryFromFileName(string filename) => CreateDirectory(Path.GetDirectoryName(filename) ?? "");

    public static void CreateDirectory(string path)
    {
        if (path.Length > 0)
            Directory.CreateDirectory(path);
    }

    public static void CopyDirectory(string sourceDirName, string destDirName, bool copySubDirs)
    {
        var source = new DirectoryInfo(sourceDirName);
        if (!source.Exists)
            throw new DirectoryNotFoundException("Source directory does not exist or could not be found: " + sourceDirName);
        // List the files first, because the destination may be inside the source.
        var files = source.GetFiles();
        var folders = copySubDirs ? source.GetDirectories() : [];
        Directory.CreateDirectory(destDirName);
        foreach (var file in files)
            file.CopyTo(Path.Combine(destDirName, file.Name), overwrite: true);
        foreach (var folder in folders)
            CopyDirectory(folder.FullName, Path.Combine(destDirName, folder.Name), copySubDirs);
    }

    public static string[] GetFilesInDirectory(string filename)
    {
        var files = new List<string>();
        _GetFilesInDirectory(filename, files);
        return [.. files];
    }

    /// <summary>Adds a file, or all files in a folder except those of version control.</summary>
    public static void _GetFilesInDirectory(string filename, List<string> files)
    {
        if (filename.EndsWith(VersionControl, StringComparison.Ordinal))
            return;
        if (Directory.Exists(filename))
        {
            foreach (string file in Directory.GetFiles(filename))
                files.Add(file.Replace('\\', '/'));
            foreach (string folder in Directory.GetDirectories(filename))
                _GetFilesInDirectory(folder, files);
        }
        else if (File.Exists(filename))
        {
            files.Add(filename.Replace('\\', '/'));
        }
    }

    /// <summary>Returns how much later the second file was changed, in ticks.</summary>
    public static long CompareTimeStamp(string fileA, string fileB) =>
        (File.GetLastWriteTimeUtc(fileB) - File.GetLastWriteTimeUtc(fileA)).Ticks;

    /// <summary>Also deletes read-only files. Returns false if there is no such file.</summary>
    public static bool DeleteFile(string path)
    {
        if (!File.Exists(path))
            return false;
        File.SetAttributes(path, FileAttributes.Normal);
        File.Delete(path);
        return true;
    }

    public static bool DeleteDirectory(string path) => _DeleteSubDirectory(path) && _DeleteDirectory(path);

    /// <summary>Deletes everything in a folder.</summary>
    public static bool _DeleteSubDirectory(string path)
    {
        if (!Directory.Exists(path))
            return false;
        try
        {
            foreach (string folder in Directory.GetDirectories(path))
                Directory.Delete(folder, recursive: true);
            foreach (string file in Directory.GetFiles(path))
                File.Delete(file);
        }
        catch (Exception e)
        {
            GLogManager.Instance.Log(e.Message);
            throw;
        }
        return true;
    }

    public static bool _DeleteDirectory(string path)
    {
        if (!Directory.Exists(path))
            return false;
        Directory.Delete(path);
        return true;
    }

    /// <summary>Also moves the .meta file if there is one.</summary>
    public static void MoveFile(string src, string dest)
    {
        File.Move(src, dest);
        if (File.Exists(src + MetaFile))
            File.Move(src + MetaFile, dest + MetaFile);
    }
}
