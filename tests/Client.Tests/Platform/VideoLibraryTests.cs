using System.Numerics;
using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Kit;
using Engine.Scenes;
using Engine.Tests;
using Engine.Ui;
using Play;
using static Game.OZRIEventID;

namespace Game.Tests;

public sealed class VideoLibraryTests
{
    [Fact]
    public void VideoEvents_ReachTheirObservers() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        Assert.False(OZRIVideoAPI.InitSDK());
        var library = new ScriptedLibrary();
        OZRIVideoAPI.Library = library;
        Assert.True(OZRIVideoAPI.InitSDK());
        library.SendEvent(EVENT_VIDEO_PLAYER_ON_ERROR, """{ "errorCode": 5 }""");
        Assert.Single(Headless.Errors); // from the first call of InitSDK, which had no library

        var observer = new Observer();
        OZRIVideoAPI.PlayEventHandler = observer;
        OZRIVideoAPI.SetFullScreenPlayEventObserver(observer);
        OZRIVideoAPI.SetUploadEventObserver(observer);
        OZRIVideoAPI.SetRecordEventObserver(observer);
        foreach (var simple in new[]
        {
            EVENT_VIDEO_PLAYER_ON_BUFFERING_START, EVENT_VIDEO_PLAYER_ON_BUFFERING_END, EVENT_VIDEO_PLAYER_ON_PLAY,
            EVENT_VIDEO_PLAYER_ON_STOP, EVENT_VIDEO_PLAYER_ON_QUIT_FULL_SCREEN, EVENT_VIDEO_PLAYER_ON_FIRST_FRAME_SUCESS,
            EVENT_SCREEN_RECORDER_ON_START,
        })
        {
            library.SendEvent(simple, "");
        }
        library.SendEvent(EVENT_VIDEO_PLAYER_ON_ERROR, """{ "errorCode": "5" }""");
        library.SendEvent(EVENT_SCREEN_RECORDER_ON_COMPLETE, """{ "errorCode": 7, "errorInfo": "no camera" }""");
        library.SendEvent(EVENT_VIDEO_SHARE_ON_START, """{ "filePath": "a", "uuid": "b" }""");
        library.SendEvent(
            EVENT_VIDEO_SHARE_ON_PROGRESS, """{ "filePath": "a", "uuid": "b", "uploadBytes": 5000000000, "totalBytes": 6000000000 }""");

        // The key should be "filePath", so the observer gets no path.
        library.SendEvent(EVENT_VIDEO_SHARE_ON_COMPLETE, """{ "FilePath": "a", "uuid": "b", "fileId": "c", "errorCode": 0 }""");
        Assert.Equal(
            [
                "buffering", "buffered", "play", "stop", "quit", "first frame", "recording", "error 5", "recorded 7 no camera",
                "upload a b", "progress a b 5000000000 6000000000", "uploaded  b c 0 ",
            ], observer.Events);
        Assert.Empty(Headless.Errors);

        // Scripts can pass a table as the observer. It needn't have all functions.
        OZRIVideoAPI.InitSDK();
        var env = ScriptTypes.NewEnvironment();
        env.Run("""
            CS.OZRIVideoAPI.SetRecordEventObserver { OnComplete = function(self, code, reason) recorded = code .. reason end }
            CS.OZRIVideoPlayer.Instance:SetPlayEventObserver { OnError = function(_, code) failed = code end }
            local video = CS.SceneObject 'Video'
            video:Add(CS.Image)
            video:Get(CS.Area):Place(CS.Vector2(1, 0), CS.Vector2(320, 180))
            """);
        Assert.Equal(new Vector2(320, 180), World.Find("Video")!.Get<Area>()!.Size);
        library.SendEvent(EVENT_SCREEN_RECORDER_ON_START, "");
        library.SendEvent(EVENT_SCREEN_RECORDER_ON_COMPLETE, """{ "errorCode": 7, "errorInfo": "no camera" }""");
        OZRIVideoPlayer.Instance.VideoPlay(null, null);
        library.SendEvent(EVENT_VIDEO_PLAYER_ON_ERROR, """{ "errorCode": 5 }""");
        Assert.Equal(("7no camera", 5L), (env.Globals["recorded"], env.Globals["failed"]));
        env.Dispose();
        library.SendEvent(EVENT_SCREEN_RECORDER_ON_COMPLETE, """{ "errorCode": 7 }""");
        Assert.Empty(Headless.Errors);

        // Unknown and damaged events cause no exception in the library.
        foreach (var (id, text) in new[]
        {
            ((OZRIEventID)0, ""), ((OZRIEventID)17, ""),
            (EVENT_VIDEO_PLAYER_ON_ERROR, "nonsense"), (EVENT_VIDEO_PLAYER_ON_ERROR, """{ "errorCode": null }"""),
        })
        {
            library.SendEvent(id, text);
        }
        Assert.Equal(4, Headless.Errors.Length);
    });

    [Fact]
    public void Video_PlaysInAnImageAndInFullScreen() => FreshClient.Run(static () => PictureCheck.Offscreen(320, 180, static () =>
    {
        const string Clip = "movie/CG_01.mp4";
        Headless.Start();
        var observer = new Observer();
        OZRIVideoAPI.Library = new LocalVideo();
        OZRIVideoAPI.InitSDK();
        OZRIVideoAPI.SetFullScreenPlayEventObserver(observer);
        var player = OZRIVideoPlayer.Instance;
        player.SetPlayEventObserver(observer);
        var image = new SceneObject("Picture").Add<Image>();
        player.VideoResume();
        player.VideoStop();
        player.VideoPlay(image, "");
        Assert.Empty(observer.Events);

        player.VideoPlay(image, Clip);
        player.VideoPlay(new SceneObject("Other").Add<Image>(), Clip); // ignored while the first video is playing
        Headless.Until(() => CheckAndRunFrame(image.Texture?.Native != null));
        player.VideoPause();
        Headless.Frame(100);
        Assert.Equal(["play", "buffering", "buffered", "first frame"], observer.Events);
        long duration = player.GetTotalDuration();
        Assert.Equal(duration, player.GetProgressBuffering());
        foreach (long position in new[] { duration / 2, duration / 4 })
        {
            player.VideoSeek(position);
            Assert.Equal(position, player.GetProgressPlaying());
        }
        player.VideoResume();
        Headless.Until(() => CheckAndRunFrame(observer.Events[^1] == "stop"));
        Assert.NotNull(image.Texture?.Native);
        player.VideoStop();
        Assert.Null(image.Texture);
        OZRIVideoAPI.PlayFullScreen(Clip);
        Assert.NotNull(World.Find("FullScreenVideo"));
        Headless.Until(() => CheckAndRunFrame(observer.Events.Contains("quit")));
        Assert.Null(World.Find("FullScreenVideo"));

        // Escape closes the video, and isn't passed on to the windows behind it.
        int passedOn = 0;
        Stage.Instance.On(UIEvent.KeyDown).Add(_ => passedOn++);
        OZRIVideoAPI.PlayFullScreen(Clip);
        foreach (var kind in new[] { InputKind.KeyDown, InputKind.KeyUp })
            ((ScriptedWindow)Screen.Window).Enqueue(new(kind, Code: (int)Key.Escape));
        Headless.Until(() => CheckAndRunFrame(World.Find("FullScreenVideo") == null));
        Assert.Equal(0, passedOn);

        player.VideoPlay(image, Clip);
        Headless.Until(() => CheckAndRunFrame(image.Texture?.Native != null));
        player.VideoStop();

        // A video stops when its image is destroyed. Otherwise, its sound would never end.
        player.VideoPlay(image, Clip);
        image.Object.DestroyNow();
        Headless.Frame();
        Headless.Frame();
        Assert.Null(World.Find("Video"));

        observer.Events.Clear();
        OZRIVideoAPI.SetRecordEventObserver(observer);
        OZRIVideoAPI.StartRecord("../evening.mp4");
        GameLoop.Step();
        GameLoop.Step();
        OZRIVideoAPI.StopRecord();
        Headless.Until(() => CheckAndRunFrame(observer.Events.Count == 2));
        Assert.Equal(["recording", "recorded 0 "], observer.Events);
        Assert.StartsWith(Path.Combine(Folders.Persistent, "Shared/evening "), Screen.Window.Clipboard);
        Assert.True(File.Exists(Screen.Window.Clipboard));

        observer.Events.Clear();
        player.VideoPlay(new SceneObject("Third").Add<Image>(), "../nowhere.mp4");
        const int NoSuchFile = 102;
        Headless.Until(() => observer.Events.Contains($"error {NoSuchFile}"));
    }));

    static bool CheckAndRunFrame(bool condition)
    {
        if (!condition)
            Headless.Frame(0.05);
        return condition;
    }

    sealed class ScriptedLibrary : IVideoLibrary
    {
        Action<int, string> sendEvent = null!;

        public void SendEvent(OZRIEventID id, string json) => sendEvent((int)id, json);

        public bool Init(Action<int, string> callback)
        {
            sendEvent = callback;
            return true;
        }

        public void PlayFullScreen(string url) { }

        public void StartUpload(string filePath) { }

        public void StartRecord(string filePath) { }

        public void VideoPlay(string url) { }

        public void VideoPause() { }

        public void VideoResume() { }

        public void StopVideo() { }

        public void CancelUpload(string filePath) { }

        public void StopRecord() { }

        public void VideoSeek(long seekTime) { }

        public long GetProgressPlaying() => 0;

        public long GetProgressBuffering() => 0;

        public long GetTotalDuration() => 0;

        public Texture? GetTexture() => null;
    }

    sealed class Observer : OnPlayEventHandler, OnFullScreenPlayEventHandler, OnUploadEventHandler, OnRecordEventHandler
    {
        public List<string> Events { get; } = [];

        public void OnPlay() => Events.Add("play");

        public void OnStop() => Events.Add("stop");

        public void OnError(int errorCode) => Events.Add($"error {errorCode}");

        public void OnBufferingStart() => Events.Add("buffering");

        public void OnBufferingEnd() => Events.Add("buffered");

        public void OnFirstFrame() => Events.Add("first frame");

        public void OnQuitFullScreen() => Events.Add("quit");

        void OnUploadEventHandler.OnStart(string? filePath, string? uuid) => Events.Add($"upload {filePath} {uuid}");

        public void OnProgress(string? filePath, string? uuid, long uploadBytes, long totalBytes) =>
            Events.Add($"progress {filePath} {uuid} {uploadBytes} {totalBytes}");

        public void OnComplete(string? filePath, string? uuid, string? fileID, int errorCode, string? errorInfo) =>
            Events.Add($"uploaded {filePath} {uuid} {fileID} {errorCode} {errorInfo}");

        void OnRecordEventHandler.OnStart() => Events.Add("recording");

        public void OnComplete(int errorCode, string? errorInfo) => Events.Add($"recorded {errorCode} {errorInfo}");
    }
}
