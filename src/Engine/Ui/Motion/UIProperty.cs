/*
 * Gives gears and transitions one way to read, parse and set very different properties by name.
 * Each entry of the table converts between the property's own type and a UIValue, whose four
 * numbers GTween can interpolate without knowing what they mean. Find returns the entry, and
 * callers then use Parse for text from UI files, Get for the current value and Set to apply one.
 * Point, Number, Flag and String build the entries for the common types.
 */
using System.Numerics;
using Engine.Graphics;

namespace Engine.Ui;

/// <summary>The value of a property: up to four numbers, or a string.</summary>
readonly record struct UIValue(Vector4 Numbers, string? Text = null);

/// <summary>A property that gears and transitions can change. Its name is used in packages.</summary>
sealed class UIProperty
{
    /// <summary>
    /// Properties of a special class, such as "fill" or "frame", accept any object: on others, Get
    /// returns 0 or false and Set does nothing. "frame" cuts off decimals, so a tween at 2.9 still
    /// shows frame 2.
    /// </summary>
    static readonly Dictionary<string, UIProperty> all = new()
    {
        ["at"] = Point(target => target.XY, (target, value) => target.XY = value),
        ["size"] = Point(target => target.Size, (target, value) => target.Size = value),
        ["scale"] = Point(target => target.DisplayObject.Scale, (target, value) => target.DisplayObject.Scale = value),
        ["pivot"] = Point(target => target.Pivot, (target, value) => target.Pivot = value),
        ["rotation"] = Number(target => target.Rotation, (target, value) => target.Rotation = value),
        ["alpha"] = Number(target => target.Alpha, (target, value) => target.Alpha = value),
        ["fill"] = Number(
            target => (target as GImage)?.FillAmount ?? 0,
            (target, value) => (target as GImage)?.FillAmount = value),
        ["fontSize"] = Number(
            target => (target as GTextField)?.FontSize ?? 0,
            (target, value) => (target as GTextField)?.FontSize = value),
        ["frame"] = Number(
            target => (target as GMovieClip)?.Frame ?? 0,
            (target, value) => (target as GMovieClip)?.Frame = (int)value),
        ["playing"] = Flag(
            target => target is GMovieClip { Playing: true },
            (target, value) => (target as GMovieClip)?.Playing = value),
        ["visible"] = Flag(target => target.ShownByGears, (target, value) => target.ShownByGears = value),
        ["touchable"] = Flag(target => target.Touchable, (target, value) => target.Touchable = value),
        ["grayed"] = Flag(target => target.Grayed, (target, value) => target.Grayed = value),
        ["text"] = String(
            target => UIHost.Current.PackageTextOf(target),
            (target, value) => UIHost.Current.ShowPackageText(target, value)),
        ["icon"] = String(target => target.Icon, (target, value) => target.Icon = value),
        ["color"] = new UIProperty(
            UINode.ParseColor, smooth: true, target => new UIValue(target.Color.ToVector()),
            (target, value) => target.Color = ToColor(value)),
    };

    /// <summary>
    /// The three delegates must agree on the layout of UIValue, since a value from Parse or Get
    /// goes to Set, and gears add and subtract them.
    /// </summary>
    UIProperty(Func<string, UIValue> parse, bool smooth, Func<GObject, UIValue> get, Action<GObject, UIValue> set) =>
        (Parse, Smooth, Get, Set) = (parse, smooth, get, set);

    /// <summary>Whether the property can be animated.</summary>
    public bool Smooth { get; }

    public Func<string, UIValue> Parse { get; }

    public Func<GObject, UIValue> Get { get; }

    public Action<GObject, UIValue> Set { get; }

    /// <summary>
    /// Returns null for an unknown name after logging it, so callers must check the result.
    /// Transition turns such a step into one without a property.
    /// </summary>
    public static UIProperty? Find(string name)
    {
        if (all.TryGetValue(name, out var property))
            return property;
        Log.Error($"\"{name}\" isn't a property that gears and transitions can change");
        return null;
    }

    /// <summary>
    /// Uses X and Y and leaves the others 0: (30, 40) becomes (30, 40, 0, 0). Both coordinates are
    /// set in one assignment.
    /// </summary>
    static UIProperty Point(Func<GObject, Vector2> get, Action<GObject, Vector2> set) => new(
        UINode.ParseNumbers, smooth: true, target => new UIValue(new Vector4(get(target), 0, 0)),
        (target, value) => set(target, new Vector2(value.Numbers.X, value.Numbers.Y)));

    /// <summary>
    /// Only X carries the value; Set ignores the other three numbers.
    /// </summary>
    static UIProperty Number(Func<GObject, float> get, Action<GObject, float> set) => new(
        UINode.ParseNumbers, smooth: true, target => new UIValue(new Vector4(get(target), 0, 0, 0)),
        (target, value) => set(target, value.Numbers.X));

    /// <summary>
    /// Stored as ones or zeros. Only the exact text "true" counts as true, while Set takes any X
    /// other than 0 as true.
    /// </summary>
    static UIProperty Flag(Func<GObject, bool> get, Action<GObject, bool> set) => new(
        text => new UIValue(text == "true" ? Vector4.One : Vector4.Zero), smooth: false,
        target => new UIValue(get(target) ? Vector4.One : Vector4.Zero),
        (target, value) => set(target, value.Numbers.X != 0));

    /// <summary>
    /// Must not be smooth: a tween carries only Numbers, so its updates would arrive with a null
    /// Text and clear the string.
    /// </summary>
    static UIProperty String(Func<GObject, string> get, Action<GObject, string> set) => new(
        text => new UIValue(default, text), smooth: false, target => new UIValue(default, get(target)),
        (target, value) => set(target, value.Text ?? ""));

    /// <summary>
    /// The order has to match that of ToVector and ParseColor, whose values both end up here.
    /// </summary>
    static Color ToColor(UIValue value) => new(value.Numbers.X, value.Numbers.Y, value.Numbers.Z, value.Numbers.W);
}
