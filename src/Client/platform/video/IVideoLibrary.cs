using Engine.Graphics;

namespace Game;

/// <summary>Plays one video over the whole screen and one within the game. What comes of it is told to the callback.</summary>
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

    /// <summary>In milliseconds from its beginning, as are those below; 0 without a video.</summary>
    void VideoSeek(long seekTime);

    long GetProgressPlaying();

    /// <summary>How much of it is here.</summary>
    long GetProgressBuffering();

    long GetTotalDuration();

    /// <summary>The current picture of the video within the game.</summary>
    Texture? GetTexture();
}
