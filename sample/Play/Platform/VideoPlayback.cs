using Engine.Graphics;
using Engine.Scenes;
using Game;
using static Game.OZRIEventID;

namespace Play;

/// <summary>Plays a video once, and reports its events. The last frame stays visible until the object is destroyed.</summary>
sealed class VideoPlayback(string url, Action<OZRIEventID, string> report) : Component
{
    GMediaPlayer player = null!;

    public IVideoPlayer Player => player.mediaPlayer;

    public Texture? Picture => Player.Picture;

    public bool Paused { set => player.SetPaused(value); }

    protected override void OnWake()
    {
        player = new GMediaPlayer(null, url, loop: false);
        player.mediaPlayer.Happened += OnVideoEvent;
        report(EVENT_VIDEO_PLAYER_ON_PLAY, "");
        report(EVENT_VIDEO_PLAYER_ON_BUFFERING_START, "");
    }

    protected override void OnFrame()
    {
        if (player.mediaPlayer.IsOpen)
            return;

        // The file doesn't exist or isn't a video.
        Enabled = false;
        report(EVENT_VIDEO_PLAYER_ON_ERROR, new PlayerErrorMessage { ErrorCode = (int)OZRIVideoErrorCode.ERROR_NET_FILE_NOT_EXIT }.ToString());
    }

    protected override void OnDestroy()
    {
        player.mediaPlayer.Happened -= OnVideoEvent;
        player.OnPoolReturn();
    }

    void OnVideoEvent(IVideoPlayer sender, VideoEvent videoEvent)
    {
        if (videoEvent == VideoEvent.FirstFrameReady)
        {
            report(EVENT_VIDEO_PLAYER_ON_BUFFERING_END, "");
            report(EVENT_VIDEO_PLAYER_ON_FIRST_FRAME_SUCESS, "");
        }
        else if (sender.IsOpen)
        {
            // Otherwise, the video would start again. Its last frame stays visible.
            Paused = true;
            report(EVENT_VIDEO_PLAYER_ON_STOP, "");
        }
    }
}
