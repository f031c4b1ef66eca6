namespace Engine.Graphics;

/// <summary>What a player of videos tells about the one that is open.</summary>
public enum VideoEvent
{
    FirstFrameReady,
    FinishedPlaying,
}

/// <summary>Plays one video at a time, and gives its pictures as a texture.</summary>
public interface IVideoPlayer
{
    /// <summary>Makes the players of this program. Without a decoder they show nothing.</summary>
    static Func<IVideoPlayer> Make { get; set; } = static () => new NullVideoPlayer();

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

    /// <param name="address">The full path of a file, or a web address.</param>
    /// <returns>Whether there is something to play.</returns>
    bool Open(string address);

    /// <summary>Goes on, or starts anew after the end.</summary>
    void Play();

    void Pause();

    void Close();
}

/// <summary>Takes every video for one without pictures that ends at once, so that nobody waits for its end for ever.</summary>
public sealed class NullVideoPlayer : IVideoPlayer
{
    int opened;

    public event Action<IVideoPlayer, VideoEvent>? Happened;

    public bool IsOpen { get; private set; }

    public bool IsPlaying { get; private set; }

    public bool Loop { get; set; }

    public double Duration => 0;

    public double Position => 0;

    public Texture? Picture => null;

    public bool Open(string address)
    {
        Close();
        IsOpen = true;
        int current = opened;
        MainThread.Post(() =>
        {
            if (current == opened)
                Happened?.Invoke(this, VideoEvent.FirstFrameReady);
        });
        return true;
    }

    public void Play()
    {
        if (!IsOpen || IsPlaying)
            return;
        IsPlaying = true;
        int current = opened;
        MainThread.Post(() =>
        {
            if (current != opened || !IsPlaying || Loop)
                return;
            IsPlaying = false;
            Happened?.Invoke(this, VideoEvent.FinishedPlaying);
        });
    }

    public void Pause() => IsPlaying = false;

    public void Close()
    {
        IsOpen = IsPlaying = false;
        opened++;
    }
}
