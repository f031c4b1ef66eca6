using System.Numerics;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

public static partial class UtilFunc
{
    // Where new animations are inserted in the queue.
    const int InFront = 0;
    const int Behind = 1;
    const int ReplaceQueue = 2;

    /// <summary>The queued animations of each figure.</summary>
    public static Dictionary<JAnimRender, List<string>> animListDic { get; set; } = [];

    /// <summary>Not used by the client itself. Scripts can store data here.</summary>
    public static Dictionary<JAnimRender, List<string>> animListTypeDic { get; set; } = [];

    /// <summary>Makes an object show a figure at once, unaffected by the light of the world.</summary>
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

        // Show the first frame at once, instead of the previous animation.
        renderer.DoUpdate();
    }

    /// <summary>Shows a copy of the local player's figure.</summary>
    /// <param name="gameObject">Null creates a new object.</param>
    public static SceneObject GetSenceRoleAvatar(SceneObject? gameObject) =>
        GetUnitAvatar(GameApp.Instance.UnitManager.Self, gameObject);

    /// <summary>Shows a copy of a unit's figure.</summary>
    /// <param name="gameObject">Null creates a new object.</param>
    public static SceneObject GetUnitAvatar(UnitBase? unit, SceneObject? gameObject)
    {
        gameObject ??= new SceneObject("gameobject");
        gameObject.Get<JAnimRender>()?.Destroy();
        var renderer = gameObject.Add<JAnimRender>();
        if (unit?.Skin?.WexaAnimRender is { } figure)
            renderer.CopyFrom(figure);
        renderer.ModelColor = renderer.ModelColor with { A = 1 }; // the unit is transparent while it covers the player
        renderer.NoLight = true;
        renderer.ShowAtOnce();
        return gameObject;
    }

    /// <summary>Attaches an object to a symbol of a figure in a window.</summary>
    /// <param name="obj">The figure.</param>
    /// <param name="goWrapper">The display that shows the figure.</param>
    public static void UIAvatarAttachObj(
        SceneObject attachObj, SceneObject obj, SceneDisplay goWrapper, string symbol, Vector3 offset)
    {
        JAnimRenderAttachSymbols.Attach(attachObj, obj, symbol, offset);
        goWrapper.HideFromWorld();
    }

    /// <summary>Makes a figure play animations one after the other. The last one loops.</summary>
    /// <param name="names">Names can end with a facing, as "idle_up" does. Played ones are removed from the caller's list.</param>
    /// <param name="type">0 to play them before the queued animations, 1 after them, 2 instead of them.</param>
    /// <param name="flash">Interrupt the current animation.</param>
    public static void ChangeAvatarAnim(JAnimRender? renderer, IReadOnlyList<string> names, int type, bool flash)
    {
        if (renderer is not { Alive: true })
            return;
        foreach (var figure in animListDic.Keys)
        {
            if (!figure.Alive)
                animListDic.Remove(figure);
        }
        animListDic[renderer] = (type, animListDic.GetValueOrDefault(renderer)) switch
        {
            (_, null) or (ReplaceQueue, _) => names as List<string> ?? [.. names],
            (InFront, var waiting) => [.. names, .. waiting],
            (Behind, var waiting) => [.. waiting, .. names],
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

    /// <returns>Whether another animation follows.</returns>
    static bool PlayNext(JAnimRender renderer)
    {
        if (animListDic.GetValueOrDefault(renderer) is not [var next, ..] waiting)
            return false;
        renderer.AnimationName = next;
        renderer.PlayLoop = waiting.Count == 1;
        if (!renderer.PlayLoop)
            waiting.RemoveAt(0);
        return !renderer.PlayLoop;
    }
}
