using System.Collections;
using Engine;
using Engine.Web;

namespace Game;

/// <summary>Deletes the copied files if the packaged ones have another version.</summary>
[NotReplaceable]
public sealed class PreDisposeResourceChecker : SetupTask
{
    public override string ToString() => "LocalVersionCheck";

    public override IEnumerator ExecuteTask()
    {
        if (!File.Exists(Path.Combine(ResourceModuleConfig.DownloadRoot, "local_version.dat")))
        {
            Log.Info("检测完毕：当前没有释放过资源包"); // "Nothing was copied yet"
            yield break;
        }
        var copied = WebRequest.Get(ResourceModuleConfig.persistentDataLocalVersionPath);
        yield return copied;
        if (copied.Error != null)
        {
            LogFailure(copied.Error, copied.Url);
            yield break;
        }
        Callback?.Invoke(50); // percent
        var packaged = WebRequest.Get("file://" + ResourceModuleConfig.StreamingAssetLocalVersionPath);
        yield return packaged;
        if (packaged.Error != null)
            LogFailure(packaged.Error, ResourceModuleConfig.StreamingAssetLocalVersionPath);
        else if (copied.Text == packaged.Text)
            Log.Info("检测完毕：不需要重新释放"); // "The copied files are up to date"
        else
            RemoveCopies();
    }

    /// <summary>Deletes only copied files, because the folder also contains the player's files.</summary>
    static void RemoveCopies()
    {
        Log.Info("检测完毕：基础资源与当前版本不一致重建persistent data folder"); // "The copied files have another version"
        foreach (string name in SetupDisposeResourcesTask.Copied)
        {
            if (Folders.Inside(ResourceModuleConfig.DownloadRoot, name) is { } path)
                File.Delete(path);
        }
        Preferences.Remove(ResourceModuleConfig.DpcFlag);
        Preferences.Remove(SetupDisposeResourcesTask.CopiedFiles);
    }
}
