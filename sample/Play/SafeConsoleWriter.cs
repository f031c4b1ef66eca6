using System.Text;

namespace Play;

/// <summary>
/// Ignores errors when writing to the console. Desktops redirect it to a file, and a full disk must not end the game.
/// </summary>
sealed class SafeConsoleWriter(TextWriter console) : TextWriter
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
            // There is nowhere left to report this.
        }
    }
}
