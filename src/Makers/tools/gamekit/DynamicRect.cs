using System.Globalization;
using Engine.Ui;

namespace Game;

/// <summary>A place in a <see cref="DynamicInfinityListRenderer"/>. Unlike elsewhere y grows upwards, from the list's upper edge.</summary>
public sealed class DynamicRect(float x, float y, float width, float height, int index)
{
    readonly Rect area = new(x, y, width, height);

    public int Index => index;

    /// <summary>Places that only touch don't.</summary>
    public bool Overlaps(Rect other) => area.Overlaps(other);

    public override string ToString() =>
        string.Create(CultureInfo.InvariantCulture, $"index:{index},x:{x},y:{y},w:{width},h:{height}");
}
