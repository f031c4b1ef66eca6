using Engine.Graphics;
using Engine.Scenes;
using static Game.OZRIEventID;

namespace Game;

/// <summary>Plays a video once, and tells how it fares. Its last picture stays as long as the object.</summary>
[NotReplaceable]
sealed class Film(string url, Action<OZRIEventID, string> tell) : Component
{
    GMediaPlayer player = null!;

    public IVideoPlayer Player => player.mediaPlayer;

    public Texture? Picture => Player.Picture;

    public bool Paused { set => player.SetPaused(value); }

    protected override void OnWake()
    {
        player = new GMediaPlayer(null, url, loop: false);
        player.mediaPlayer.Happened += Hear;
        tell(EVENT_VIDEO_PLAYER_ON_PLAY, "");
        tell(EVENT_VIDEO_PLAYER_ON_BUFFERING_START, "");
    }

    protected override void OnFrame()
    {
        if (player.mediaPlayer.IsOpen)
            return;

        // It was nowhere to be found, or is no video.
        Enabled = false;
        tell(EVENT_VIDEO_PLAYER_ON_ERROR, new PlayerErrorMessage { ErrorCode = (int)OZRIVideoErrorCode.ERROR_NET_FILE_NOT_EXIT }.ToString());
    }

    protected override void OnDestroy()
    {
        player.mediaPlayer.Happened -= Hear;
        player.OnPoolReturn();
    }

    void Hear(IVideoPlayer sender, VideoEvent what)
    {
        if (what == VideoEvent.FirstFrameReady)
        {
            tell(EVENT_VIDEO_PLAYER_ON_BUFFERING_END, "");
            tell(EVENT_VIDEO_PLAYER_ON_FIRST_FRAME_SUCESS, "");
        }
        else if (sender.IsOpen)
        {
            // It would begin again; so its last picture stays.
            Paused = true;
            tell(EVENT_VIDEO_PLAYER_ON_STOP, "");
        }
    }
}
