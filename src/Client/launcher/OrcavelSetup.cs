using System.Collections;
using System.Text;
using Engine;
using Engine.Display;
using Engine.Scenes;
using Engine.Web;

namespace Game;

/// <summary>
/// Brings the program and its content up to date, then opens the game. Begins when the intro is over. Whatever goes wrong ends
/// in a message from which the player can go on.
/// </summary>
[NotReplaceable]
public sealed partial class OrcavelSetup : Component
{
    const string ProgramVersion = "CurrAppVersion";
    const string ResourceVersion = "CurrResVersion";
    const string Repair = "FixSourceFlag";
    const string FirstFiles = "FirstExtractComplete";

    /// <summary>Fingers, and the frames for which they must stay, that bring testers what others don't have yet.</summary>
    const int SecretFingers = 5;
    const int SecretFrames = 25;

    GameUpdateView gameView = null!;
    Routine work = null!;
    int fiveTouchCount;

    OrcavelLanguageManager Texts => gameView.Texts;

    string Service => PlatformManager.Instance.isPreRelease ? UpdateServices.PreRelease : UpdateServices.Release;

    protected override void OnStart()
    {
        gameView = Object.Get<GameUpdateView>()!;
        work = StartRoutine(Work());
    }

    protected override void OnFrame()
    {
        WatchForTesters();
        if (work.Error is { } error && !gameView.Popup.Open)
            AskToRetry(error.Message, OOVRMobileErrorCodeCheck.SystemCode(error.HResult), () => work = StartRoutine(Work()));
    }

    protected override void OnDestroy() => mgr?.StopUpdateService();

    IEnumerator Work()
    {
        Report("af_UI_init");
        InstalledFiles.FinishInstalling();
        yield return ResolveVersions();
        if (Preferences.GetInt(Repair) != 0)
        {
            // Gone before it begins: what ends the program can't do so at every start.
            Preferences.Remove(Repair);
            yield return Run(UpdateAction.FixSource, UpdateInitType.UpdateInitType_SourceCheckAndSync_Optimize_Full);
        }
        else
        {
            PostStep(0, "UI_init");
            Report("af_UI_bundle");
            yield return Run(UpdateAction.ApkUpdate, UpdateInitType.UpdateInitType_OnlyProgram);
            PostStep(1, "UI_bundle");
            Report("af_UI_resource");
            yield return Run(UpdateAction.SourceUpdate, UpdateInitType.UpdateInitType_OnlySource);
        }
        PostStep(2, "UI_resource");
        Report("af_UI_updated");
        LaunchGame();
    }

    /// <summary>What the program was delivered with may be newer than all that was here before.</summary>
    IEnumerator ResolveVersions()
    {
        string packagedProgram = "";
        string packagedResources = "";
        yield return ReadPackaged("AppLocalVer.txt", text => packagedProgram = text);
        yield return ReadPackaged(InstalledFiles.VersionFile, text => packagedResources = text);

        // Only the first two numbers tell programs apart.
        var program = APPVERSION.Parse(packagedProgram);
        var known = APPVERSION.Parse(Preferences.GetText(ProgramVersion, VersionInfo.AppVersion));
        if (program is { } newer && (known is not { } old || (newer.Major, newer.Minor).CompareTo((old.Major, old.Minor)) > 0))
            Preferences.Set(ProgramVersion, packagedProgram);

        if (InstalledFiles.ReadVersion() is { } installed)
            Preferences.Set(ResourceVersion, installed);
        var content = APPVERSION.Parse(Preferences.GetText(ResourceVersion, VersionInfo.ResVersion));
        if (Preferences.GetInt(FirstFiles) == 0 || (APPVERSION.Parse(packagedResources) is { } brought && brought.CompareTo(content ?? default) > 0))
            yield return CopyFileListInfo(packagedResources);
        gameView.refreshVersion();
    }

    /// <summary>The flag is set when all is there, so that the next start does again what was ended half-way.</summary>
    IEnumerator CopyFileListInfo(string version)
    {
        byte[] list = [];
        yield return ReadPackaged(FileList.Packaged, bytes => list = bytes);
        if (list.Length == 0)
            yield break;
        InstalledFiles.Reset(list, version);
        Preferences.Set(ResourceVersion, version);
        Preferences.Set(FirstFiles, 1);
    }

    static IEnumerator ReadPackaged(string name, Action<string> found) =>
        ReadPackaged(name, (byte[] bytes) => found(Encoding.UTF8.GetString(bytes).Trim()));

    static IEnumerator ReadPackaged(string name, Action<byte[]> found)
    {
        using var file = WebRequest.Get("file://" + Path.Combine(Folders.Packaged, name));
        yield return file;
        if (file.Error == null)
            found(file.Bytes);
        else
            Log.Error($"{name} can't be read, so what is known is kept: {file.Error}");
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

    static void Report(string name) => PlatformManager.Instance.ReportEvent(name, [], "AppsFlyer");
}
