namespace Engine.Ui;

/// <summary>Creates UI objects from the items of packages.</summary>
[ForScripts]
public static class UIObjectFactory
{
    /// <summary>The classes for the attribute "class" of components.</summary>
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

    /// <summary>How deeply components can be nested.</summary>
    const int MaxDepth = 30;

    /// <summary>
    /// How many components can be nested in one component, on all levels together. Without this limit, components that contain each
    /// other several times would multiply almost endlessly.
    /// </summary>
    const int MaxComponents = 10_000;

    static Func<GLoader> newLoader = () => new GLoader();

    /// <summary>The nesting level of the component that is being created.</summary>
    static int depth;

    /// <summary>The number of components created so far within the outermost one.</summary>
    static int created;

    /// <summary>Sets the class for all new loaders.</summary>
    public static void SetLoaderExtension(Func<GLoader> create) => newLoader = create;

    public static GLoader NewLoader() => newLoader();

    /// <summary>Creates an object that shows the item. If the item can't be shown, the object is empty.</summary>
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
                // Reaching the maximum depth also counts as reaching the limit of components. All further components stay empty.
                created = depth == 0 ? 1 : depth == MaxDepth ? Math.Max(created + 1, MaxComponents) : created + 1;
                if (created == MaxComponents)
                    Log.Error($"{item.Url} is nested too deeply, perhaps in itself");
                if (created >= MaxComponents)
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

    /// <summary>Creates a child from its element. Returns null for elements that don't describe children.</summary>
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
