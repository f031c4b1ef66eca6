/*
 * Plays a package item's images by advancing Frame from a timer. Show supplies the frames, and
 * changes to the frames, to Playing or to the stage state go through RefreshTimer, which keeps the
 * timer only while a playing clip with at least two frames is on the stage.
 */
namespace Engine.Ui;

/// <summary>An animation that consists of images.</summary>
[ForScripts]
public sealed class GMovieClip : GObject
{
    readonly ImageDisplay image;
    readonly Action<object?> advance;
    IReadOnlyList<PackageItem> frames = [];
    float frameTime = 0.1f;

    public GMovieClip() : base(new ImageDisplay())
    {
        image = (ImageDisplay)DisplayObject;
        // Wraps at the end: with 3 frames, frame 2 leads to (2 + 1) % 3 = 0. An empty list would
        // divide by zero.
        advance = _ => Frame = frames.Count == 0 ? 0 : (Frame + 1) % frames.Count;
        Touchable = false;
    }

    public int Frame
    {
        get;
        set
        {
            // An index out of range is stored, but the previous image stays.
            field = value;
            if (value >= 0 && value < frames.Count)
                image.Show(frames[value].Owner.LoadTexture(frames[value]));
        }
    }

    public bool Playing
    {
        get;
        set
        {
            field = value;
            RefreshTimer();
        }
    } = true;

    public override void Read(UINode node)
    {
        base.Read(node);
        Frame = (int)node.Number("frame");
        Playing = node.Flag("playing", true);
    }

    public override void Dispose()
    {
        Timers.Remove(advance);
        base.Dispose();
    }

    internal void Show(PackageItem item)
    {
        PackageItem = item;
        Size = item.Size;
        frameTime = item.FrameTime;
        frames = item.Frames;
        // Must follow the assignment of the frames, because the setter takes its image from them.
        Frame = 0;
        RefreshTimer();
    }

    internal override void StageChanged(bool onStage)
    {
        base.StageChanged(onStage);
        RefreshTimer();
    }

    void RefreshTimer()
    {
        if (Playing && OnStage && frames.Count > 1)
            Timers.Add(frameTime, repeat: 0, advance);
        else
            Timers.Remove(advance);
    }
}
