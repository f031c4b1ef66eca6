using Engine.Graphics;

namespace Game;

/// <summary>Plays, records and uploads videos. One video can fill the screen while another one plays inside the game.</summary>
public interface IVideoLibrary
{
    /// <param name="callback">Gets an <see cref="OZRIEventID"/> and a JSON text, on the main thread.</param>
    /// <returns>False if videos can't be played.</returns>
    bool Init(Action<int, string> callback);

    void PlayFullScreen(string url);

    void StartUpload(string filePath);

    void CancelUpload(string filePath);

    void StartRecord(string filePath);

    void StopRecord();

    /// <summary>Plays a video inside the game. The following methods refer to this video.</summary>
    void VideoPlay(string url);

    void VideoPause();

    void VideoResume();

    void StopVideo();

    /// <param name="seekTime">In milliseconds.</param>
    void VideoSeek(long seekTime);

    /// <returns>In milliseconds; 0 if there is no video.</returns>
    long GetProgressPlaying();

    /// <summary>How much of the video is loaded.</summary>
    /// <inheritdoc cref="GetProgressPlaying"/>
    long GetProgressBuffering();

    /// <inheritdoc cref="GetProgressPlaying"/>
    long GetTotalDuration();

    /// <summary>The current frame.</summary>
    Texture? GetTexture();
}
