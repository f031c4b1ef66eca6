/*
 * Steps through a list of textures on an Image at a rate set by FPS. OnFrame gathers time and
 * picks the next index, and Show stores that index and sets the texture. The play methods only
 * change the state that OnFrame reads, so playback continues from the current frame unless Stop or
 * Rewind resets it.
 */
using Engine;
using Engine.Kit;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

/// <summary>Plays an animation from a list of images.</summary>
public sealed class GKUISpriteAnimation : Component
{
    public float FPS = 5;
    public List<UITexture> SpriteFrames = [];
    public bool Foward = true;
    public bool AutoPlay;
    public bool Loop;

    Image image = null!;
    int frame;
    float delta;

    public bool IsPlaying { get; private set; }

    public int FrameCount => SpriteFrames.Count;

    public void Play() => (IsPlaying, Foward) = (true, true);

    public void PlayReverse() => (IsPlaying, Foward) = (true, false);

    public void Pause() => IsPlaying = false;

    public void Resume() => IsPlaying = true;

    public void Stop()
    {
        Show(0);
        IsPlaying = false;
    }

    public void Rewind()
    {
        Show(0);
        Play();
    }

    protected override void OnWake() => image = Object.GetOrAdd<Image>();

    protected override void OnStart()
    {
        // A Play call made before the start is respected; otherwise the first image is shown.
        if (AutoPlay)
            Play();
        else if (!IsPlaying)
            Stop();
    }

    protected override void OnFrame()
    {
        // At 5 FPS, a step needs more than 0.2 seconds. Time gathers only while playing.
        if (!IsPlaying || FrameCount == 0 || (delta += Clock.FrameTime) <= 1 / FPS)
            return;
        delta = 0;
        int next = frame + (Foward ? 1 : -1);
        if (next >= 0 && next < FrameCount)
            Show(next);
        else if (Loop)
            Show(Foward ? 0 : FrameCount - 1);
        else
            IsPlaying = false;
    }

    void Show(int index)
    {
        frame = index;
        image.Texture = SpriteFrames.ElementAtOrDefault(index);
    }
}
