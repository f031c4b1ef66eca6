/*
 * Drives a TextEditor through typing, selection, undo, composition, passwords and key events, and
 * compares the outcome with short strings. State folds the text, the caret and the other end of
 * the selection into one string, so one assertion covers all three. The clipboard is a field that
 * the constructor connects to the editor's two delegates. Press sends an event together with a new
 * layout of the shown text, which is why the key tests run through EngineThread.Run.
 */
using Engine.Display;
using Engine.Text;

namespace Engine.Tests.Text;

[Collection(nameof(EngineThread))]
public sealed class TextEditorTests
{
    /// <summary>
    /// xUnit creates a new instance for each test case, so the editor and the clipboard start
    /// empty.
    /// </summary>
    readonly TextEditor editor = new();
    string clipboard = "";

    public TextEditorTests()
    {
        editor.ReadClipboard = () => clipboard;
        editor.WriteClipboard = text => clipboard = text;
    }

    /// <summary>The text with "|" at the caret and "[" at the other end of the selection.</summary>
    string State
    {
        get
        {
            string state = editor.Text.Insert(editor.Caret, "|");
            // The caret mark shifts the text behind it by one. In "one two, " with the caret at 4
            // and the anchor at 7, the "[" goes to 8: "one |two[, ". An anchor before the caret
            // keeps its index.
            return editor.HasSelection ? state.Insert(editor.Anchor + (editor.Anchor > editor.Caret ? 1 : 0), "[") : state;
        }
    }

    [Fact]
    public void Editing_WorksByCharactersAndWords()
    {
        editor.Insert("one two, three");
        editor.DeleteBack(word: true);
        Assert.Equal("one two, |", State);
        editor.MoveTo(TextSteps.PreviousWord(editor.Text, editor.Caret));
        editor.MoveTo(4, select: true);
        Assert.Equal("one |two[, ", State);
        editor.Insert("2");
        Assert.Equal("one 2|, ", State);
        editor.SelectWord(1);
        Assert.Equal("[one| 2, ", State);
        editor.DeleteForward();
        Assert.Equal("| 2, ", State);
        editor.DeleteBack();
        Assert.Equal("| 2, ", State);
    }

    [Theory]
    [InlineData("👩‍🚒")]
    [InlineData("e\u0301")]
    [InlineData("น้ำ")]
    [InlineData("🇯🇵")]
    [InlineData("𠮷")]
    public void CombinedCharacters_AreNeverSplit(string letter)
    {
        editor.SetText("a" + letter + "b");
        // Indexes inside the letter are tried too. In "a𠮷b", 2 lies between the halves of a
        // surrogate pair, so the caret must end up elsewhere.
        for (int i = 1; i < editor.Text.Length - 1; i++)
        {
            editor.MoveTo(i);
            Assert.Equal(TextSteps.Snap(editor.Text, editor.Caret), editor.Caret);
            Assert.False(char.IsLowSurrogate(editor.Text[editor.Caret]));
        }
        editor.MoveTo(editor.Text.Length - 1);
        while (editor.Caret > 1)
            editor.DeleteBack();
        Assert.Equal("a|b", State);
    }

    [Fact]
    public void RestrictedField_AcceptsOnlyAllowedText()
    {
        editor.MaxLength = 4;
        editor.Restrict = "[0-9👍]";
        editor.Insert("1a\n2👍3 4");
        // The limit counts whole characters: 👍 takes two chars but is one of the four, so the last
        // "4" no longer fits.
        Assert.Equal("12👍3|", State);
        editor.Select(0, 2);
        // The selected "12" makes way first, which leaves 👍3 and room for two of the three digits.
        editor.Insert("789");
        Assert.Equal("78|👍3", State);
        editor.SetText("1x234567");
        Assert.Equal("1234|", State);

        var lines = new TextEditor { Multiline = true };
        lines.Insert("a\r\nb\tc\rd");
        Assert.Equal("a\nbc\nd", lines.Text);
    }

    [Fact]
    public void Undo_RevertsConsecutiveTypingAtOnce()
    {
        foreach (char letter in "fire")
            editor.Insert(letter.ToString());
        editor.MoveTo(0);
        editor.Insert("a ");
        editor.SelectAll();
        editor.DeleteBack();
        editor.Undo();
        Assert.Equal("[a fire|", State);
        editor.Undo();
        Assert.Equal("|fire", State);
        editor.Undo();
        Assert.Equal("|", State);
        // Nothing is left to undo here, so this call must not count: two redo steps still lead
        // back to "a fire".
        editor.Undo();
        editor.Redo();
        editor.Redo();
        Assert.Equal("[a fire|", State);
        editor.Insert("b");
        // The insertion ended the chain of redo steps, so the deletion isn't repeated.
        editor.Redo();
        Assert.Equal("b|", State);
    }

    [Fact]
    public void Composition_IsShownButNotPartOfTheText()
    {
        editor.Insert("ab");
        editor.Select(1, 2);
        editor.Compose("にほ", caret: 1);
        // Composing replaces the selected "b". The shown caret is the caret in the text plus the
        // one in the composition: 1 + 1 = 2.
        Assert.Equal(("a", "aにほ", 2), (editor.Text, editor.Shown, editor.ShownCaret));
        Assert.Equal(1, editor.FromShown(3));
        editor.Insert("日本");
        Assert.Equal(("a日本", "a日本"), (editor.Text, editor.Shown));
        editor.Compose("x", caret: 1);
        editor.Compose("", caret: 0);
        Assert.Equal("a日本", editor.Shown);
    }

    [Fact]
    public void Password_IsHiddenAndNotCopied()
    {
        editor.Password = true;
        editor.Insert("a👍c");
        Assert.Equal(("•••", 3), (editor.Shown, editor.ShownCaret));
        // Two bullets stand for "a" and 👍, which take 1 + 2 = 3 chars of the text.
        Assert.Equal(3, editor.FromShown(2));
        editor.SelectAll();
        editor.Copy();
        editor.Cut();
        Assert.Equal(("", "a👍c"), (clipboard, editor.Text));
    }

    [Fact]
    public void Keys_MoveTheCaretAndEditTheText() => EngineThread.Run(() =>
    {
        editor.Multiline = true;
        Press("hello there");
        Assert.True(Press(Key.Down)); // Otherwise, the focus would move to the next button.
        Press(Key.Enter);
        Press("mi");
        Press(Key.Up);
        Press(Key.Up);
        Assert.Equal("|hello there\nmi", State);
        Press(Key.Right, Modifiers.Control | Modifiers.Shift);
        Press(Key.X, Modifiers.Control);
        Press(Key.End);
        Press(Key.V, Modifiers.Control);
        Assert.Equal("therehello |\nmi", State);
        Press(Key.Down);
        Press(Key.Home, Modifiers.Shift);
        Press(Key.Delete);
        Press(Key.Z, Modifiers.Control);
        Assert.Equal("therehello \n|mi[", State);
        // With a selection, Left only collapses it to its left end and doesn't move the caret
        // further.
        Press(Key.Left);
        Press(Key.A, Modifiers.Control | Modifiers.Alt); // How AltGr and A type a Polish letter on Windows.
        Assert.Equal("therehello \n|mi", State);
        Assert.False(Press(Key.Escape));
    });

    [Fact]
    public void Commands_DependOnTheLetter() => EngineThread.Run(() =>
    {
        Press("a");
        // On a German keyboard, the key in the place of Y types Z. Undo has to go by Letter, not
        // by Code.
        var germanZ = new InputEvent(InputKind.KeyDown, Code: (int)Key.Y) { Letter = Key.Z, Modifiers = Modifiers.Control };
        editor.Handle(germanZ, Layout());
        Assert.Equal("|", State);
    });

    void Press(string text) => editor.Handle(new InputEvent(InputKind.Text, Text: text), Layout());

    bool Press(Key key, Modifiers modifiers = Modifiers.None) =>
        editor.Handle(new InputEvent(InputKind.KeyDown, Code: (int)key) { Modifiers = modifiers }, Layout());

    /// <summary>
    /// Uses Shown rather than Text, so compositions and hidden passwords are laid out as they
    /// appear. The previous event may have changed the text, so each event gets a new layout.
    /// </summary>
    TextLayout Layout()
    {
        var layout = new TextLayout();
        layout.SetText(editor.Shown, TextStyle.Default);
        return layout;
    }
}
