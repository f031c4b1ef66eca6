using System.Numerics;
using Engine.Graphics;
using Engine.Text;

namespace Engine.Ui;

/// <summary>How content is scaled to the size of a loader.</summary>
[ForScripts]
public enum LoaderFill
{
    None,

    /// <summary>Scales the content to the largest size that fits, and keeps its proportions.</summary>
    Fit,

    Stretch,
}

/// <summary>Shows an image or component by its URL. Subclasses can load other URLs.</summary>
[ForScripts]
public class GLoader : GObject
{
    readonly Container container;
    readonly ImageDisplay image;
    string url = "";

    /// <summary>The texture from <see cref="LoadExternal"/>, which has to be released.</summary>
    UITexture? external;

    public GLoader() : base(new Container { Opaque = true })
    {
        container = (Container)DisplayObject;
        container.AddChild(image = new ImageDisplay());
    }

    /// <summary>
    /// "ui://PACKAGE/ITEM", or a URL that <see cref="LoadExternal"/> supports. Setting the same URL again does nothing.
    /// </summary>
    public string Url
    {
        get => url;
        set
        {
            value ??= "";
            AwaitedUrl = "";
            if (url == value)
                return;
            url = value;
            Reload();
        }
    }

    public override string Icon { get => Url; set => Url = value; }

    public UITexture? Texture
    {
        get => image.Texture;
        set
        {
            AwaitedUrl = "";
            ClearContent();
            url = "";
            Show(value, null);
        }
    }

    /// <summary>The component or animation that is shown instead of a texture.</summary>
    public GObject? Component { get; private set; }

    /// <summary>Whether the URL couldn't be loaded.</summary>
    public bool Failed { get; private set; }

    public Vector2 SourceSize { get; private set; }

    public LoaderFill Fill
    {
        get;
        set
        {
            field = value;
            Fit();
        }
    }

    /// <summary>Resizes the loader to the size of its content.</summary>
    public bool AutoSize
    {
        get;
        set
        {
            field = value;
            Fit();
        }
    }

    public HorizontalAlign Align { get; set; } = HorizontalAlign.Center;

    public VerticalAlign VerticalAlign { get; set; } = VerticalAlign.Middle;

    public override Color Color { get => image.Color; set => image.Color = value; }

    /// <summary>The object that displays the texture.</summary>
    public ImageDisplay Image => image;

    /// <summary>The URL of a texture that will replace the content when it has loaded. Setting other content cancels this.</summary>
    protected string AwaitedUrl { get; set; } = "";

    public override void Read(UINode node)
    {
        base.Read(node);
        Fill = node.Choice("fill", Fill);
        AutoSize = node.Flag("autoSize", AutoSize);
        Align = node.Choice("align", Align);
        VerticalAlign = node.Choice("valign", VerticalAlign);
        Color = node.Color("color", Color);
        Url = node.Text("url", node.Text("icon", Url));
    }

    public override void Dispose()
    {
        if (!Disposed)
            ClearContent();
        base.Dispose();
    }

    protected virtual void LoadFromPackage(PackageItem item)
    {
        SourceSize = item.Size;
        if (item.Type == PackageItemType.Image)
        {
            string requestedUrl = url;
            UIHost.Current.LoadTexture(item, (_, texture) =>
            {
                if (!Disposed && url == requestedUrl)
                    Show(texture, item);
            });
        }
        else if (item.Type is PackageItemType.Component or PackageItemType.MovieClip)
        {
            Component = UIObjectFactory.New(item);
            container.AddChild(Component.DisplayObject);
            Fit();
        }
        else
        {
            Log.Warning($"A loader can't show {url}: it is of type {item.Type}");
            LoadFailed();
        }
    }

    /// <summary>
    /// Loads a URL that isn't from a package. Overrides must end with <see cref="Show"/> or <see cref="LoadFailed"/>.
    /// </summary>
    protected virtual void LoadExternal()
    {
        Log.Warning($"No package has {url}");
        LoadFailed();
    }

    /// <summary>Releases a texture from <see cref="LoadExternal"/>.</summary>
    protected virtual void FreeExternal(UITexture texture) { }

    /// <summary>Replaces the content with the texture of <see cref="AwaitedUrl"/>.</summary>
    protected void ShowAwaited(UITexture texture)
    {
        ClearContent();
        (url, AwaitedUrl) = (AwaitedUrl, "");
        Show(texture, item: null);
    }

    protected void Show(UITexture? texture, PackageItem? item)
    {
        Failed = false;
        external = item == null && url.Length > 0 ? texture : null;
        image.Show(texture, item);
        SourceSize = item?.Size ?? texture?.OriginalSize ?? Vector2.Zero;
        Fit();
    }

    protected void LoadFailed()
    {
        Failed = true;
        var errorImage = UIPackage.GetItemByUrl(UISettings.LoaderErrorSign);
        image.Show(errorImage?.Owner.LoadTexture(errorImage), errorImage);
        SourceSize = errorImage?.Size ?? Vector2.Zero;
        Fit();
    }

    protected override void Resized(Vector2 old) => Fit();

    void Reload()
    {
        ClearContent();
        if (url.Length == 0)
            return;
        PackageItem = UIPackage.GetItemByUrl(url);
        if (PackageItem != null)
            LoadFromPackage(PackageItem.Variant);
        else if (url.StartsWith(UIPackage.Scheme))
            LoadFailed();
        else
            LoadExternal();
    }

    void ClearContent()
    {
        image.Show(null);
        if (external != null)
            FreeExternal(external);
        Component?.Dispose();
        (Component, PackageItem, Failed, external) = (null, null, false, null);
    }

    void Fit()
    {
        if (AutoSize && SourceSize != Vector2.Zero && Size != SourceSize)
        {
            Size = SourceSize;
            return;
        }
        var scale = SourceSize.X <= 0 || SourceSize.Y <= 0 ? Vector2.One : Size / SourceSize;
        var size = Fill switch
        {
            LoaderFill.Stretch => Size,
            LoaderFill.Fit => SourceSize * Math.Min(scale.X, scale.Y),
            _ => SourceSize,
        };
        var free = Size - size;
        var position = new Vector2(free.X * (int)Align / 2, free.Y * (int)VerticalAlign / 2);
        image.Size = size;
        image.Position = position;
        if (Component != null)
        {
            Component.XY = position;
            if (Fill == LoaderFill.Stretch)
                Component.Size = size;
            else
                Component.SetScale(size.X / SourceSize.X, size.Y / SourceSize.Y);
        }
    }
}
