using Engine.Audio;
using Engine.Display;
using Engine.Scenes;

namespace Engine.Graphics;

/// <summary>Plays animated WebP files, each with the sound of an Ogg file of the same name beside it.</summary>
/// <param name="soundGroup">Path of the volume group of their sounds.</param>
public sealed class VideoPlayer(string soundGroup = "") : IVideoPlayer
{
    VideoFile? file;
    SceneObject? ticker;
    SoundInstance? sound;
    string path = "";
    double lastTime;

    /// <summary>Milliseconds played since it was opened, and where the current round began.</summary>
    double played;
    double round;

    public event Action<IVideoPlayer, VideoEvent>? Happened;

    public bool IsOpen => file != null;

    public bool IsPlaying { get; private set; }

    public bool Loop { get; set; }

    public double Duration => file is { Loaded: true } ? file.Duration : 0;

    public double Position => played - round;

    public Texture? Picture { get; private set; }

    public void Open(string path)
    {
        Close();
        this.path = path;
        file = new VideoFile(path);
        ticker = new SceneObject("Video") { Persistent = true };
        ticker.Add(new Ticker(this));
    }

    public void Play()
    {
        if (file == null || IsPlaying)
            return;
        IsPlaying = true;
        lastTime = Clock.RealTime;
        sound?.Paused = false;
    }

    public void Pause()
    {
        IsPlaying = false;
        sound?.Paused = true;
    }

    public void Seek(double milliseconds)
    {
        if (file is not { Loaded: true } open)
            return;
        double to = Math.Clamp(milliseconds, 0, open.Duration);

        // Pictures follow each other in one direction only.
        if (to < Position)
        {
            open.Dispose();
            file = new VideoFile(path);
            round = 0;
        }
        played = round + to;
        StopSound();
    }

    public void Close()
    {
        if (file == null)
            return;
        ticker!.Destroy();
        IsPlaying = false;
        StopSound();
        file.Dispose();
        Picture?.Dispose();
        (file, ticker, Picture, played, round) = (null, null, null, 0, 0);
    }

    /// <summary>Each frame while it is open, playing or not: the first picture is seen before it plays.</summary>
    void Advance()
    {
        if (file is { Failed: true })
        {
            Close();
            Happened?.Invoke(this, VideoEvent.FinishedPlaying);
            return;
        }
        if (file is not { Loaded: true } open)
        {
            lastTime = Clock.RealTime;
            return;
        }
        if (IsPlaying && Picture != null)
            Count(open);
        if (IsPlaying && Position >= open.Duration)
        {
            round += open.Duration;
            StopSound();
            if (!Loop)
            {
                IsPlaying = false;
                Happened?.Invoke(this, VideoEvent.FinishedPlaying);
                return;
            }
        }
        if (open.TakeAt(played) is not { } next)
            return;
        bool first = Picture == null;
        Show(open, next);
        if (!first)
            return;
        lastTime = Clock.RealTime;
        Happened?.Invoke(this, VideoEvent.FirstFrameReady);
    }

    void Count(VideoFile open)
    {
        double now = Clock.RealTime;
        played = Math.Min(played + (now - lastTime) * 1000, round + open.Duration);
        lastTime = now;
        if (sound != null || open.Sound == null)
            return;
        sound = Banks.CreateFrom(open.Sound, soundGroup);
        sound.Start(Position / 1000);
    }

    void Show(VideoFile open, VideoPicture picture)
    {
        Picture ??= Screen.Gpu.CreateTexture(
            open.Width, open.Height, TextureKind.Color, TextureWrap.Clamp, smooth: true, []);
        Screen.Gpu.Write(Picture, Picture.Area, picture.Pixels);
        open.GiveBack(picture);
    }

    void StopSound()
    {
        sound?.Stop(StopMode.Immediate);
        sound = null;
    }

    sealed class Ticker(VideoPlayer player) : Component
    {
        protected override void OnFrame() => player.Advance();
    }
}
