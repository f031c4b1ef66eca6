using Engine;
using Engine.Graphics;
using Engine.Ui;

namespace Game;

/// <summary>
/// Plays videos in a component, which has a loader "player" and may have a button "play_btn", a text "time_txt" for the remaining time,
/// and a controller "play_state" with a page for paused videos and one for playing ones.
/// </summary>
[ForScripts]
public sealed partial class GMediaPlayer
{
    GComponent? boundComponent;
    GLoader? pictureLoader;
    GObject? playButton;
    GObject? timeText;
    Controller? playState;
    GMediaPlayerHelper? helper;
    UITexture? picture;
    string path = "";
    int secondsShown;
    bool resumesWhenShown;

    public GMediaPlayer(GComponent? component, string? url, bool loop)
    {
        mediaPlayer.Happened += OnVideoEvent;
        BindComponent(component);
        SetVideoURL(url, loop, isHttp: true);
    }

    public IVideoPlayer mediaPlayer { get; } = IVideoPlayer.Create();

    public void BindComponent(GComponent? component)
    {
        if (boundComponent != null)
            OnPoolReturn();
        if (component == null)
            return;
        if (component.GetChild("player") is not GLoader loader)
        {
            Log.Error("播放器组件必须有一个名为player的装载器"); // "The component needs a loader named player"
            return;
        }
        (boundComponent, pictureLoader) = (component, loader);
        playButton = component.GetChild("play_btn");
        timeText = component.GetChild("time_txt");
        playState = component.GetController("play_state");
        helper = new GMediaPlayerHelper(this);
        component.DisplayObject.SceneObject.Add(helper);
    }

    /// <summary>Releases the component and its video.</summary>
    public void OnPoolReturn()
    {
        mediaPlayer.Close();
        ShowStopped();
        playButton?.OnClick.Remove(OnPlayClick);
        if (picture != null && pictureLoader is { Disposed: false } loader)
            loader.Texture = null;
        helper?.Destroy();
        (boundComponent, pictureLoader, playButton, timeText, playState, helper, picture) = (null, null, null, null, null, null, null);
        (path, resumesWhenShown) = ("", false);
    }

    /// <param name="isHttp">Whether the video is from the web, and cached. Otherwise, it belongs to the game's files.</param>
    public void SetVideoURL(string? url, bool loop, bool isHttp)
    {
        mediaPlayer.Close();
        mediaPlayer.Loop = loop;
        path = url ?? "";
        if (isHttp)
            Reset();
        else
            PlayCG(play: true);
    }

    /// <summary>Starts at once if there is no play button. Otherwise, waits for a click on it.</summary>
    public void Reset()
    {
        ShowStopped();
        playButton?.OnClick.Add(OnPlayClick);
        LoadAndPlay(play: playButton == null);
    }

    public void LoadAndPlay(bool play)
    {
        if (path.Length == 0)
            return;
        if (!mediaPlayer.IsOpen)
            OpenOrDownload();
        if (!mediaPlayer.IsOpen)
            Log.Warning($"video load faild, url = {path}");
        else if (play)
            SetPaused(false);
    }

    /// <summary>Plays a video from the game's files.</summary>
    public void PlayCG(bool play)
    {
        if (!mediaPlayer.IsOpen && Folders.Inside(strimingPath, path) is { } file && File.Exists(file))
            mediaPlayer.Open(file);
        if (!mediaPlayer.IsOpen)
            Log.Warning($"video find faild, url = {path},m_VideoLocation = {strimingPath}");
        else if (play)
            SetPaused(false);
    }

    public void OnPlayClick(EventContext context)
    {
        if (mediaPlayer.IsPlaying)
            SetPaused(true);
        else
            LoadAndPlay(play: true);
    }

    public void SetPaused(bool pause)
    {
        playState?.SelectedIndex = pause ? 0 : 1;
        if (pause)
        {
            mediaPlayer.Pause();
            Timers.Remove(Update);
        }
        else
        {
            mediaPlayer.Play();
            Timers.AddUpdate(Update);
        }
    }

    /// <summary>Pauses the video while it is hidden. It only resumes if it was playing before.</summary>
    public void HideOrShow(bool hide)
    {
        if (hide)
        {
            resumesWhenShown = mediaPlayer.IsPlaying;
            SetPaused(true);
        }
        else if (resumesWhenShown)
        {
            SetPaused(false);
        }
    }

    /// <summary>Does nothing; scripts may call it.</summary>
    public void SetVideoMode() { }

    /// <summary>Called in each frame while the video plays. Shows the picture and the remaining time.</summary>
    public void Update(object? argument)
    {
        if (mediaPlayer.Picture is { } current && pictureLoader != null)
        {
            if (picture == null)
                pictureLoader.Texture = picture = new UITexture(current);
            else if (picture.Native != current)
                picture.Reload(current);
        }
        int seconds = (int)(mediaPlayer.Duration - mediaPlayer.Position) / 1000;
        if (timeText == null || seconds == secondsShown)
            return;
        secondsShown = seconds;
        timeText.Text = $"{seconds / 60:D2}:{seconds % 60:D2}";
    }

    public void OnVideoEvent(IVideoPlayer player, VideoEvent videoEvent)
    {
        if (videoEvent == VideoEvent.FirstFrameReady)
            Update(null);
        else if (mediaPlayer.IsOpen)
            Reset();
        else
            ShowStopped();
    }

    void ShowStopped()
    {
        Timers.Remove(Update);
        timeText?.Text = "";
        playState?.SelectedIndex = 0;
        secondsShown = -1;
    }
}
