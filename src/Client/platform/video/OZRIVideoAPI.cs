/*
 * Stands between the game and whichever video library is installed. Requests go through Call or
 * Get, which catch exceptions so that a failure is logged and a fallback returned. Events take the
 * opposite way: InitSDK gives VideoEventCallback to the library, which looks up the event's number
 * in a table and calls the current observer. Library must be set before the first request, and
 * InitSDK must run before events can arrive.
 */
using Engine;
using Engine.Graphics;
using static Game.OZRIEventID;

namespace Game;

/// <summary>
/// The game's access to the video library. Each kind of event has at most one observer. Errors of the library are logged, and the
/// game continues.
/// </summary>
[ForScripts]
[NotReplaceable]
public static class OZRIVideoAPI
{
    /// <summary>
    /// Translates event numbers into calls of observers. The lambdas read the observer property
    /// when an event arrives, so the table stays valid when observers are replaced, and an event
    /// without an observer is dropped.
    /// </summary>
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
            // Read before the observer is looked up, so the text is parsed even if nobody listens.
            // The error event above differs: its text is parsed only if there is an observer.
            var message = JsonSerializable.Read<RecordCompleteMessage>(json);
            RecordEventHandler?.OnComplete(message.ErrorCode, message.ErrorInfo);
        },
        [EVENT_VIDEO_SHARE_ON_START] = static json =>
        {
            var message = JsonSerializable.Read<UploadStartMessage>(json);
            UploadEventHandler?.OnStart(message.FilePath, message.UUID);
        },
        [EVENT_VIDEO_SHARE_ON_PROGRESS] = static json =>
        {
            var message = JsonSerializable.Read<UploadProgressMessage>(json);
            UploadEventHandler?.OnProgress(message.FilePath, message.UUID, message.UploadBytes, message.TotalBytes);
        },
        [EVENT_VIDEO_SHARE_ON_COMPLETE] = static json =>
        {
            var message = JsonSerializable.Read<UploadCompleteMessage>(json);
            UploadEventHandler?.OnComplete(message.FilePath, message.UUID, message.FileId, message.ErrorCode, message.ErrorInfo);
        },
    };

    /// <summary>Set when the game is started. Without a library, there are no videos.</summary>
    public static IVideoLibrary? Library { get; set; }

    /// <summary>
    /// Set directly by other classes, while the three observers below are private and change only
    /// through their Set methods.
    /// </summary>
    public static OnPlayEventHandler? PlayEventHandler { get; set; }

    static OnFullScreenPlayEventHandler? FullScreenPlayEventHandler { get; set; }

    static OnUploadEventHandler? UploadEventHandler { get; set; }

    static OnRecordEventHandler? RecordEventHandler { get; set; }

    /// <returns>Whether videos can be played.</returns>
    public static bool InitSDK() => Get("InitSDK", static library => library.Init(VideoEventCallback), fallback: false);

    public static void PlayFullScreen(string url) => Call("PlayFullScreen", library => library.PlayFullScreen(url));

    // Scripts pass a table with the functions of the interface.

    public static void SetFullScreenPlayEventObserver(OnFullScreenPlayEventHandler? callback) => FullScreenPlayEventHandler = callback;

    /// <summary>
    /// Replaces the previous observer; null removes it.
    /// </summary>
    public static void SetUploadEventObserver(OnUploadEventHandler? callback) => UploadEventHandler = callback;

    public static void SetRecordEventObserver(OnRecordEventHandler? callback) => RecordEventHandler = callback;

    /// <summary>
    /// The answer can arrive before this returns: LocalVideo reports completion at once with
    /// ERROR_NOT_SUPPORT, so the observer should be set beforehand.
    /// </summary>
    public static void StartUpload(string filePath) => Call("StartUpload", library => library.StartUpload(filePath));

    public static void StartRecord(string filePath) => Call("StartRecord", library => library.StartRecord(filePath));

    public static void CancelUpload(string filePath) => Call("CancelUpload", library => library.CancelUpload(filePath));

    public static void StopRecord() => Call("StopRecord", static library => library.StopRecord());

    /// <summary>
    /// The name passed to Call is only for the log and differs from the method's name here, which
    /// matters when searching the log.
    /// </summary>
    internal static void VideoPlay(string url) => Call("PlayVideo", library => library.VideoPlay(url));

    internal static void VideoPause() => Call("PauseVideo", static library => library.VideoPause());

    internal static void VideoResume() => Call("ResumeVideo", static library => library.VideoResume());

    internal static void StopVideo() => Call("StopVideo", static library => library.StopVideo());

    internal static void VideoSeek(long seekTime) => Call("SeekVideo", library => library.VideoSeek(seekTime));

    /// <summary>Returns a time of the current video, such as its duration.</summary>
    internal static long Measure(Func<IVideoLibrary, long> operation) => Get("GetProgress", operation, fallback: 0);

    /// <summary>
    /// Uses Get directly, so successful calls leave no line in the log, unlike those made through
    /// Call. Null means either that there is no picture or that the call has failed.
    /// </summary>
    internal static Texture? GetTexture() => Get("GetTexture", static library => library.GetTexture(), fallback: null);

    /// <summary>Called by the library. Exceptions must not reach the library.</summary>
    static void VideoEventCallback(int eventId, string msg)
    {
        try
        {
            // The cast accepts any number, so an unknown one simply isn't found in the table and
            // ends up in the log.
            if (events.TryGetValue((OZRIEventID)eventId, out var handler))
                handler(msg);
            else
                Log.Error($"not define event {eventId}");
        }
        catch (Exception e)
        {
            // Also catches what observers throw, including errors from scripts, because they run
            // inside the handler.
            Log.Error($"Event {eventId} of a video has failed", e);
        }
    }

    /// <summary>
    /// Adapts an operation without a result to Get by returning true, which is then discarded. The
    /// name is logged first, so it precedes any error of the same request.
    /// </summary>
    static void Call(string name, Action<IVideoLibrary> operation)
    {
        Log.Info(name);
        Get(name, library =>
        {
            operation(library);
            return true;
        }, fallback: false);
    }

    static T Get<T>(string name, Func<IVideoLibrary, T> operation, T fallback)
    {
        try
        {
            // A missing library throws inside the try and so takes the same path as a failing one.
            // Measure, for example, then logs an error under "GetProgress" and returns 0.
            return operation(Library ?? throw new DllNotFoundException("there is no video library"));
        }
        catch (Exception e)
        {
            Log.Error($"{name} with unknown error = \n{e.Message}\n{e.StackTrace}");
            return fallback;
        }
    }
}
