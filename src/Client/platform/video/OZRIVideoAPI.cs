using Engine;
using Engine.Graphics;
using static Game.OZRIEventID;

namespace Game;

/// <summary>
/// The game's side of the library that plays videos. Each kind of event has one observer at most. What fails in the library is
/// logged, and the game goes on.
/// </summary>
[ForScripts]
[NotReplaceable]
public static class OZRIVideoAPI
{
    static readonly Dictionary<OZRIEventID, Action<string>> events = new()
    {
        [EVENT_VIDEO_PLAYER_ON_BUFFERING_START] = static _ => PlayEventHandler?.OnBufferingStart(),
        [EVENT_VIDEO_PLAYER_ON_BUFFERING_END] = static _ => PlayEventHandler?.OnBufferingEnd(),
        [EVENT_VIDEO_PLAYER_ON_PLAY] = static _ => PlayEventHandler?.OnPlay(),
        [EVENT_VIDEO_PLAYER_ON_STOP] = static _ => PlayEventHandler?.OnStop(),
        [EVENT_VIDEO_PLAYER_ON_FIRST_FRAME_SUCESS] = static _ => PlayEventHandler?.OnFirstFrame(),
        [EVENT_VIDEO_PLAYER_ON_ERROR] = static json =>
            PlayEventHandler?.OnError(JsonSerializable.Read<PlayerErrorMessage>(json).ErrorCode),
        [EVENT_VIDEO_PLAYER_ON_QUIT_FULL_SCREEN] = static _ => FullScreenPlayEventHandler?.OnQuitFullScreen(),
        [EVENT_SCREEN_RECORDER_ON_START] = static _ => RecordEventHandler?.OnStart(),
        [EVENT_SCREEN_RECORDER_ON_COMPLETE] = static json =>
        {
            var told = JsonSerializable.Read<RecordCompleteMessage>(json);
            RecordEventHandler?.OnComplete(told.ErrorCode, told.ErrorInfo);
        },
        [EVENT_VIDEO_SHARE_ON_START] = static json =>
        {
            var told = JsonSerializable.Read<UploadStartMessage>(json);
            UploadEventHandler?.OnStart(told.FilePath, told.UUID);
        },
        [EVENT_VIDEO_SHARE_ON_PROGRESS] = static json =>
        {
            var told = JsonSerializable.Read<UploadProgressMessage>(json);
            UploadEventHandler?.OnProgress(told.FilePath, told.UUID, told.UploadBytes, told.TotalBytes);
        },
        [EVENT_VIDEO_SHARE_ON_COMPLETE] = static json =>
        {
            var told = JsonSerializable.Read<UploadCompleteMessage>(json);
            UploadEventHandler?.OnComplete(told.FilePath, told.UUID, told.FileId, told.ErrorCode, told.ErrorInfo);
        },
    };

    /// <summary>Set by whoever starts the game; without one there are no videos.</summary>
    public static IVideoLibrary? Library { get; set; }

    public static OnPlayEventHandler? PlayEventHandler { get; set; }

    static OnFullScreenPlayEventHandler? FullScreenPlayEventHandler { get; set; }

    static OnUploadEventHandler? UploadEventHandler { get; set; }

    static OnRecordEventHandler? RecordEventHandler { get; set; }

    /// <returns>Whether videos can be played.</returns>
    public static bool InitSDK() => Ask("InitSDK", static library => library.Init(VideoEventCallback), false);

    public static void PlayFullScreen(string url) => Tell("PlayFullScreen", library => library.PlayFullScreen(url));

    // Scripts give a table with the functions of the interface.

    public static void SetFullScreenPlayEventObserver(OnFullScreenPlayEventHandler? callback) => FullScreenPlayEventHandler = callback;

    public static void SetUploadEventObserver(OnUploadEventHandler? callback) => UploadEventHandler = callback;

    public static void SetRecordEventObserver(OnRecordEventHandler? callback) => RecordEventHandler = callback;

    public static void StartUpload(string filePath) => Tell("StartUpload", library => library.StartUpload(filePath));

    public static void StartRecord(string filePath) => Tell("StartRecord", library => library.StartRecord(filePath));

    public static void CancelUpload(string filePath) => Tell("CancelUpload", library => library.CancelUpload(filePath));

    public static void StopRecord() => Tell("StopRecord", static library => library.StopRecord());

    internal static void VideoPlay(string url) => Tell("PlayVideo", library => library.VideoPlay(url));

    internal static void VideoPause() => Tell("PauseVideo", static library => library.VideoPause());

    internal static void VideoResume() => Tell("ResumeVideo", static library => library.VideoResume());

    internal static void StopVideo() => Tell("StopVideo", static library => library.StopVideo());

    internal static void VideoSeek(long seekTime) => Tell("SeekVideo", library => library.VideoSeek(seekTime));

    internal static long Measure(Func<IVideoLibrary, long> what) => Ask("GetProgress", what, 0);

    internal static Texture? GetTexture() => Ask("GetTexture", static library => library.GetTexture(), null);

    /// <summary>Nothing that fails here gets back into the library.</summary>
    static void VideoEventCallback(int eventId, string msg)
    {
        try
        {
            if (events.TryGetValue((OZRIEventID)eventId, out var tell))
                tell(msg);
            else
                Log.Error($"not define event {eventId}");
        }
        catch (Exception e)
        {
            Log.Error($"Event {eventId} of a video", e);
        }
    }

    static void Tell(string what, Action<IVideoLibrary> call)
    {
        Log.Info(what);
        Ask(what, library =>
        {
            call(library);
            return true;
        }, false);
    }

    static T Ask<T>(string what, Func<IVideoLibrary, T> call, T otherwise)
    {
        try
        {
            return call(Library ?? throw new DllNotFoundException("there is no library for videos"));
        }
        catch (Exception e)
        {
            Log.Error($"{what} with unknown error = \n{e.Message}\n{e.StackTrace}");
            return otherwise;
        }
    }
}
