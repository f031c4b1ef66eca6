/*
 * Creates buttons, texts and loaders in code and places them in a component through AddAt, which
 * adds the child and then sets its position. SetReddot works on dots that the component already
 * contains and finds them by name.
 */
using Engine.Graphics;
using Engine.Ui;

namespace Game;

/// <summary>Adds objects to components, and shows or hides their red dots.</summary>
[ForScripts]
public static class GComponentExtension
{
    const string RedDot = "Reddot_img";

    /// <param name="index">The dot's number if there are several. The first one may have no number in its name.</param>
    /// <returns>Whether there is such a dot.</returns>
    public static bool SetReddot(this GComponent component, bool show, int index = 1)
    {
        // Index 1 tries "Reddot_img" and then "Reddot_img1"; index 2 tries only "Reddot_img2".
        var dot = (index == 1 ? component.GetChild(RedDot) : null) ?? component.GetChild(RedDot + index);
        dot?.Visible = show;
        return dot != null;
    }

    /// <summary>
    /// Adds nothing if the URL doesn't yield a GButton.
    /// </summary>
    public static void AddButton(
        this GComponent component, string url, string title, float x, float y, Action<EventContext> clicked)
    {
        if (UIPackage.CreateObjectFromUrl(url) is not GButton button)
            return;
        button.Title = title;
        AddAt(component, button, x, y);
        button.OnClick.Add(clicked);
    }

    public static void AddTextField(this GComponent component, string text, float x, float y, int fontSize, Color color) =>
        AddAt(component, new GTextField { Text = text, FontSize = fontSize, Color = color }, x, y);

    public static void AddRichTextField(
        this GComponent component, string text, float x, float y, int fontSize, Color color, Action<EventContext> clicked)
    {
        var field = new GRichTextField { Text = text, FontSize = fontSize, Color = color };
        AddAt(component, field, x, y);
        field.OnClick.Add(clicked);
    }

    /// <summary>
    /// The URL is set last, when the loader already has its size, parent and position.
    /// </summary>
    public static void AddLoader(this GComponent component, string url, float x, float y, float width, float height)
    {
        var loader = UIObjectFactory.NewLoader();
        loader.SetSize(width, height);
        AddAt(component, loader, x, y);
        loader.Url = url;
    }

    /// <summary>
    /// The position is relative to the component, as the object is its child.
    /// </summary>
    static void AddAt(GComponent component, GObject child, float x, float y)
    {
        component.AddChild(child);
        child.SetXY(x, y);
    }
}
