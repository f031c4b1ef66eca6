using Engine;
using Engine.Graphics;
using Engine.Ui;

namespace Game;

/// <summary>
/// Plays videos in a component, which has a loader "player" and may have a button "play_btn", a text "time_txt" for the time
/// that is left, and a controller "play_state" with a page for standing still and one for playing.
/// </summary>
[ForScripts]
public sealed partial class GMediaPlayer
{
    GComponent? _com;
    GLoader? _loader;
    GObject? _playBtn;
    GObject? _timeTxt;
    Controller? _playState;
    GMediaPlayerHelper? helper;
    UITexture? picture;
    string path = "";
    int secondsShown;
    bool _isPlayingWhenShow;

    public GMediaPlayer(GComponent? component, string? url, bool loop)
    {
        mediaPlayer.Happened += OnVideoEvent;
        BindComponent(component);
        SetVideoURL(url, loop, isHttp: true);
    }

    public IVideoPlayer mediaPlayer { get; } = IVideoPlayer.Make();

    public void BindComponent(GComponent? component)
    {
        if (_com != null)
            OnPoolReturn();
        if (component == null)
            return;
        if (component.GetChild("player") is not GLoader loader)
        {
            Log.Error("播放器组件必须有一个名为player的装载器");
            return;
        }
        (_com, _loader) = (component, loader);
        _playBtn = component.GetChild("play_btn");
        _timeTxt = component.GetChild("time_txt");
        _playState = component.GetController("play_state");
        helper = new GMediaPlayerHelper(this);
        component.DisplayObject.SceneObject.Add(helper);
    }

    /// <summary>Lets go of the component and its video.</summary>
    public void OnPoolReturn()
    {
        mediaPlayer.Close();
        ShowStopped();
        _playBtn?.OnClick.Remove(OnPlayClick);
        if (picture != null && _loader is { Disposed: false } loader)
            loader.Texture = null;
        helper?.Destroy();
        (_com, _loader, _playBtn, _timeTxt, _playState, helper, picture) = (null, null, null, null, null, null, null);
        (path, _isPlayingWhenShow) = ("", false);
    }

    /// <param name="isHttp">From the web, and kept for the next time; otherwise it came with the program.</param>
    public void SetVideoURL(string? url, bool loop, bool isHttp)
    {
        mediaPlayer.Close();
        mediaPlayer.Loop = loop;
        path = url ?? "";
        if (isHttp)
            Reset();
        else
            PlayCG(true);
    }

    /// <summary>Waits for the player's click, or starts at once when there is no button.</summary>
    public void Reset()
    {
        ShowStopped();
        _playBtn?.OnClick.Add(OnPlayClick);
        LoadAndPlay(_playBtn == null);
    }

    public void LoadAndPlay(bool play)
    {
        if (path.Length == 0)
            return;
        if (!mediaPlayer.IsOpen)
            OpenKeptOrFromWeb();
        if (!mediaPlayer.IsOpen)
            Log.Warning($"video load faild, url = {path}");
        else if (play)
            SetPaused(false);
    }

    /// <summary>Plays a video that came with the program.</summary>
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
            LoadAndPlay(true);
    }

    public void SetPaused(bool pause)
    {
        _playState?.SelectedIndex = pause ? 0 : 1;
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

    /// <summary>A video that nobody sees stands still, and goes on if it was playing.</summary>
    public void HideOrShow(bool hide)
    {
        if (hide)
        {
            _isPlayingWhenShow = mediaPlayer.IsPlaying;
            SetPaused(true);
        }
        else if (_isPlayingWhenShow)
        {
            SetPaused(false);
        }
    }

    /// <summary>Each frame while it plays: shows the picture, and the time that is left.</summary>
    public void Update(object? argument)
    {
        if (mediaPlayer.Picture is { } current && _loader != null)
        {
            if (picture == null)
                _loader.Texture = picture = new UITexture(current);
            else if (picture.Native != current)
                picture.Reload(current);
        }
        int seconds = (int)(mediaPlayer.Duration - mediaPlayer.Position) / 1000;
        if (_timeTxt == null || seconds == secondsShown)
            return;
        secondsShown = seconds;
        _timeTxt.Text = $"{seconds / 60:D2}:{seconds % 60:D2}";
    }

    public void OnVideoEvent(IVideoPlayer player, VideoEvent what)
    {
        if (what == VideoEvent.FirstFrameReady)
            Update(null);
        else if (mediaPlayer.IsOpen)
            Reset();
        else
            ShowStopped();
    }

    void ShowStopped()
    {
        Timers.Remove(Update);
        _timeTxt?.Text = "";
        _playState?.SelectedIndex = 0;
        secondsShown = -1;
    }
}
