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

    void StartRecord(string filePath);

    void VideoPlay(string url);

    void VideoPause();

    void VideoResume();

    void StopVideo();

    /// <summary>The current picture of the video within the game.</summary>
    Texture? GetTexture();
}
