using Engine.Display;
using Engine.Kit;
using Engine.Ui;

namespace Game;

/// <summary>Plays a video in an <see cref="Image"/> component.</summary>
[ForScripts]
public sealed class OZRIVideoPlayer : EngineSingleton<OZRIVideoPlayer>, OnPlayEventHandler
{
    Image? image;
    OnPlayEventHandler? observer;
    bool isPaused;
    bool isFrameReady;

    /// <summary>Does nothing while another video is playing.</summary>
    public void VideoPlay(Image? videoImage, string? url)
    {
        OZRIVideoAPI.PlayEventHandler = this;
        if (image != null || videoImage == null || string.IsNullOrEmpty(url))
            return;
        (image, isPaused) = (videoImage, false);
        OZRIVideoAPI.VideoPlay(url);
    }

    public void VideoPause()
    {
        if (image == null)
            return;
        isPaused = true;
        OZRIVideoAPI.VideoPause();
    }

    public void VideoResume()
    {
        if (image == null)
            return;
        isPaused = false;
        OZRIVideoAPI.VideoResume();
    }

    public void VideoStop()
    {
        if (image == null)
            return;
        OZRIVideoAPI.StopVideo();
        if (image.Alive)
            image.Texture = null;
        (image, isFrameReady) = (null, false);
    }

    /// <param name="seekTime">In milliseconds from the start. The next methods return milliseconds, too.</param>
    public void VideoSeek(long seekTime)
    {
        if (image != null)
            OZRIVideoAPI.VideoSeek(seekTime);
    }

    public long GetProgressPlaying() => OZRIVideoAPI.Measure(static library => library.GetProgressPlaying());

    /// <summary>How much of the video is loaded.</summary>
    public long GetProgressBuffering() => OZRIVideoAPI.Measure(static library => library.GetProgressBuffering());

    public long GetTotalDuration() => OZRIVideoAPI.Measure(static library => library.GetTotalDuration());

    /// <param name="callback">Scripts pass a table with functions that are named like the interface's methods.</param>
    public void SetPlayEventObserver(OnPlayEventHandler? callback) => observer = callback;

    void OnPlayEventHandler.OnPlay() => observer?.OnPlay();

    void OnPlayEventHandler.OnStop() => observer?.OnStop();

    void OnPlayEventHandler.OnError(int errorCode) => observer?.OnError(errorCode);

    void OnPlayEventHandler.OnBufferingStart() => observer?.OnBufferingStart();

    void OnPlayEventHandler.OnBufferingEnd() => observer?.OnBufferingEnd();

    void OnPlayEventHandler.OnFirstFrame()
    {
        isFrameReady = true;
        observer?.OnFirstFrame();
    }

    protected override void OnWake()
    {
        base.OnWake();
        Object.Name = nameof(OZRIVideoPlayer);
    }

    protected override void OnFrame()
    {
        if (Screen.Window.Minimized && !isPaused)
            VideoPause(); // Until a script resumes it.

        // If the image was destroyed, nothing else would stop the video's sound.
        if (image is { Alive: false })
            VideoStop();
        if (image != null && !isPaused && isFrameReady && OZRIVideoAPI.GetTexture() is { } texture && image.Texture?.Native != texture)
            image.Texture = new UITexture(texture);
    }

    protected override void OnDisabled() => VideoPause();

    protected override void OnDestroy() => VideoStop();
}
