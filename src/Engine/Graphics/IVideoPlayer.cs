namespace Engine.Graphics;

/// <summary>What a player of videos tells about the one that is open.</summary>
[ForScripts]
public enum VideoEvent
{
    FirstFrameReady,
    FinishedPlaying,
}

/// <summary>Plays one video at a time, and gives its pictures as a texture.</summary>
public interface IVideoPlayer
{
    /// <summary>Makes the players of this program.</summary>
    static Func<IVideoPlayer> Make { get; set; } = static () => new VideoPlayer();

    /// <summary>Raised on the main thread, and never while one of the methods below is running.</summary>
    event Action<IVideoPlayer, VideoEvent>? Happened;

    bool IsOpen { get; }

    bool IsPlaying { get; }

    bool Loop { get; set; }

    /// <summary>In milliseconds.</summary>
    double Duration { get; }

    /// <summary>In milliseconds.</summary>
    double Position { get; }

    /// <summary>The current picture, which belongs to the player; none before the first.</summary>
    Texture? Picture { get; }

    /// <param name="path">Of a file; one that is still being fetched is waited for. One that can't be played ends at once.</param>
    void Open(string path);

    /// <summary>Goes on, or starts anew after the end.</summary>
    void Play();

    void Pause();

    /// <summary>Goes on from there. Until it has loaded, it does nothing.</summary>
    void Seek(double milliseconds);

    void Close();
}
