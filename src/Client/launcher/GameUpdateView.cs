using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Kit;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

/// <summary>
/// What the player sees of the launcher: the intro at the first start and after an update, a notice where the law wants one,
/// then the version and how far the update is. When there is nothing to wait for, all of it stays away.
/// </summary>
[NotReplaceable]
public sealed class GameUpdateView : Component
{
    /// <summary>The version that was last introduced.</summary>
    const string Introduced = "IntroducedVersion";

    /// <summary>A start without news is over before this.</summary>
    const float ShownAfter = 0.7f;

    /// <summary>The intro.</summary>
    internal const string Clip = "movie/CG_01.mp4";

    IVideoPlayer? mediaPlayer;
    float waited;
    float fShowHealthImageTime;
    bool bShowHealthImage;

    public required Image background { get; init; }

    public required ProgressBar progress { get; init; }

    public required Label loadingText { get; init; }

    public required Label progressText { get; init; }

    public required Label versionText { get; init; }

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
        ShowUpdate(false);
        refreshVersion();
        string version = PlatformManager.Instance.GetVersion();
        if (Preferences.GetText(Introduced) == version || !File.Exists(InstalledFiles.Find(Clip)))
        {
            InitWork();
            return;
        }
        Preferences.Set(Introduced, version);
        mediaPlayer = IVideoPlayer.Make();
        mediaPlayer.Happened += OnVideoEvent;
        mediaPlayer.Open(InstalledFiles.Find(Clip));
        mediaPlayer.Play();
    }

    protected override void OnFrame()
    {
        if (mediaPlayer is { IsPlaying: true })
            SkipIntro();
        else if (bShowHealthImage)
            FadeHealthNotice();
        else if (!progress.Object.Active && ((waited += Clock.UnscaledFrameTime) > ShownAfter || Popup.Open))
            ShowUpdate(true);
    }

    protected override void OnDestroy() => mediaPlayer?.Close();

    void OnVideoEvent(IVideoPlayer player, VideoEvent happened)
    {
        if (happened == VideoEvent.FinishedPlaying)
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

    /// <summary>The intro is over; its last picture stays until there is something else to see.</summary>
    void InitWork()
    {
        bShowHealthImage = PlatformManager.Instance.getAppVersionType() is 2 or 3;
        if (bShowHealthImage)
            healthImage.Text = Texts.getText("health_notice");
        else
            Object.Get<OrcavelSetup>()!.Enabled = true;
    }

    /// <summary>It comes within a second, stays for one, and goes.</summary>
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
