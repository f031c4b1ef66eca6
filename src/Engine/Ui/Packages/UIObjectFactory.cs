namespace Engine.Ui;

/// <summary>Makes UI objects of the right class for what packages describe.</summary>
[ForScripts]
public static class UIObjectFactory
{
    /// <summary>What a component's "class" can be.</summary>
    static readonly Dictionary<string, Func<GComponent>> classes = new()
    {
        [""] = () => new GComponent(),
        ["label"] = () => new GLabel(),
        ["button"] = () => new GButton(),
        ["progress"] = () => new GProgressBar(),
        ["slider"] = () => new GSlider(),
        ["combo"] = () => new GComboBox(),
        ["scrollbar"] = () => new GScrollBar(),
    };

    /// <summary>Components in components; no sound package comes near it.</summary>
    const int Deepest = 30;

    /// <summary>Components in one: two that hold two each, and so on, would never be done.</summary>
    const int Most = 10_000;

    static Func<GLoader> newLoader = () => new GLoader();

    /// <summary>In how many components is the one that is being made.</summary>
    static int depth;

    /// <summary>How many components the outermost one has by now.</summary>
    static int made;

    /// <summary>Makes all loaders with a class of the game's own.</summary>
    public static void SetLoaderExtension(Func<GLoader> create) => newLoader = create;

    public static GLoader NewLoader() => newLoader();

    /// <summary>What the item shows; an empty object for what can't be shown.</summary>
    public static GObject New(PackageItem item)
    {
        switch (item.Type)
        {
            case PackageItemType.Image:
                var image = new GImage();
                image.Show(item);
                return image;
            case PackageItemType.MovieClip:
                var clip = new GMovieClip();
                clip.Show(item);
                return clip;
            case PackageItemType.Component:
                var component = NewComponent(item);
                made = depth == 0 ? 1 : depth == Deepest ? Math.Max(made + 1, Most) : made + 1;
                if (made == Most)
                    Log.Error($"{item.Url} is nested too deeply, perhaps in itself");
                if (made >= Most)
                    return component;
                depth++;
                try
                {
                    component.Construct(item, item.Description);
                }
                finally
                {
                    depth--;
                }
                return component;
            default:
                Log.Error($"{item.Url} of type {item.Type} can't be shown");
                return new GObject();
        }
    }

    /// <summary>A child of a component as its element describes it, or null for elements that are no children.</summary>
    internal static GObject? NewPart(UINode node, UIPackage package)
    {
        switch (node.Name)
        {
            case "image" or "component" or "movieclip":
                string url = package.ToUrl(node.Text("src"));
                if (UIPackage.GetItemByUrl(url) is { } item)
                    return New(item);
                Log.Error($"{url} is missing");
                return new GComponent();
            case "text":
                return new GTextField();
            case "richtext":
                return new GRichTextField();
            case "input":
                return new GTextInput();
            case "loader":
                return NewLoader();
            case "graph":
                return new GGraph();
            case "group":
                return new GGroup();
            case "list":
                return new GList { DefaultItem = package.ToUrl(node.Text("item")) };
            case "tree":
                return new GTree { DefaultItem = package.ToUrl(node.Text("item")) };
            default:
                return null;
        }
    }

    static GComponent NewComponent(PackageItem item)
    {
        string name = item.Description.Text("class");
        if (classes.TryGetValue(name, out var create))
            return create();
        Log.Error($"{item.Url} is of an unknown class \"{name}\"");
        return new GComponent();
    }
}
