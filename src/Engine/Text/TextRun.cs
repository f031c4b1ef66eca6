namespace Engine.Text;

/// <summary>Text of one style, or a picture that stands in the text like a letter.</summary>
[ForScripts]
public readonly record struct TextRun(string Text, TextStyle Style, InlinePicture? Picture = null)
{
    /// <summary>The character that stands for a picture in a layout's text.</summary>
    public const string PictureText = "\uFFFC";

    public TextRun(InlinePicture picture, TextStyle style) : this(PictureText, style, picture)
    {
    }
}

/// <summary>A picture within text; without a size of its own it is as high as the letters around it.</summary>
[ForScripts]
public sealed record InlinePicture(string Key, float Width = 0, float Height = 0);
