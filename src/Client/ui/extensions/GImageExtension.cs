/*
 * Switches image outlines on or off, where a null colour means none, and animates the filled part
 * of an image with one tween at a time.
 */
using Engine.Graphics;
using Engine.Ui;

namespace Game;

/// <summary>Outlines and fill animations of images.</summary>
[ForScripts]
public static class GImageExtension
{
    public static void SetOutLine(this ImageDisplay image, bool on, Color color, float width) =>
        image.SetOutline(on ? color : null, width);

    public static void SetOutLine(this GImage image, bool on, Color color, float width) =>
        image.SetOutline(on ? color : null, width);

    /// <summary>Replaces a running animation, starting from its current value.</summary>
    public static GTween TweenFillAmount(this GImage image, float value, float duration)
    {
        const string property = nameof(GImage.FillAmount);
        // SetTarget below registers the tween under this same image and property, which is how the
        // next call finds it.
        var running = GTween.Find(image, property);
        // A tween stopped at 0.4 hands 0.4 to its successor, so the fill doesn't jump.
        float start = running?.Value ?? image.FillAmount;
        running?.Kill();
        return GTween.To(start, value, duration).SetEase(Ease.Linear).SetTarget(image, property)
            .OnUpdate(tween => image.FillAmount = tween.Value);
    }
}
