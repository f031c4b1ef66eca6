using System.Numerics;
using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Kit;
using Engine.Scenes;
using Engine.Ui;
using Game;
using static Game.OZRIEventID;

namespace Play;

/// <summary>
/// Plays videos of the game's own format, from its package or the web. Recordings of the screen are saved in the folder for shared
/// images. There is no service for uploads.
/// </summary>
public sealed class LocalVideo : IVideoLibrary
{
    Action<int, string> callback = static (_, _) => { };
    VideoPlayback? embedded;
    VideoRecorder? recorder;

    public bool Init(Action<int, string> callback)
    {
        this.callback = callback;
        return true;
    }

    public void PlayFullScreen(string url)
    {
        var fullScreen = new SceneObject("FullScreenVideo") { Persistent = true };
        fullScreen.Add(new VideoPlayback(url, (videoEvent, _) =>
        {
            if (videoEvent is EVENT_VIDEO_PLAYER_ON_STOP or EVENT_VIDEO_PLAYER_ON_ERROR)
                fullScreen.Destroy();
        }));
        fullScreen.Add(new FullScreenView(() => Report(EVENT_VIDEO_PLAYER_ON_QUIT_FULL_SCREEN)));
    }

    public void VideoPlay(string url)
    {
        StopVideo();
        embedded = (VideoPlayback)new SceneObject("Video") { Persistent = true }.Add(new VideoPlayback(url, Report));
    }

    public void VideoPause() => embedded?.Paused = true;

    public void VideoResume() => embedded?.Paused = false;

    public void StopVideo()
    {
        embedded?.Object.Destroy();
        embedded = null;
    }

    public Texture? GetTexture() => embedded is { Alive: true } ? embedded.Picture : null;

    public void VideoSeek(long seekTime) => embedded?.Player.Seek(seekTime);

    public long GetProgressPlaying() => (long)(embedded?.Player.Position ?? 0);

    /// <summary>Videos only start when they are loaded completely.</summary>
    public long GetProgressBuffering() => GetTotalDuration();

    public long GetTotalDuration() => (long)(embedded?.Player.Duration ?? 0);

    /// <summary>Does nothing, because there are no uploads.</summary>
    public void CancelUpload(string filePath) { }

    public void StartUpload(string filePath) => Report(EVENT_VIDEO_SHARE_ON_COMPLETE, new UploadCompleteMessage
    {
        FilePath = filePath, ErrorCode = (int)OZRIVideoErrorCode.ERROR_NOT_SUPPORT,
    }.ToString());

    /// <summary>Stops the previous recording.</summary>
    /// <param name="filePath">
    /// Only the file name is used, and the time is added. Scripts choose this path, and must not replace other files.
    /// </param>
    public void StartRecord(string filePath)
    {
        StopRecord();
        string folder = Path.Combine(Folders.Persistent, "Shared");
        Directory.CreateDirectory(folder);
        string file = Path.Combine(folder, $"{Path.GetFileNameWithoutExtension(filePath)} {Clock.Now:yyyy-MM-dd HH.mm.ss}.webp");
        recorder = (VideoRecorder)new SceneObject("Recorder") { Persistent = true }.Add(
            new VideoRecorder(file, error => OnRecorded(file, error)));
        Report(EVENT_SCREEN_RECORDER_ON_START);
    }

    public void StopRecord()
    {
        recorder?.Object.Destroy();
        recorder = null;
    }

    /// <summary>Copies the path to the clipboard, as for shared images.</summary>
    void OnRecorded(string file, Exception? error)
    {
        if (error == null)
            Screen.Window.Clipboard = file;
        Report(EVENT_SCREEN_RECORDER_ON_COMPLETE, new RecordCompleteMessage
        {
            ErrorCode = (int)(error == null ? OZRIVideoErrorCode.SUCCESS : OZRIVideoErrorCode.ERROR_UNKNOWN), ErrorInfo = error?.Message,
        }.ToString());
    }

    void Report(OZRIEventID videoEvent, string json = "") => callback((int)videoEvent, json);

    /// <summary>Shows the video as large as possible. A click or Escape closes it. Windows behind it get no keys.</summary>
    sealed class FullScreenView(Action closed) : Widget<GGraph>
    {
        Image screen = null!;

        protected override void OnWake()
        {
            base.OnWake();
            View.DrawRect(lineWidth: 0, lineColor: default, Color.Black);
            screen = new SceneObject("Picture", Transform).Add<Image>();
            Object.Get<Area>()!.On(UIEvent.TouchBegin).Add(_ => Object.Destroy());
            View.On(UIEvent.KeyDown).Add(static context => context.StopPropagation());

            // React when the key is released. Otherwise, the window behind would get the key while it is still pressed.
            View.On(UIEvent.KeyUp).Add(context =>
            {
                if (context.InputEvent.Key == Key.Escape)
                    Object.Destroy();
            });
            View.RequestFocus();
        }

        protected override void OnFrame()
        {
            if (Object.Get<VideoPlayback>()?.Picture is not { } picture || picture == screen.Texture?.Native)
                return;
            screen.Texture = new UITexture(picture);
            var size = new Vector2(picture.Width, picture.Height);
            var scale = GRoot.Instance.Size / size;
            screen.Object.Get<Area>()!.Place(new Vector2(0.5f), size * Math.Min(scale.X, scale.Y));
        }

        protected override void OnDestroy()
        {
            base.OnDestroy();
            closed();
        }
    }
}
