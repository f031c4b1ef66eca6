using System.Runtime.InteropServices;

namespace Game;

/// <summary>
/// One run of the update service: it looks for a new version and, if it may go on, brings it here. Everything that it has to
/// say comes while <see cref="MgrPoll"/> runs.
/// </summary>
public interface OOVRMobileVersionMgrInterface
{
    /// <summary>Starts the run.</summary>
    bool MgrCheckAppUpdate();

    /// <summary>Answers what <see cref="OOVRMobileVersionCallBackInterface.OnGetNewVersionInfo"/> has asked.</summary>
    bool MgrSetNextStage(bool goonWork);

    void MgrCancelUpdate();

    bool MgrPoll();
}

/// <summary>Hears what a run has to say.</summary>
public interface OOVRMobileVersionCallBackInterface
{
    /// <summary>The run waits until it is told whether to go on.</summary>
    void OnGetNewVersionInfo(VERSIONINFO newVersionInfo);

    void OnProgress(VERSIONSTAGE curVersionStage, ulong totalSize, ulong nowSize);

    void OnError(VERSIONSTAGE curVersionStage, uint errorCode);

    void OnSuccess();

    void OnNoticeInstallApk(string path);

    /// <param name="msg">In JSON.</param>
    void OnActionMsg(string msg);
}

/// <summary>Four numbers as in "1.11.0.0".</summary>
[StructLayout(LayoutKind.Sequential)]
public readonly record struct APPVERSION(ushort Major, ushort Minor, ushort Revision, ushort Data) : IComparable<APPVERSION>
{
    /// <returns>Null, unless it is four numbers that fit.</returns>
    public static APPVERSION? Parse(string? version)
    {
        string[] parts = version?.Trim().Split('.') ?? [];
        var numbers = new ushort[4];
        for (int i = 0; i < numbers.Length; i++)
        {
            if (parts.Length != numbers.Length || !ushort.TryParse(parts[i], out numbers[i]))
                return null;
        }
        return new APPVERSION(numbers[0], numbers[1], numbers[2], numbers[3]);
    }

    public int CompareTo(APPVERSION other) =>
        (Major, Minor, Revision, Data).CompareTo((other.Major, other.Minor, other.Revision, other.Data));

    public override string ToString() => $"{Major}.{Minor}.{Revision}.{Data}";
}

/// <summary>What a run has found.</summary>
public readonly record struct VERSIONINFO
{
    public bool isNeedUpdating { get; init; }

    public bool isForcedUpdating { get; init; }

    public APPVERSION newAppVersion { get; init; }

    public ulong needDownloadSize { get; init; }
}
