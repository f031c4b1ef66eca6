/*
 * Draws a text field being edited as four layers that share one position: selection marks, the
 * text, the composition's underline and the caret. Refresh takes the areas of the marks from the
 * text's layout and the editor's state, scrolls the layers together, and hands the areas to the
 * nested mark objects, which turn them into meshes. Nothing here observes the editor, so a change
 * in it shows only after another call of Refresh.
 */
using System.Drawing;
using System.Numerics;
using Engine.Graphics;
using Engine.Text;
using Color = Engine.Graphics.Color;

namespace Engine.Ui;

/// <summary>Shows text that is being edited, with the selection, the caret and the input method's composition.</summary>
sealed class InputDisplay : Container
{
    const float CaretWidth = 1.5f;

    readonly MarkDisplay selection = new();
    readonly MarkDisplay caret = new();
    readonly MarkDisplay underline = new();
    /// <summary>
    /// Scratch list that Refresh fills twice. This works because Show copies the areas into its own
    /// list.
    /// </summary>
    readonly List<RectangleF> areas = [];

    public InputDisplay(TextDisplay text)
    {
        Opaque = true;
        // Showing or hiding the caret then rebuilds only this group, not the one around it.
        HasOwnDrawCalls = true;
        Text = text;
        AddChild(selection);
        AddChild(text);
        AddChild(underline);
        AddChild(caret);
    }

    public TextDisplay Text { get; }

    public bool CaretVisible { get => caret.Visible; set => caret.Visible = value; }

    /// <summary>Shows the editor's state, and scrolls the text to keep the caret visible.</summary>
    public void Refresh(TextEditor editor, Vector2 size, Color caretColor, Color selectionColor)
    {
        Clip = new Rect(0, 0, size.X, size.Y);
        var layout = Text.Layout;
        var caretArea = layout.CaretAt(editor.ShownCaret);
        var available = size - new Vector2(CaretWidth);

        // Spaces at the end of a line don't wrap. They must not scroll the line out of view.
        if (layout.Wrap)
            caretArea.X = Math.Min(caretArea.X, available.X);
        var position = Text.Position;
        // Moves the text only as far as needed. With 100 available and the caret at 130, the range
        // is -130 to -30, so 0 becomes -30; a caret back at 50 leaves -30 unchanged. The inner Max
        // keeps the range valid if the field is narrower than the caret.
        position.X = Math.Min(0, Math.Clamp(position.X, -caretArea.X, Math.Max(-caretArea.X, available.X - caretArea.X)));
        position.Y = Math.Min(0, Math.Clamp(position.Y, -caretArea.Y, Math.Max(-caretArea.Y, size.Y - caretArea.Bottom)));
        selection.Position = caret.Position = underline.Position = Text.Position = position;

        caret.Show(new Rect(caretArea.X, caretArea.Y, CaretWidth, caretArea.Height), caretColor);
        areas.Clear();
        layout.AddSelection(editor.ShownSelectionStart, editor.ShownSelectionEnd, areas);
        selection.Show(areas, selectionColor);
        areas.Clear();
        layout.AddSelection(editor.ComposingEnd - editor.Composing.Length, editor.ComposingEnd, areas);

        // The composition is underlined instead of selected.
        for (int i = 0; i < areas.Count; i++)
            areas[i] = new RectangleF(areas[i].X, areas[i].Bottom - 2, areas[i].Width, 1);
        underline.Show(areas, caretColor);
    }

    sealed class MarkDisplay : DisplayObject
    {
        readonly List<Rect> marks = [];
        Color color;

        public void Show(Rect mark, Color newColor)
        {
            marks.Clear();
            marks.Add(mark);
            color = newColor;
            MarkMeshDirty();
        }

        public void Show(List<RectangleF> areas, Color newColor)
        {
            marks.Clear();
            foreach (var area in areas)
                marks.Add(new Rect(area.X, area.Y, area.Width, area.Height));
            color = newColor;
            // The colour is part of the mesh, so a new colour also needs a refill.
            MarkMeshDirty();
        }

        /// <summary>
        /// Marks are never hit, so they can't become the target in place of the text.
        /// </summary>
        public override DisplayObject? HitTest(Vector2 point) => null;

        protected override void FillMesh(Mesh into)
        {
            foreach (var mark in marks)
                into.AddArea(mark, color);
        }
    }
}
