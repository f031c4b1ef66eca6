/*
 * Reads a list of names from the package, copies those files to the download folder and records
 * the outcome in two preferences. One keeps the names that were copied, from which
 * PreDisposeResourceChecker deletes them when the version changes. The other marks the work as
 * complete and makes later runs return at once. Copying is spread over several frames.
 */
using System.Collections;
using Engine;
using Engine.Web;

namespace Game;

/// <summary>Copies the packaged files in a list to the persistent folder.</summary>
[NotReplaceable]
public sealed class SetupDisposeResourcesTask : SetupTask
{
    /// <summary>The preference with the list of copied files.</summary>
    public const string CopiedFiles = "DISPOSED_FILES";

    /// <summary>
    /// In seconds. The clock is read only between files, so one large file can take longer.
    /// </summary>
    const double MaxStepTime = 0.03;

    string fileList = "";

    /// <summary>The copied files, relative to the persistent folder.</summary>
    public static IEnumerable<string> Copied =>
        Preferences.GetText(CopiedFiles).Split('\n', StringSplitOptions.RemoveEmptyEntries);

    /// <summary>Whether all files in the list were copied.</summary>
    public static bool IsDspComplete => Preferences.GetText(ResourceModuleConfig.DpcFlag) != "";

    public static void DspComplete() => Preferences.Set(ResourceModuleConfig.DpcFlag, "DISPOSE_COMPLETE");

    public override string ToString() => "DownloadGameResFromLocal";

    public override void Reset()
    {
        base.Reset();
        fileList = "";
    }

    /// <summary>If any file can't be copied, the next start tries again.</summary>
    public override IEnumerator ExecuteTask()
    {
        if (IsDspComplete)
            yield break;
        yield return LoadFileList();
        string[] entries = fileList.Split('\n');
        var copied = new List<string>();
        // An empty list doesn't count as complete, though the loop then has no file to fail on.
        bool isComplete = fileList != "";
        double stepEnd = Clock.RealTime + MaxStepTime;
        for (int i = 0; i < entries.Length; i++)
        {
            // Trim also drops the carriage return that a Windows line ending leaves after the
            // split.
            string name = entries[i].Trim();
            if (name == "")
                continue;
            if (!Copy(name))
            {
                isComplete = false;
                continue;
            }
            copied.Add(name);
            // Blank entries count towards the total: the second of three entries gives 66.7,
            // reported as 67.
            Callback?.Invoke((int)MathF.Ceiling((i + 1f) / entries.Length * 100));
            if (Clock.RealTime < stepEnd)
                continue;
            yield return null;
            // Restarted after the pause, so that the wait for the next frame doesn't use up the
            // new step.
            stepEnd = Clock.RealTime + MaxStepTime;
        }
        // Saved even if some files failed, so that the copies that were made can still be found
        // and deleted.
        Preferences.Set(CopiedFiles, string.Join('\n', copied));
        if (isComplete)
            DspComplete();
    }

    IEnumerator LoadFileList()
    {
        var list = WebRequest.Get("file://" + ResourceModuleConfig.DplstPath);
        yield return list;
        if (list.Error != null)
            LogFailure(list.Error, ResourceModuleConfig.DplstPath);
        fileList = list.Text.Replace("\t", "");
        Log.Info($"current loading dplst file:\n{fileList}\nis NULL?{fileList == ""}");
    }

    bool Copy(string name)
    {
        string from = $"{ResourceModuleConfig.StreamingAssetRootPath}/{name}";
        try
        {
            // The catch below handles this exception too, so such a name is logged and skipped
            // like an unreadable file.
            if (Folders.Inside(ResourceModuleConfig.DownloadRoot, name) is not { } to)
                throw new IOException("the name leads out of the folder");
            SafeFile.Write(to, File.ReadAllBytes(from));
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            LogFailure(e.Message, from);
            return false;
        }
    }
}
