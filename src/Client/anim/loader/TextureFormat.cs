namespace Game;

/// <summary>How the pixels in texture files are compressed.</summary>
public enum TextureFormat
{
    ARGB32,
    DXT1,
    DXT5,
    PVRTC_RGB2,
    PVRTC_RGBA2,
    PVRTC_RGB4,
    PVRTC_RGBA4,
    ETC_RGB4,
    ETC2_RGBA8,
    ASTC_RGBA_4x4,
}
