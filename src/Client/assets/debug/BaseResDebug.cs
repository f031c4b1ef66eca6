/*
 * Adds the time to each message, passes it to GLogManager and, if asked, keeps it in a queue that
 * SaveLog2Disk writes to a text file. Checkers registered with AddChecker examine the objects
 * given to Check, and their findings return through PrintLog as recorded lines.
 */
using System.Text;
using Engine;

namespace Game;

/// <summary>The log of the asset module. It keeps the latest lines.</summary>
[NotReplaceable]
public class BaseResDebug : IResDebug
{
    const int MaxLines = 4000;
    const string Title = "<color=yellow>资源管理器Debug信息:</color>\n"; // "Debug information of the asset module"

    readonly Queue<string> lines = new();
    List<IResChecker>? checkList;

    /// <summary>Whether lines are also written to the console.</summary>
    public static bool BShowResLog
    {
        get => GLogManager.BShowResLog;
        set => GLogManager.BShowResLog = value;
    }

    public virtual void PrintLog(string text, bool record)
    {
        string line = $"{Clock.Now:HH:mm:ss} : {text} \n ";
        GLogManager.Instance.Log(GLogManager.LogType.Resource, line);
        if (!record)
            return;
        lines.Enqueue(line);
        if (lines.Count > MaxLines)
            lines.Dequeue();
    }

    /// <summary>Overwrites an existing .txt file. Otherwise, uses a default file.</summary>
    public virtual void SaveLog2Disk(string path)
    {
        if (!path.EndsWith(".txt", StringComparison.Ordinal) || !File.Exists(path))
            path = Path.Combine(ResourceModuleConfig.DownloadRoot, "DEBUG_INFOMATION.txt");
        SafeFile.Write(path, Encoding.UTF8.GetBytes(Title + string.Concat(lines)));
    }

    public virtual void AddChecker(IResChecker? checker)
    {
        checkList ??= [];
        if (checker != null)
            checkList.Add(checker);
    }

    public virtual void Check<T>(T target)
    {
        // A checker must not call AddChecker from here, because changing the list during the loop
        // throws.
        foreach (var checker in checkList ?? [])
            Report(checker.Check(target));
    }

    public virtual bool CheckerWorkStatus() => false;

    public virtual void OnApplicationQuit()
    {
        foreach (var checker in checkList ?? [])
            Report(checker.OnApplicationQuit());
    }

    /// <summary>
    /// Checkers return an empty string when they have found nothing, and that isn't logged.
    /// </summary>
    void Report(string finding)
    {
        if (finding != "")
            PrintLog(finding, record: true);
    }
}
