namespace Engine.Text;

/// <summary>Text with a single style, or an inline image.</summary>
[ForScripts]
public readonly record struct TextRun(string Text, TextStyle Style, InlinePicture? Picture = null)
{
    /// <summary>The character that represents an image in the text of a layout.</summary>
    public const string PictureText = "\uFFFC";

    public TextRun(InlinePicture picture, TextStyle style) : this(PictureText, style, picture)
    {
    }
}

/// <summary>An inline image. Without a size, it is as high as the text.</summary>
[ForScripts]
public sealed record InlinePicture(string Key, float Width = 0, float Height = 0);
