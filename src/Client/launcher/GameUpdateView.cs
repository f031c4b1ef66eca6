using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Kit;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

/// <summary>
/// The launcher's widgets: the intro at the first start and after an update, a health notice where the law requires it, then the
/// version and the progress of the update. Version and progress stay hidden if there is nothing to wait for.
/// </summary>
[NotReplaceable]
public sealed class GameUpdateView : Component
{
    /// <summary>The preference for the version whose intro was played last.</summary>
    const string IntroPreference = "IntroducedVersion";

    /// <summary>The progress only appears after this many seconds, because a start without an update is faster.</summary>
    const float ProgressDelay = 0.7f;

    internal const string IntroFile = "movie/CG_01.mp4";

    IVideoPlayer? mediaPlayer;
    float waitedSeconds;
    float fShowHealthImageTime;
    bool bShowHealthImage;

    public required Image background { get; init; }

    public required ProgressBar progress { get; init; }

    public required Label loadingText { get; init; }

    public required Label progressText { get; init; }

    public required Label versionText { get; init; }

    /// <summary>The text of the health notice.</summary>
    public required Label healthImage { get; init; }

    public required UpdatePopup Popup { get; init; }

    public OrcavelLanguageManager Texts { get; } = new();

    public void refreshVersion() => versionText.Text = PlatformManager.Instance.GetVersion();

    /// <param name="value">From 0 to 1.</param>
    public void setProgress(float value)
    {
        progress.Value = value;
        progressText.Text = $"{MathF.Ceiling(value * 100)}%";
    }

    protected override void OnStart()
    {
        healthImage.Object.Active = false;
        ShowUpdate(shown: false);
        refreshVersion();
        string version = PlatformManager.Instance.GetVersion();
        if (Preferences.GetText(IntroPreference) == version || !File.Exists(InstalledFiles.Find(IntroFile)))
        {
            InitWork();
            return;
        }
        Preferences.Set(IntroPreference, version);
        mediaPlayer = IVideoPlayer.Create();
        mediaPlayer.Happened += OnVideoEvent;
        mediaPlayer.Open(InstalledFiles.Find(IntroFile));
        mediaPlayer.Play();
    }

    protected override void OnFrame()
    {
        if (mediaPlayer is { IsPlaying: true })
            SkipIntro();
        else if (bShowHealthImage)
            FadeHealthNotice();
        else if (!progress.Object.Active && ((waitedSeconds += Clock.UnscaledFrameTime) > ProgressDelay || Popup.Open))
            ShowUpdate(shown: true);
    }

    protected override void OnDestroy() => mediaPlayer?.Close();

    void OnVideoEvent(IVideoPlayer player, VideoEvent videoEvent)
    {
        if (videoEvent == VideoEvent.FinishedPlaying)
            InitWork();
        else if (player.Picture is { } picture)
            background.Texture = new UITexture(picture);
    }

    void SkipIntro()
    {
        foreach (var input in Screen.Events)
        {
            if (input.Kind is not (InputKind.PointerDown or InputKind.KeyDown))
                continue;
            mediaPlayer!.Pause();
            InitWork();
            return;
        }
    }

    /// <summary>Called after the intro. Its last frame stays visible until there is something else to show.</summary>
    void InitWork()
    {
        bShowHealthImage = PlatformManager.Instance.IsChineseEdition;
        if (bShowHealthImage)
            healthImage.Text = Texts.getText("health_notice");
        else
            Object.Get<OrcavelSetup>()!.Enabled = true;
    }

    /// <summary>Fades in for a second, stays for a second and fades out.</summary>
    void FadeHealthNotice()
    {
        fShowHealthImageTime += Clock.UnscaledFrameTime;
        healthImage.Object.Active = true;
        healthImage.Alpha = Math.Clamp(Math.Min(fShowHealthImageTime, 3 - fShowHealthImageTime), 0, 1);
        if (fShowHealthImageTime <= 3)
            return;
        bShowHealthImage = healthImage.Object.Active = false;
        Object.Get<OrcavelSetup>()!.Enabled = true;
    }

    void ShowUpdate(bool shown)
    {
        foreach (Component part in (Component[])[progress, loadingText, progressText, versionText])
            part.Object.Active = shown;
    }
}
