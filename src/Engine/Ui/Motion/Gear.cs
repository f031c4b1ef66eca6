namespace Engine.Ui;

/// <summary>Sets a property of an object when a page of a controller is selected.</summary>
[ForScripts]
public sealed class Gear
{
    static readonly string[] nonPageAttributes = ["controller", "property", "tween", "ease"];

    readonly UIProperty property;
    readonly string propertyName;
    readonly Dictionary<string, UIValue> values = [];
    readonly UIValue defaultValue;
    readonly float tween;
    readonly Ease ease;
    UIValue lastValue;

    internal Gear(UINode node, Controller controller, UIProperty property, GObject target)
    {
        Controller = controller;
        this.property = property;
        propertyName = node.Text("property");
        tween = node.Number("tween");
        ease = node.Choice("ease", Ease.QuadOut);
        lastValue = defaultValue = property.Get(target);
        foreach (var (page, text) in node.Attributes)
        {
            if (!nonPageAttributes.Contains(page))
                values[page] = property.Parse(text);
        }
    }

    public Controller Controller { get; }

    /// <summary>Sets the value of the selected page. Pages without a value use the object's original one.</summary>
    internal void Apply(GObject target, bool animated)
    {
        var value = values.GetValueOrDefault(Controller.SelectedPage, defaultValue);
        bool isPosition = propertyName == "at";
        GTween.Find(target, propertyName)?.Kill(complete: isPosition);

        // Apply the position as an offset. The object may have moved in the meantime, for example when the window was
        // resized.
        if (isPosition)
        {
            var pageValue = value;
            value = new UIValue(property.Get(target).Numbers + pageValue.Numbers - lastValue.Numbers);
            lastValue = pageValue;
        }
        // New rows of a list show their state at once. Otherwise, the selected row would blink whenever the list is filled.
        if (!animated || tween <= 0 || !property.Smooth || !target.OnStage || target.AppearedInFrame == Clock.Frame)
        {
            property.Set(target, value);
            return;
        }
        GTween.To(property.Get(target).Numbers, value.Numbers, tween).SetTarget(target, propertyName).SetEase(ease)
            .OnUpdate(now => property.Set(target, new UIValue(now.Vector)));
    }
}
