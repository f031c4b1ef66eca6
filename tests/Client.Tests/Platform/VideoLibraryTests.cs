using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Kit;
using Engine.Scenes;
using Engine.Tests;
using Engine.Ui;

namespace Game.Tests;

public sealed class VideoLibraryTests
{
    [Fact]
    public void EventsReachTheirObservers() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        Assert.False(OZRIVideoAPI.InitSDK());
        var library = new ScriptedLibrary();
        OZRIVideoAPI.Library = library;
        Assert.True(OZRIVideoAPI.InitSDK());
        library.Tell(14, """{ "errorCode": 5 }""");
        Assert.Single(Headless.Errors); // there was no library at first

        var heard = new Observer();
        OZRIVideoAPI.PlayEventHandler = heard;
        OZRIVideoAPI.SetFullScreenPlayEventObserver(heard);
        OZRIVideoAPI.SetUploadEventObserver(heard);
        OZRIVideoAPI.SetRecordEventObserver(heard);
        foreach (int simple in new[] { 10, 11, 12, 13, 15, 16, 30 })
            library.Tell(simple, "");
        library.Tell(14, """{ "errorCode": "5" }""");
        library.Tell(31, """{ "errorCode": 7, "errorInfo": "no camera" }""");
        library.Tell(50, """{ "filePath": "a", "uuid": "b" }""");
        library.Tell(52, """{ "filePath": "a", "uuid": "b", "uploadBytes": 5000000000, "totalBytes": 6000000000 }""");
        library.Tell(51, """{ "FilePath": "a", "uuid": "b", "fileId": "c", "errorCode": 0 }""");
        Assert.Equal(
            [
                "buffering", "buffered", "play", "stop", "quit", "first frame", "recording", "error 5", "recorded 7 no camera",
                "upload a b", "progress a b 5000000000 6000000000", "uploaded  b c 0 ",
            ], heard.Lines);
        Assert.Empty(Headless.Errors);

        // A script's table does as well, and needn't have all functions.
        OZRIVideoAPI.InitSDK();
        var env = ScriptTypes.NewEnvironment();
        env.Run("""
            CS.OZRIVideoAPI.SetRecordEventObserver { OnComplete = function(self, code, why) heard = code .. why end }
            CS.OZRIVideoPlayer.Instance:SetPlayEventObserver { OnError = function(_, code) failed = code end }
            """);
        library.Tell(30, "");
        library.Tell(31, """{ "errorCode": 7, "errorInfo": "no camera" }""");
        OZRIVideoPlayer.Instance.VideoPlay(null, null);
        library.Tell(14, """{ "errorCode": 5 }""");
        Assert.Equal(("7no camera", 5L), (env.Globals["heard"], env.Globals["failed"]));
        env.Dispose();
        library.Tell(31, """{ "errorCode": 7 }""");
        Assert.Empty(Headless.Errors);

        // Neither what is unknown nor what is damaged gets back into the library.
        foreach (var (id, text) in new[] { (0, ""), (17, ""), (14, "nonsense"), (14, """{ "errorCode": null }""") })
            library.Tell(id, text);
        Assert.Equal(4, Headless.Errors.Length);
    });

    [Fact]
    public void AVideoPlaysInAPictureAndOverTheScreen() => FreshClient.Run(static () => PictureCheck.Offscreen(320, 180, static () =>
    {
        const string Clip = "movie/CG_01.mp4";
        Headless.Start();
        var heard = new Observer();
        OZRIVideoAPI.Library = new LocalVideo();
        OZRIVideoAPI.InitSDK();
        OZRIVideoAPI.SetFullScreenPlayEventObserver(heard);
        var player = OZRIVideoPlayer.Instance;
        player.SetPlayEventObserver(heard);
        var image = new SceneObject("Picture").Add<Image>();
        player.VideoResume();
        player.VideoStop();
        player.VideoPlay(image, "");
        Assert.Empty(heard.Lines);

        player.VideoPlay(image, Clip);
        player.VideoPlay(new SceneObject("Other").Add<Image>(), Clip);
        Headless.Until(() => Pass(image.Texture?.Native != null));
        player.VideoPause();
        Headless.Frame(100);
        Assert.Equal(["play", "buffering", "buffered", "first frame"], heard.Lines);
        long duration = player.GetTotalDuration();
        Assert.Equal(duration, player.GetProgressBuffering());
        foreach (long place in new[] { duration / 2, duration / 4 })
        {
            player.VideoSeek(place);
            Assert.Equal(place, player.GetProgressPlaying());
        }
        player.VideoResume();
        Headless.Until(() => Pass(heard.Lines[^1] == "stop"));
        Assert.NotNull(image.Texture?.Native);
        player.VideoStop();
        Assert.Null(image.Texture);
        OZRIVideoAPI.PlayFullScreen(Clip);
        Assert.NotNull(World.Find("FullScreenVideo"));
        Headless.Until(() => Pass(heard.Lines.Contains("quit")));
        Assert.Null(World.Find("FullScreenVideo"));

        // Escape ends it, and nothing below.
        int below = 0;
        Stage.Instance.On(UIEvent.KeyDown).Add(_ => below++);
        OZRIVideoAPI.PlayFullScreen(Clip);
        foreach (var kind in new[] { InputKind.KeyDown, InputKind.KeyUp })
            ((ScriptedWindow)Screen.Window).Enqueue(new(kind, Code: (int)Key.Escape));
        Headless.Until(() => Pass(World.Find("FullScreenVideo") == null));
        Assert.Equal(0, below);

        player.VideoPlay(image, Clip);
        Headless.Until(() => Pass(image.Texture?.Native != null));
        player.VideoStop();

        // One whose picture is gone ends too, or it would be heard for ever.
        player.VideoPlay(image, Clip);
        image.Object.DestroyNow();
        Headless.Frame();
        Headless.Frame();
        Assert.Null(World.Find("Video"));

        heard.Lines.Clear();
        OZRIVideoAPI.SetRecordEventObserver(heard);
        OZRIVideoAPI.StartRecord("../evening.mp4");
        GameLoop.Step();
        GameLoop.Step();
        OZRIVideoAPI.StopRecord();
        Headless.Until(() => Pass(heard.Lines.Count == 2));
        Assert.Equal(["recording", "recorded 0 "], heard.Lines);
        Assert.StartsWith(Path.Combine(Folders.Persistent, "Shared/evening "), Screen.Window.Clipboard);
        Assert.True(File.Exists(Screen.Window.Clipboard));

        heard.Lines.Clear();
        player.VideoPlay(new SceneObject("Third").Add<Image>(), "../nowhere.mp4");
        Headless.Until(() => heard.Lines.Contains("error 102"));
    }));

    static bool Pass(bool reached)
    {
        if (!reached)
            Headless.Frame(0.05);
        return reached;
    }

    sealed class ScriptedLibrary : IVideoLibrary
    {
        public Action<int, string> Tell { get; private set; } = null!;

        public bool Init(Action<int, string> callback)
        {
            Tell = callback;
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
        public List<string> Lines { get; } = [];

        public void OnPlay() => Lines.Add("play");

        public void OnStop() => Lines.Add("stop");

        public void OnError(int errorCode) => Lines.Add($"error {errorCode}");

        public void OnBufferingStart() => Lines.Add("buffering");

        public void OnBufferingEnd() => Lines.Add("buffered");

        public void OnFirstFrame() => Lines.Add("first frame");

        public void OnQuitFullScreen() => Lines.Add("quit");

        void OnUploadEventHandler.OnStart(string? filePath, string? uuid) => Lines.Add($"upload {filePath} {uuid}");

        public void OnProgress(string? filePath, string? uuid, long uploadBytes, long totalBytes) =>
            Lines.Add($"progress {filePath} {uuid} {uploadBytes} {totalBytes}");

        public void OnComplete(string? filePath, string? uuid, string? fileID, int errorCode, string? errorInfo) =>
            Lines.Add($"uploaded {filePath} {uuid} {fileID} {errorCode} {errorInfo}");

        void OnRecordEventHandler.OnStart() => Lines.Add("recording");

        public void OnComplete(int errorCode, string? errorInfo) => Lines.Add($"recorded {errorCode} {errorInfo}");
    }
}
