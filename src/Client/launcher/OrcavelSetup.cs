using System.Collections;
using Engine;
using Engine.Display;
using Engine.Scenes;

namespace Game;

/// <summary>
/// Brings the program and its content up to date, then opens the game. Begins when the intro is over. Whatever goes wrong ends
/// in a message from which the player can go on.
/// </summary>
[NotReplaceable]
public sealed partial class OrcavelSetup : Component
{
    /// <summary>The preference that asks the next start to look through all files.</summary>
    public const string Repair = "FixSourceFlag";

    /// <summary>So many fingers, for so many frames in all, bring testers what others don't have yet.</summary>
    const int SecretFingers = 5;
    const int SecretFrames = 25;

    GameUpdateView gameView = null!;
    Routine work = null!;
    int fiveTouchCount;

    /// <summary>
    /// The game's hold on the content, until it ends: who brings it up to date has it for himself, and those who play share it. Of two
    /// games that are started together, one does that for both. One that is started later plays what the other does.
    /// </summary>
    static FileStream? content;

    /// <summary>Nobody else plays or brings it up to date.</summary>
    bool isAlone;

    OrcavelLanguageManager Texts => gameView.Texts;

    /// <summary>The answer comes while everything else begins.</summary>
    protected override void OnWake() => LocalVersionManager.AskEarly(UpdateServices.Current);

    protected override void OnStart()
    {
        gameView = Object.Get<GameUpdateView>()!;
        work = StartRoutine(Work());
    }

    protected override void OnFrame()
    {
        WatchForTesters();
        if (work.Error is not { } error || gameView.Popup.Open)
            return;
        StopRun();
        uint code = OOVRMobileErrorCodeCheck.SystemCode(error.HResult);
        AskToRetry(Explain(error, code), code, () => work = StartRoutine(Work()));
    }

    protected override void OnDestroy() => StopRun();

    IEnumerator Work()
    {
        Report(PlatformReportEvent.APPFLYER_UI_init);
        yield return TakeContent();
        if (isAlone)
            yield return BringUpToDate();
        var awaited = Launcher.Awaited?.Invoke() ?? Task.CompletedTask;
        while (!awaited.IsCompleted)
            yield return null;
        awaited.GetAwaiter().GetResult();
        PostStep(2, "UI_resource");
        Report(PlatformReportEvent.APPFLYER_UI_updated);
        while (!HoldContent(SafeFile.Share))
            yield return null;
        LaunchGame();
    }

    /// <summary>Waits while another game brings it up to date.</summary>
    IEnumerator TakeContent()
    {
        const float betweenLooks = 0.2f;
        while (!(isAlone = HoldContent(static file => SafeFile.TakeTurn(file, TimeSpan.Zero))) && !HoldContent(SafeFile.Share))
        {
            gameView.loadingText.Text = Texts.getText("other_game_updates");
            yield return new WaitSeconds(betweenLooks);
        }
        if (isAlone)
            InstalledFiles.FinishInstalling();
        ResolveVersions();
    }

    IEnumerator BringUpToDate()
    {
        if (Preferences.GetInt(Repair) != 0 || InstalledFiles.NeedRepair())
        {
            // Gone before it begins: what ends the program can't do so at every start.
            Preferences.Remove(Repair);
            yield return Run(UpdateAction.FixSource, UpdateInitType.UpdateInitType_SourceCheckAndSync_Optimize_Full);

            // Another game has begun to play while the player read what went wrong.
            if (!isAlone)
                Preferences.Set(Repair, 1);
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
        if (isAlone)
            yield return GetOnDemandFiles();
    }

    static bool HoldContent(Func<string, FileStream> hold)
    {
        string file = Path.Combine(Folders.Persistent, "update.lock");
        content?.Dispose();
        try
        {
            content = hold(file);
            return true;
        }
        catch (IOException)
        {
            return !File.Exists(file); // A full disk is no other game.
        }
    }

    /// <summary>What the program was delivered with may be newer than all that was here before.</summary>
    void ResolveVersions()
    {
        // Only the first two numbers tell programs apart.
        string packaged = ReadPackaged(FileList.ProgramVersionFile);
        var known = APPVERSION.Parse(VersionInfo.CurrentApp) ?? default;
        if (APPVERSION.Parse(packaged) is { } program && (program.Major, program.Minor).CompareTo((known.Major, known.Minor)) > 0)
            VersionInfo.CurrentApp = packaged;

        packaged = ReadPackaged(FileList.VersionFile);
        var installed = APPVERSION.Parse(InstalledFiles.ReadVersion());
        if (isAlone && APPVERSION.Parse(packaged) is { } brought && brought.CompareTo(installed ?? default) > 0)
            InstalledFiles.Reset(packaged);
        if (InstalledFiles.ReadVersion() is { } newest)
            VersionInfo.CurrentResources = newest;
        gameView.refreshVersion();
    }

    /// <summary>The system's own words are in the log.</summary>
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
        Log.Error($"The program was delivered without {name}, so what is known is kept");
        return "";
    }

    static IEnumerator GetOnDemandFiles()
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

    void WatchForTesters()
    {
        if (Touches.Now.Length == SecretFingers || Keys.IsHeld(Key.F5))
            fiveTouchCount++;
        if (fiveTouchCount < SecretFrames || PlatformManager.Instance.isPreRelease)
            return;
        PlatformManager.Instance.isPreRelease = true;
        gameView.versionText.Text = "PreRelease";
    }

    static void PostStep(uint step, string name, uint error = 0) =>
        PlatformManager.Instance.PostStepEvent("Login", step, name, error == 0, (int)error, "{}");

    static void Report(string name) => PlatformManager.Instance.ReportEvent(name, [], PlatformChannel.AppsFlyer);
}
