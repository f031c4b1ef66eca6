using System.Numerics;
using Engine.Scenes;

namespace Game;

public static partial class UtilFunc
{
    const float OpeningSeconds = 0.5f;
    const float MiddleSeconds = 4;

    /// <summary>How long the last sequence is remembered after its closing has started.</summary>
    const float ClosingSeconds = 0.5f;

    /// <summary>The last sequence, while it plays. If it is started again, it continues without its opening.</summary>
    static string preAnimations = "";

    /// <summary>Shows a figure that plays an opening, then a loop, and then a closing.</summary>
    /// <param name="ani">The three animations, separated by semicolons.</param>
    public static void CreateAniRender(
        SceneObject gameObject, string build, string bank, string ani, IReadOnlyList<string>? hidesymbols)
    {
        var renderer = UnlitFigure(gameObject, build, bank);
        foreach (string symbol in hidesymbols ?? [])
            renderer.AddHideSymbols(symbol);
        var timers = XTimerManager.Instance;
        timers.Clear(gameObject);
        string[] names = ani.Split(';');
        float opening = ani == preAnimations ? 0 : OpeningSeconds;
        if (opening == 0)
            PlayStep(renderer, names[1], isLoop: true);
        else
        {
            PlayStep(renderer, names[0], isLoop: false);
            timers.AddTimer(gameObject, () => PlayStep(renderer, names[1], isLoop: true), opening);
        }
        timers.AddTimer(gameObject, () => PlayStep(renderer, names[2], isLoop: false), opening + MiddleSeconds);
        timers.AddTimer(gameObject, () => preAnimations = "", opening + MiddleSeconds + ClosingSeconds);
        renderer.ShowAtOnce();
        preAnimations = ani;
    }

    /// <summary>Shows a box that opens.</summary>
    /// <param name="icon">The symbol of its content. Can be empty.</param>
    public static void OpenBoxAni(SceneObject gameObject, string ani, bool loop, string icon)
    {
        const string Box = "box_shop_victorian";
        const string Movements = "box_shared";
        const string Loot = "boss_loots";
        var renderer = UnlitFigure(gameObject, Box, Movements);
        renderer.AddAssets(Movements);
        renderer.AddAssets(Box);
        renderer.ShowAtOnce();
        if (!string.IsNullOrEmpty(icon))
        {
            renderer.AddAssets(Loot);
            renderer.AddSymbolOverride("swap_icon", Loot, icon);
        }
        PlayStep(renderer, ani, loop);
    }

    /// <summary>Attaches an effect to a symbol of a unit.</summary>
    public static void CreateJanimEffect(UnitBase unit, string res_, string symbol_)
    {
        if (!string.IsNullOrEmpty(res_))
            GameApp.Instance.EffectManager.AttachEffect(unit, res_, symbol_, Vector3.Zero);
    }

    static void PlayStep(JAnimRender renderer, string name, bool isLoop)
    {
        if (!renderer.Alive)
            return;
        renderer.PlayLoop = isLoop;
        renderer.Play(name);
    }
}
