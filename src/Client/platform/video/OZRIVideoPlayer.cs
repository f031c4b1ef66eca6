using Engine.Display;
using Engine.Kit;
using Engine.Ui;

namespace Game;

/// <summary>Plays a video in a picture of a screen that is made in code.</summary>
[ForScripts]
public sealed class OZRIVideoPlayer : EngineSingleton<OZRIVideoPlayer>, OnPlayEventHandler
{
    Image? image;
    OnPlayEventHandler? observer;
    bool paused;
    bool pictureReady;

    /// <summary>Does nothing while another video plays.</summary>
    public void VideoPlay(Image? videoImage, string? url)
    {
        OZRIVideoAPI.PlayEventHandler = this;
        if (image != null || videoImage == null || string.IsNullOrEmpty(url))
            return;
        (image, paused) = (videoImage, false);
        OZRIVideoAPI.VideoPlay(url);
    }

    public void VideoPause()
    {
        if (image == null)
            return;
        paused = true;
        OZRIVideoAPI.VideoPause();
    }

    public void VideoResume()
    {
        if (image == null)
            return;
        paused = false;
        OZRIVideoAPI.VideoResume();
    }

    public void VideoStop()
    {
        if (image == null)
            return;
        OZRIVideoAPI.StopVideo();
        if (image.Alive)
            image.Texture = null;
        (image, pictureReady) = (null, false);
    }

    /// <param name="seekTime">In milliseconds from its beginning, as are those below.</param>
    public void VideoSeek(long seekTime)
    {
        if (image != null)
            OZRIVideoAPI.VideoSeek(seekTime);
    }

    public long GetProgressPlaying() => OZRIVideoAPI.Measure(static library => library.GetProgressPlaying());

    /// <summary>How much of it is here.</summary>
    public long GetProgressBuffering() => OZRIVideoAPI.Measure(static library => library.GetProgressBuffering());

    public long GetTotalDuration() => OZRIVideoAPI.Measure(static library => library.GetTotalDuration());

    /// <param name="callback">Scripts give a table with functions of these names.</param>
    public void SetPlayEventObserver(OnPlayEventHandler? callback) => observer = callback;

    void OnPlayEventHandler.OnPlay() => observer?.OnPlay();

    void OnPlayEventHandler.OnStop() => observer?.OnStop();

    void OnPlayEventHandler.OnError(int errorCode) => observer?.OnError(errorCode);

    void OnPlayEventHandler.OnBufferingStart() => observer?.OnBufferingStart();

    void OnPlayEventHandler.OnBufferingEnd() => observer?.OnBufferingEnd();

    void OnPlayEventHandler.OnFirstFrame()
    {
        pictureReady = true;
        observer?.OnFirstFrame();
    }

    protected override void OnWake()
    {
        base.OnWake();
        Object.Name = nameof(OZRIVideoPlayer);
    }

    protected override void OnFrame()
    {
        if (Screen.Window.Minimized && !paused)
            VideoPause(); // Until a script resumes it.

        // Nobody else could end the sound of a video whose picture is gone.
        if (image is { Alive: false })
            VideoStop();
        if (image != null && !paused && pictureReady && OZRIVideoAPI.GetTexture() is { } texture && image.Texture?.Native != texture)
            image.Texture = new UITexture(texture);
    }

    protected override void OnDisabled() => VideoPause();

    protected override void OnDestroy() => VideoStop();
}
