using System.Numerics;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

public static partial class UtilFunc
{
    // How new animations join those that wait.
    const int Before = 0;
    const int After = 1;
    const int Instead = 2;

    /// <summary>What figures are still to play.</summary>
    public static Dictionary<JAnimRender, List<string>> animListDic { get; set; } = [];

    /// <summary>For scripts that keep lists of their own.</summary>
    public static Dictionary<JAnimRender, List<string>> animListTypeDic { get; set; } = [];

    /// <summary>Makes an object show a figure at once, without the world's light.</summary>
    public static void CreateJAnirender(SceneObject gameObject, string build, string bank) =>
        UnlitFigure(gameObject, build, bank).ShowAtOnce();

    static JAnimRender UnlitFigure(SceneObject gameObject, string build, string bank)
    {
        var renderer = gameObject.GetOrAdd<JAnimRender>();
        renderer.BLoadAsync = false;
        renderer.NoLight = true;
        renderer.SetBuild(build);
        renderer.SetBank(bank);
        return renderer;
    }

    public static void PlayAni(SceneObject gameObject, string ani, bool isLoop)
    {
        var renderer = gameObject.Get<JAnimRender>() ?? throw new ArgumentException($"\"{gameObject.Name}\" shows no figure");
        renderer.PlayLoop = isLoop;
        renderer.Play(ani);

        // Until now it showed whatever it had first.
        renderer.DoUpdate();
    }

    /// <summary>Shows a copy of the local player's figure.</summary>
    /// <param name="gameObject">None makes a new one.</param>
    public static SceneObject GetSenceRoleAvatar(SceneObject? gameObject) =>
        GetUnitAvatar(GameApp.Instance.UnitManager.Self, gameObject);

    /// <summary>Shows a copy of a unit's figure.</summary>
    /// <param name="gameObject">None makes a new one.</param>
    public static SceneObject GetUnitAvatar(UnitBase? unit, SceneObject? gameObject)
    {
        gameObject ??= new SceneObject("gameobject");
        gameObject.Get<JAnimRender>()?.Destroy();
        var renderer = gameObject.Add<JAnimRender>();
        if (unit?.Skin?.WexaAnimRender is { } seen)
            renderer.CopyFrom(seen);
        renderer.ModelColor = renderer.ModelColor with { A = 1 }; // the unit may have faded as it covers the player
        renderer.NoLight = true;
        renderer.ShowAtOnce();
        return gameObject;
    }

    /// <summary>Hangs something on a symbol of a figure that a window shows.</summary>
    /// <param name="goWrapper">What shows the figure.</param>
    public static void UIAvatarAttachObj(
        SceneObject attachObj, SceneObject obj, SceneDisplay goWrapper, string symbol, Vector3 offset)
    {
        JAnimRenderAttachSymbols.Hang(attachObj, obj, symbol, offset);
        goWrapper.HideFromWorld();
    }

    /// <summary>Lets a figure play animations one after the other; the last one goes on.</summary>
    /// <param name="names">A facing may follow a name, as in "idle_up". Those that were played leave the caller's list.</param>
    /// <param name="type">0: before those that wait, 1: after them, 2: instead of them.</param>
    /// <param name="flash">At once, instead of when the current one has ended.</param>
    public static void ChangeAvatarAnim(JAnimRender? renderer, IReadOnlyList<string> names, int type, bool flash)
    {
        if (renderer is not { Alive: true })
            return;
        foreach (var known in animListDic.Keys)
        {
            if (!known.Alive)
                animListDic.Remove(known);
        }
        animListDic[renderer] = (type, animListDic.GetValueOrDefault(renderer)) switch
        {
            (_, null) or (Instead, _) => names as List<string> ?? [.. names],
            (Before, var waiting) => [.. names, .. waiting],
            (After, var waiting) => [.. waiting, .. names],
            _ => [],
        };
        PlayAvatarAnim(renderer, flash);
    }

    static void PlayAvatarAnim(JAnimRender renderer, bool flash)
    {
        renderer.JComplete -= PlayAvatarAnimCallBack;
        if (flash && !PlayNext(renderer))
            return;
        renderer.JComplete += PlayAvatarAnimCallBack;
    }

    static void PlayAvatarAnimCallBack(JAnimRender renderer) => PlayAvatarAnim(renderer, flash: true);

    /// <returns>Whether another one follows.</returns>
    static bool PlayNext(JAnimRender renderer)
    {
        if (animListDic.GetValueOrDefault(renderer) is not [var next, ..] waiting)
            return false;
        if (JAnimRender.HasFacing(next))
            renderer.AnimationName = next;
        else
            renderer.Play(next);
        renderer.PlayLoop = waiting.Count == 1;
        if (!renderer.PlayLoop)
            waiting.RemoveAt(0);
        return !renderer.PlayLoop;
    }
}
