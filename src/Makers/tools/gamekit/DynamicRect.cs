using System.Globalization;
using Engine.Ui;

namespace Game;

/// <summary>
/// A position in a <see cref="DynamicInfinityListRenderer"/>. Its y axis points up, from the upper edge of the list.
/// </summary>
public sealed class DynamicRect(float x, float y, float width, float height, int index)
{
    readonly Rect area = new(x, y, width, height);

    public int Index => index;

    public bool Overlaps(Rect other) => area.Overlaps(other);

    public override string ToString() =>
        string.Create(CultureInfo.InvariantCulture, $"index:{index},x:{x},y:{y},w:{width},h:{height}");
}
