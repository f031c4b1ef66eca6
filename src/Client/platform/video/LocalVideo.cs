using System.Numerics;
using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Kit;
using Engine.Scenes;
using Engine.Ui;
using static Game.OZRIEventID;

namespace Game;

/// <summary>
/// Plays the game's own kind of videos, from its package or the web, and records what is on the screen beside the pictures that
/// players share. There is nowhere to upload them to.
/// </summary>
[NotReplaceable]
public sealed class LocalVideo : IVideoLibrary
{
    Action<int, string> callback = static (_, _) => { };
    Film? within;
    VideoRecorder? recorder;

    public bool Init(Action<int, string> callback)
    {
        this.callback = callback;
        return true;
    }

    public void PlayFullScreen(string url)
    {
        var curtain = new SceneObject("FullScreenVideo") { Persistent = true };
        curtain.Add(new Film(url, (what, _) =>
        {
            if (what is EVENT_VIDEO_PLAYER_ON_STOP or EVENT_VIDEO_PLAYER_ON_ERROR)
                curtain.Destroy();
        }));
        curtain.Add(new Curtain(() => Tell(EVENT_VIDEO_PLAYER_ON_QUIT_FULL_SCREEN)));
    }

    public void VideoPlay(string url)
    {
        StopVideo();
        within = (Film)new SceneObject("Video") { Persistent = true }.Add(new Film(url, Tell));
    }

    public void VideoPause() => within?.Paused = true;

    public void VideoResume() => within?.Paused = false;

    public void StopVideo()
    {
        within?.Object.Destroy();
        within = null;
    }

    public Texture? GetTexture() => within is { Alive: true } ? within.Picture : null;

    public void VideoSeek(long seekTime) => within?.Player.Seek(seekTime);

    public long GetProgressPlaying() => (long)(within?.Player.Position ?? 0);

    /// <summary>It begins to play only when all of it is here.</summary>
    public long GetProgressBuffering() => GetTotalDuration();

    public long GetTotalDuration() => (long)(within?.Player.Duration ?? 0);

    /// <summary>None has begun.</summary>
    public void CancelUpload(string filePath) { }

    public void StartUpload(string filePath) => Tell(EVENT_VIDEO_SHARE_ON_COMPLETE, new UploadCompleteMessage
    {
        FilePath = filePath, ErrorCode = (int)OZRIVideoErrorCode.ERROR_NOT_SUPPORT,
    }.ToString());

    /// <summary>Ends the one before.</summary>
    /// <param name="filePath">Only its name counts, with the time behind it: scripts say it, and they mustn't replace files.</param>
    public void StartRecord(string filePath)
    {
        StopRecord();
        string folder = Path.Combine(Folders.Persistent, "Shared");
        Directory.CreateDirectory(folder);
        string file = Path.Combine(folder, $"{Path.GetFileNameWithoutExtension(filePath)} {Clock.Now:yyyy-MM-dd HH.mm.ss}.webp");
        recorder = (VideoRecorder)new SceneObject("Recorder") { Persistent = true }.Add(
            new VideoRecorder(file, wrong => OnRecorded(file, wrong)));
        Tell(EVENT_SCREEN_RECORDER_ON_START);
    }

    public void StopRecord()
    {
        recorder?.Object.Destroy();
        recorder = null;
    }

    /// <summary>It can be pasted elsewhere, as pictures can.</summary>
    void OnRecorded(string file, Exception? wrong)
    {
        if (wrong == null)
            Screen.Window.Clipboard = file;
        Tell(EVENT_SCREEN_RECORDER_ON_COMPLETE, new RecordCompleteMessage
        {
            ErrorCode = (int)(wrong == null ? OZRIVideoErrorCode.SUCCESS : OZRIVideoErrorCode.ERROR_UNKNOWN), ErrorInfo = wrong?.Message,
        }.ToString());
    }

    void Tell(OZRIEventID what, string told = "") => callback((int)what, told);

    /// <summary>Shows the film as large as the window allows; a click or Escape ends it. What lies below hears no keys.</summary>
    sealed class Curtain(Action ended) : Widget<GGraph>
    {
        Image screen = null!;

        protected override void OnWake()
        {
            base.OnWake();
            View.DrawRect(0, default, Color.Black);
            screen = new SceneObject("Picture", Transform).Add<Image>();
            Object.Get<Area>()!.On(UIEvent.TouchBegin).Add(_ => Object.Destroy());
            View.On(UIEvent.KeyDown).Add(static context => context.StopPropagation());

            // Held down, the key would go on to what lies below.
            View.On(UIEvent.KeyUp).Add(context =>
            {
                if (context.InputEvent.Key == Key.Escape)
                    Object.Destroy();
            });
            View.RequestFocus();
        }

        protected override void OnFrame()
        {
            if (Object.Get<Film>()?.Picture is not { } picture || picture == screen.Texture?.Native)
                return;
            screen.Texture = new UITexture(picture);
            var size = new Vector2(picture.Width, picture.Height);
            var room = GRoot.Instance.Size / size;
            screen.Object.Get<Area>()!.Place(new Vector2(0.5f), size * Math.Min(room.X, room.Y));
        }

        protected override void OnDestroy()
        {
            base.OnDestroy();
            ended();
        }
    }
}
