using System.Collections;
using Engine;
using Engine.Web;

namespace Game;

/// <summary>Copies the packaged files that a list names into the persistent folder, once.</summary>
[NotReplaceable]
public sealed class SetupDisposeResourcesTask : SetupTask
{
    /// <summary>The preference that lists what was copied.</summary>
    public const string CopiedFiles = "DISPOSED_FILES";

    const double LongestStep = 0.03;

    string dplst = "";

    /// <summary>The files copied so far, below the persistent folder.</summary>
    public static IEnumerable<string> Copied =>
        Preferences.GetText(CopiedFiles).Split('\n', StringSplitOptions.RemoveEmptyEntries);

    public static bool IsDspComplete => Preferences.GetText(ResourceModuleConfig.DpcFlag) != "";

    public static void DspComplete() => Preferences.Set(ResourceModuleConfig.DpcFlag, "DISPOSE_COMPLETE");

    public override string ToString() => "DownloadGameResFromLocal";

    public override void Reset()
    {
        base.Reset();
        dplst = "";
    }

    /// <summary>Done only when every listed file was written; else the next start tries again.</summary>
    public override IEnumerator ExecuteTask()
    {
        if (IsDspComplete)
            yield break;
        yield return LoadingDplst();
        string[] entries = dplst.Split('\n');
        var copied = new List<string>();
        bool whole = dplst != "";
        double stepEnd = Clock.RealTime + LongestStep;
        for (int i = 0; i < entries.Length; i++)
        {
            string name = entries[i].Trim();
            if (name == "")
                continue;
            if (!Copy(name))
            {
                whole = false;
                continue;
            }
            copied.Add(name);
            Callback?.Invoke((int)MathF.Ceiling((i + 1f) / entries.Length * 100));
            if (Clock.RealTime < stepEnd)
                continue;
            yield return null;
            stepEnd = Clock.RealTime + LongestStep;
        }
        Preferences.Set(CopiedFiles, string.Join('\n', copied));
        if (whole)
            DspComplete();
    }

    IEnumerator LoadingDplst()
    {
        var list = WebRequest.Get("file://" + ResourceModuleConfig.DplstPath);
        yield return list;
        if (list.Error != null)
            LogFailure(list.Error, ResourceModuleConfig.DplstPath);
        dplst = list.Text.Replace("\t", "");
        Log.Info($"current loading dplst file:\n{dplst}\nis NULL?{dplst == ""}");
    }

    bool Copy(string name)
    {
        string from = $"{ResourceModuleConfig.StreamingAssetRootPath}/{name}";
        try
        {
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
