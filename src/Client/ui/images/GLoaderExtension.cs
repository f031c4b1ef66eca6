using System.Numerics;
using Engine.Graphics;
using Engine.Ui;

namespace Game;

/// <summary>What scripts do with the pictures that loaders show.</summary>
[ForScripts]
public static class GLoaderExtension
{
    public static void SetOutLine(this GLoader loader, bool on, Color color, float width) =>
        loader.Image.SetOutLine(on, color, width);

    /// <summary>Sends a copy of the picture across the screen, as when something goes into the bag.</summary>
    /// <param name="target">In the root's space.</param>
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

    /// <summary>Shows the picture that has the player's language in it.</summary>
    public static void LoadWithLanguage(this GLoader loader, string path, string name)
    {
        string url = Address(LanguageManager.Instance.CurLanguage);
        loader.Url = RM.GetInstance().CheckResExists(url) ? url : Address(GameLanguage.chinese_s);

        string Address(GameLanguage language) => $"Language/{language}/{path}/{name}.png".ToLowerInvariant();
    }

    public static void LoadFromHttpUrl(this GLoader loader, string url) => loader.Url = url;
}
