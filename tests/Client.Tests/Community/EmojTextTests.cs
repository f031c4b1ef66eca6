/*
 * Checks how many images EmojText.Face creates for the quad tags in a text, using sprites that are
 * registered in the shared EmojiPool.
 */
using System.Numerics;
using Engine.Ui;

namespace Game.Tests;

public sealed class EmojTextTests
{
    const string Leaf = "<quad name=7 size=20 width=1/>";

    /// <summary>
    /// A tag gives an image if name, size and width come in this order and the pool has a sprite of
    /// that name. The empty name is registered below, 8 and x are not.
    /// </summary>
    [Theory]
    [InlineData("nothing", 0)]
    [InlineData("", 0)]
    [InlineData($"one {Leaf} there", 1)]
    [InlineData($"{Leaf}{Leaf}\n{Leaf}", 3)]
    [InlineData("<quad name= size=20 width=1.5/>", 1)]
    [InlineData("<quad name=7 size=20 width=1.00000001/>", 1)]
    [InlineData("<quad name=8 size=20 width=1/>", 0)] // unknown image
    [InlineData("<quad name=x size=20 width=1/>", 0)]
    [InlineData("<quad size=20 name=7 width=1/>", 0)]
    [InlineData($"<b>bold {Leaf}</b>", 1)]
    public void ImageTags_ShowImages(string text, int images)
    {
        var pool = EmojiPool.Instance;
        pool.SetSprite("7", UITexture.Empty);
        pool.SetSprite("", UITexture.Empty);
        var face = new EmojText.Face { Size = new Vector2(300) };

        // A new text removes the images of the old one.
        face.Text = Leaf + Leaf;
        Assert.Equal(2, Count());
        face.Text = text;
        Assert.Equal(images, Count());
        // Images are squares of the pool's size, even for the tag with width=1.5.
        Assert.All(((Container)face.DisplayObject).Children.OfType<ImageDisplay>(), shown => Assert.Equal(new Vector2(pool.size), shown.Size));

        int Count() => ((Container)face.DisplayObject).Children.OfType<ImageDisplay>().Count();
    }
}
