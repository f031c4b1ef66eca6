using Engine.Graphics;

namespace Game;

/// <summary>Plays a video in full screen, and another one in an image of the game. Their events are sent to the callback.</summary>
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

    void VideoPlay(string url);

    void VideoPause();

    void VideoResume();

    void StopVideo();

    /// <summary>Positions and durations are in milliseconds. The next methods return 0 without a video.</summary>
    void VideoSeek(long seekTime);

    long GetProgressPlaying();

    /// <summary>How much of the video is loaded.</summary>
    long GetProgressBuffering();

    long GetTotalDuration();

    /// <summary>The current frame of the video in the game.</summary>
    Texture? GetTexture();
}
