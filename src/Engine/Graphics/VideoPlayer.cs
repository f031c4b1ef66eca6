/*
 * Shows a video as a texture, with its sound, driven by one update per frame. Opening starts a
 * VideoFile, which decodes in the background, and a persistent scene object whose component calls
 * Advance. Advance moves the played time by the real clock, handles the end of a loop and copies
 * the frame that is due into Picture. The time keeps growing over loops, because the decoder's
 * frame times do too; Position subtracts the start of the loop.
 */
using Engine.Audio;
using Engine.Display;
using Engine.Scenes;

namespace Engine.Graphics;

/// <summary>Plays animated WebP files. The sound is an Ogg file with the same name.</summary>
/// <param name="soundGroup">The path of the volume group for the sound.</param>
public sealed class VideoPlayer(string soundGroup = "") : IVideoPlayer
{
    VideoFile? file;
    SceneObject? updater;
    SoundInstance? sound;
    string path = "";
    double lastTime;

    /// <summary>The played time in milliseconds, including previous loops.</summary>
    double played;

    /// <summary>The value of <see cref="played"/> at the start of the current loop.</summary>
    double loopStart;

    public event Action<IVideoPlayer, VideoEvent>? Happened;

    public bool IsOpen => file != null;

    public bool IsPlaying { get; private set; }

    public bool Loop { get; set; }

    public double Duration => file is { Loaded: true } ? file.Duration : 0;

    public double Position => played - loopStart;

    public Texture? Picture { get; private set; }

    public void Open(string path)
    {
        Close();
        this.path = path;
        file = new VideoFile(path);
        updater = new SceneObject("Video") { Persistent = true };
        updater.Add(new Updater(this));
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
        if (file is not { Loaded: true } video)
            return;
        double to = Math.Clamp(milliseconds, 0, video.Duration);

        // Frames can only be decoded forwards.
        if (to < Position)
        {
            // The new decoder counts frame times from 0 again, so loopStart must too. With a
            // duration of 4000, loopStart 8000 and played 9000, seeking to 3000 gives played
            // 11000, but seeking to 500 restarts with played 500.
            video.Dispose();
            file = new VideoFile(path);
            loopStart = 0;
        }
        played = loopStart + to;
        // UpdateTime creates the sound again at the new position.
        StopSound();
    }

    public void Close()
    {
        if (file == null)
            return;
        updater!.Destroy();
        IsPlaying = false;
        StopSound();
        file.Dispose();
        Picture?.Dispose();
        (file, updater, Picture, played, loopStart) = (null, null, null, 0, 0);
    }

    /// <summary>Runs in each frame while a video is open. The first image is also shown before playback starts.</summary>
    void Advance()
    {
        if (file is { Failed: true })
        {
            // Closing comes first, so a listener can open another video without it being closed
            // here.
            Close();
            Happened?.Invoke(this, VideoEvent.FinishedPlaying);
            return;
        }
        if (file is not { Loaded: true } video)
        {
            // Keeps the loading time from counting as played time.
            lastTime = Clock.RealTime;
            return;
        }
        // The time stands still until the first image is there.
        if (IsPlaying && Picture != null)
            UpdateTime(video);
        if (IsPlaying && Position >= video.Duration)
        {
            // Also done without looping: Position becomes 0, and Play continues with the next
            // loop, which the decoder delivers anyway.
            loopStart += video.Duration;
            StopSound();
            if (!Loop)
            {
                IsPlaying = false;
                Happened?.Invoke(this, VideoEvent.FinishedPlaying);
                return;
            }
        }
        if (video.TakeFrame(played) is not { } next)
            return;
        bool isFirstFrame = Picture == null;
        Show(video, next);
        if (!isFirstFrame)
            return;
        lastTime = Clock.RealTime;
        Happened?.Invoke(this, VideoEvent.FirstFrameReady);
    }

    void UpdateTime(VideoFile video)
    {
        double now = Clock.RealTime;
        // Stops at the loop's end: from 3990 of 4000, a step of 30 ms leads to 4000, not 4020.
        played = Math.Min(played + (now - lastTime) * 1000, loopStart + video.Duration);
        lastTime = now;
        if (sound != null || video.Sound == null)
            return;
        sound = Banks.CreateFrom(video.Sound, soundGroup);
        sound.Start(Position / 1000);
    }

    void Show(VideoFile video, VideoFrame frame)
    {
        Picture ??= Screen.Gpu.CreateTexture(
            video.Width, video.Height, TextureKind.Color, TextureWrap.Clamp, smooth: true, []);
        Screen.Gpu.Write(Picture, Picture.Area, frame.Pixels);
        // Frees a decoding slot. Otherwise, decoding would stall after three frames.
        video.Return(frame);
    }

    void StopSound()
    {
        sound?.Stop(StopMode.Immediate);
        sound = null;
    }

    sealed class Updater(VideoPlayer player) : Component
    {
        protected override void OnFrame() => player.Advance();
    }
}
