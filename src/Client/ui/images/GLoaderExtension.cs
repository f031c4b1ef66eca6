using System.Numerics;
using Engine.Graphics;
using Engine.Ui;

namespace Game;

/// <summary>Functions for scripts that change the images of loaders.</summary>
[ForScripts]
public static class GLoaderExtension
{
    public static void SetOutLine(this GLoader loader, bool on, Color color, float width) =>
        loader.Image.SetOutLine(on, color, width);

    /// <summary>Moves a copy of the image across the screen, for example when an item goes into the bag.</summary>
    /// <param name="target">In coordinates of the root.</param>
    public static GLoader FlyUseAgent(this GLoader source, Vector2 target, float duration)
    {
        const string name = "FlyAgent";
        var agent = UIObjectFactory.NewLoader();
        agent.Name = name;
        agent.Touchable = false;
        agent.Size = source.Size;
        agent.Fill = source.Fill;
        GRoot.Instance.AddChild(agent);
        agent.XY = source.LocalToRoot(Vector2.Zero);
        agent.Url = source.Url;
        GTween.To(agent.XY, target, duration).SetTarget(agent)
            .OnUpdate(tween => agent.XY = tween.Point)
            .OnComplete(_ => agent.Dispose());
        return agent;
    }

    public static GLoader FlyUseAgent(this GLoader source, GObject target, float duration) =>
        source.FlyUseAgent(target.LocalToRoot(Vector2.Zero), duration);

    /// <summary>Loads an image that contains text. If there is none in the player's language, the Chinese one is shown.</summary>
    public static void LoadWithLanguage(this GLoader loader, string path, string name)
    {
        string url = UrlFor(LanguageManager.Instance.CurLanguage);
        loader.Url = RM.GetInstance().CheckResExists(url) ? url : UrlFor(GameLanguage.chinese_s);

        string UrlFor(GameLanguage language) => $"Language/{language}/{path}/{name}.png".ToLowerInvariant();
    }

    /// <summary>Shows an image from the web. Until it has loaded, or if that fails, the previous content stays.</summary>
    public static void LoadFromHttpUrl(this AsyncLoader loader, string? url) => loader.ReplaceWithWebImage(url ?? "");
}
