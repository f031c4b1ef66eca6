namespace Engine.Ui;

/// <summary>Sets one property of an object to what the page of a controller asks for.</summary>
[ForScripts]
public sealed class Gear
{
    static readonly string[] reserved = ["controller", "property", "tween", "ease"];

    readonly UIProperty property;
    readonly string propertyName;
    readonly Dictionary<string, UIValue> values = [];
    readonly UIValue other;
    readonly float tween;
    readonly Ease ease;
    UIValue last;

    Gear(UINode node, Controller controller, UIProperty property, GObject target)
    {
        Controller = controller;
        this.property = property;
        propertyName = node.Text("property");
        tween = node.Number("tween");
        ease = node.Choice("ease", Ease.QuadOut);
        last = other = property.Get(target);
        foreach (var (page, text) in node.Attributes)
        {
            if (!reserved.Contains(page))
                values[page] = property.Parse(text);
        }
    }

    public Controller Controller { get; }

    internal static Gear Read(UINode node, Controller controller, GObject target) =>
        new(node, controller, UIProperty.Find(node.Text("property")) ?? UIProperty.Find("alpha")!, target);

    /// <summary>Pages that name no value have the one that the object began with.</summary>
    internal void Apply(GObject target, bool animated)
    {
        var value = values.GetValueOrDefault(Controller.SelectedPage, other);
        bool moves = propertyName == "at";
        GTween.Find(target, propertyName)?.Kill(complete: moves);

        // It may also have followed others meanwhile, as when the window grew.
        if (moves)
            (value, last) = (new UIValue(property.Get(target).Numbers + value.Numbers - last.Numbers), value);
        if (!animated || tween <= 0 || !property.Smooth || !target.OnStage)
        {
            property.Set(target, value);
            return;
        }
        GTween.To(property.Get(target).Numbers, value.Numbers, tween).SetTarget(target, propertyName).SetEase(ease)
            .OnUpdate(now => property.Set(target, new UIValue(now.Vector)));
    }
}
