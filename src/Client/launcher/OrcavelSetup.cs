using System.Collections;
using Engine;
using Engine.Display;
using Engine.Scenes;

namespace Game;

/// <summary>
/// Updates the program and its content, then starts the game. Starts after the intro. After any error, the player sees a message
/// and can try again.
/// </summary>
[NotReplaceable]
public sealed partial class OrcavelSetup : Component
{
    /// <summary>A file that requests a check of all files at the next start, whoever plays then.</summary>
    public const string RepairFile = "repair";

    /// <summary>
    /// Testers get the prerelease version by touching the screen with this many fingers, or holding F5, for this many frames in total.
    /// </summary>
    const int TesterFingers = 5;
    const int TesterFrames = 25;

    GameUpdateView gameView = null!;
    Routine startup = null!;
    int fiveTouchCount;

    OrcavelLanguageManager Texts => gameView.Texts;

    static bool IsTesterGesture => Touches.Now.Length == TesterFingers || Keys.IsHeld(Key.F5);

    /// <summary>Requests the versions early, so that the response arrives while the launcher is loading.</summary>
    protected override void OnWake() => LocalVersionManager.RequestVersionsEarly(UpdateServices.Current);

    protected override void OnStart()
    {
        gameView = Object.Get<GameUpdateView>()!;
        startup = StartRoutine(UpdateAndLaunch());
    }

    protected override void OnFrame()
    {
        CheckTesterGesture();
        if (startup.Error is not { } error || gameView.Popup.Open)
            return;
        StopRun();
        uint code = OOVRMobileErrorCodeCheck.SystemCode(error.HResult);
        AskToRetry(Explain(error, code), code, () => startup = StartRoutine(UpdateAndLaunch()));
    }

    protected override void OnDestroy() => StopRun();

    IEnumerator UpdateAndLaunch()
    {
        Report(PlatformReportEvent.APPFLYER_UI_init);
        InstalledFiles.FinishInstallation();
        ResolveVersions();
        yield return RunUpdates();
        var prerequisite = Launcher.Prerequisite?.Invoke() ?? Task.CompletedTask;
        while (!prerequisite.IsCompleted)
            yield return null;
        prerequisite.GetAwaiter().GetResult();
        PostStep(2, "UI_resource");
        Report(PlatformReportEvent.APPFLYER_UI_updated);
        LaunchGame();
    }

    IEnumerator RunUpdates()
    {
        string request = Path.Combine(Folders.Persistent, RepairFile);
        if (File.Exists(request) || InstalledFiles.NeedRepair())
        {
            // Remove the request first. Otherwise, a repair that crashes the program would be repeated at every start.
            File.Delete(request);
            yield return Run(UpdateAction.FixSource, UpdateInitType.UpdateInitType_SourceCheckAndSync_Optimize_Full);
        }
        else
        {
            PostStep(0, "UI_init");
            Report(PlatformReportEvent.APPFLYER_UI_bundle);
            yield return Run(UpdateAction.ApkUpdate, UpdateInitType.UpdateInitType_OnlyProgram);
            PostStep(1, "UI_bundle");
            Report(PlatformReportEvent.APPFLYER_UI_resource);
            yield return Run(UpdateAction.SourceUpdate, UpdateInitType.UpdateInitType_OnlySource);
        }
        yield return DownloadOnDemandFiles();
    }

    /// <summary>After an installation, the packaged content can be newer than the downloaded one.</summary>
    void ResolveVersions()
    {
        // Only the first two numbers identify the program's version.
        string packagedProgram = ReadPackaged(FileList.ProgramVersionFile);
        var current = APPVERSION.Parse(VersionInfo.CurrentApp) ?? default;
        if (APPVERSION.Parse(packagedProgram) is { } program
            && (program.Major, program.Minor).CompareTo((current.Major, current.Minor)) > 0)
            VersionInfo.CurrentApp = packagedProgram;

        string packagedContent = ReadPackaged(FileList.VersionFile);
        var installed = APPVERSION.Parse(InstalledFiles.ReadVersion());
        if (APPVERSION.Parse(packagedContent) is { } content && content.CompareTo(installed ?? default) > 0)
            InstalledFiles.Reset(packagedContent);
        if (InstalledFiles.ReadVersion() is { } newest)
            VersionInfo.CurrentResources = newest;
        gameView.refreshVersion();
    }

    /// <summary>The player's message for an error. The exception itself is in the log.</summary>
    string Explain(Exception error, uint code)
    {
        var type = OOVRMobileErrorCodeCheck.CheckOOVRErrorCode(code).m_nErrorType;
        return type != OOVRMobileErrorCodeCheck.error_type.error_type_device_hasno_space && error is IOException or UnauthorizedAccessException
            ? Texts.getText("folder_refuses", Folders.Persistent)
            : Translate(type, error.Message);
    }

    static string ReadPackaged(string name)
    {
        string file = Path.Combine(Folders.Packaged, name);
        if (File.Exists(file))
            return File.ReadAllText(file).Trim();
        Log.Error($"{name} is missing from the package, so the known version stays");
        return "";
    }

    static IEnumerator DownloadOnDemandFiles()
    {
        bool done = false;
        GulpenComponent.GetInstance().Init(() => GulpenComponent.GetInstance().StartCheckLatestRes(() => done = true, fromLaunch: true));
        while (!done)
            yield return null;
    }

    void LaunchGame()
    {
        gameView.setProgress(1);
        gameView.loadingText.Text = Texts.getText("complete");
        SceneLoader.Load(GameStart.SceneName);
    }

    void CheckTesterGesture()
    {
        if (IsTesterGesture)
            fiveTouchCount++;
        if (fiveTouchCount < TesterFrames || PlatformManager.Instance.isPreRelease)
            return;
        PlatformManager.Instance.isPreRelease = true;
        gameView.versionText.Text = "PreRelease";
    }

    /// <summary>Reports a step of the start, or its failure, for statistics.</summary>
    static void PostStep(uint step, string name, uint error = 0) =>
        PlatformManager.Instance.PostStepEvent("Login", step, name, error == 0, (int)error, "{}");

    static void Report(string name) => PlatformManager.Instance.ReportEvent(name, [], PlatformChannel.AppsFlyer);
}
