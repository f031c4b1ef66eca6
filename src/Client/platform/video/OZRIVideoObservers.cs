namespace Game;

/// <summary>Receives the events of the video in the game.</summary>
[ForScripts]
public interface OnPlayEventHandler
{
    void OnPlay();

    void OnStop();

    /// <param name="errorCode">An <see cref="OZRIVideoErrorCode"/>, like in the interfaces below.</param>
    void OnError(int errorCode);

    void OnBufferingStart();

    void OnBufferingEnd();

    void OnFirstFrame();
}

/// <summary>Is notified when a full-screen video has ended.</summary>
[ForScripts]
public interface OnFullScreenPlayEventHandler
{
    void OnQuitFullScreen();
}

[ForScripts]
public interface OnUploadEventHandler
{
    void OnStart(string? filePath, string? uuid);

    void OnProgress(string? filePath, string? uuid, long uploadBytes, long totalBytes);

    void OnComplete(string? filePath, string? uuid, string? fileID, int errorCode, string? errorInfo);
}

[ForScripts]
public interface OnRecordEventHandler
{
    void OnStart();

    void OnComplete(int errorCode, string? errorInfo);
}
