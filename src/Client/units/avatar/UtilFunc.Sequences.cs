using System.Numerics;
using Engine.Scenes;

namespace Game;

public static partial class UtilFunc
{
    const float OpeningSeconds = 0.5f;
    const float MiddleSeconds = 4;

    /// <summary>How long after its closing began a sequence still counts as the last one.</summary>
    const float ClosingSeconds = 0.5f;

    /// <summary>The last sequence, while it runs: started again, it goes on without its opening.</summary>
    static string preAnimations = "";

    /// <summary>Shows a figure that plays an opening, a middle part over and over, and a closing.</summary>
    /// <param name="ani">The three names, separated by semicolons.</param>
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
    /// <param name="icon">The symbol of what is in it; may be empty.</param>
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

    /// <summary>Shows an animated effect that follows a symbol of the unit.</summary>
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
