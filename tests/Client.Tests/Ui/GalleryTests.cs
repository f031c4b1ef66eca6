/*
 * Draws the gallery and a scene of growing windows for 30 frames and compares them with stored
 * pictures; the 800 x 600 gallery names its own picture, because the same scene is also checked at
 * 1280 x 720.
 */
using Engine.Tests;
using Play.Scenes;

namespace Game.Tests;

public sealed class GalleryTests
{
    [Fact]
    public void Gallery_LooksAsStored() => FreshClient.Run(static () =>
        PictureCheck.Scene(new Gallery(), frames: 30, width: 1280, height: 720));

    [Fact]
    public void GalleryOnASmallScreen_LooksAsStored() => FreshClient.Run(static () =>
        PictureCheck.Scene(new Gallery(), frames: 30, width: 800, height: 600, picture: "gallery-4x3"));

    [Fact]
    public void WindowsWithLongTexts_GrowWithThem() => FreshClient.Run(static () =>
        PictureCheck.Scene(new Growing(), frames: 30, width: 1280, height: 720));
}
