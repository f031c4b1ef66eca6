using System.Text;

namespace Play;

/// <summary>
/// What the program says of itself may go to a file on a disk that is full, as desktops keep it. Then only that is lost.
/// </summary>
sealed class UnheardWriter(TextWriter console) : TextWriter
{
    public override Encoding Encoding => console.Encoding;

    public override void Write(char letter) => Write([letter], 0, 1);

    public override void Write(char[] letters, int first, int count)
    {
        try
        {
            console.Write(letters, first, count);
        }
        catch (IOException)
        {
            // There is nowhere left to say so.
        }
    }
}
