namespace Engine.Graphics;

[ForScripts]
public enum VideoEvent
{
    FirstFrameReady,
    FinishedPlaying,
}

/// <summary>A video whose frames are provided as a texture.</summary>
[ForScripts]
public interface IVideo
{
    /// <summary>
    /// Raised on the main thread, and never during a call of the methods below. Windows reuse video players, so remove
    /// your handler when your window closes.
    /// </summary>
    event Action<IVideoPlayer, VideoEvent>? Happened;

    bool IsOpen { get; }

    bool IsPlaying { get; }

    bool Loop { get; set; }

    /// <summary>In milliseconds.</summary>
    double Duration { get; }

    /// <summary>In milliseconds.</summary>
    double Position { get; }

    /// <summary>The current frame, or null before the first one. The texture belongs to the video player.</summary>
    Texture? Picture { get; }

    /// <summary>Continues, or restarts a finished video.</summary>
    void Play();

    void Pause();

    /// <summary>Jumps to a position. Does nothing before the video is loaded.</summary>
    void Seek(double milliseconds);

    void Close();
}

/// <summary>Plays any video file. Scripts must not open files, so they only see the members of <see cref="IVideo"/>.</summary>
public interface IVideoPlayer : IVideo
{
    static Func<IVideoPlayer> Create { get; set; } = static () => new VideoPlayer();

    /// <param name="path">
    /// The path of a file. If it doesn't exist yet, the video starts after its download. If the file is damaged, <see
    /// cref="VideoEvent.FinishedPlaying"/> is raised.
    /// </param>
    void Open(string path);
}
