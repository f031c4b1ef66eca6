/*
 * Holds the palette shared by the widgets, converted from hexadecimal RGB values.
 */
using Engine.Graphics;

namespace Engine.Kit;

/// <summary>The colours of the widgets.</summary>
public static class KitColors
{
    public static readonly Color Ink = Of(0x3a2927);
    public static readonly Color Paper = Of(0xfbf4e2);
    public static readonly Color Oat = Of(0xe6cda4);
    public static readonly Color DarkOat = Of(0xcdab7f);
    public static readonly Color Earth = Of(0x6b4c40);
    public static readonly Color Ember = Of(0xf0a03c);

    /// <summary>
    /// Splits off one byte per channel: 0xf0a03c becomes 240, 160 and 60, each divided by 255.
    /// </summary>
    static Color Of(int rgb) => new((rgb >> 16) / 255f, (rgb >> 8 & 255) / 255f, (rgb & 255) / 255f);
}
