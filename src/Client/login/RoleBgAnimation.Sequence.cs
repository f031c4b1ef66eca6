using System.Numerics;
using static Game.UtilFunc;

namespace Game;

/// <summary>Plays the animations of the scene one after the other. With each turn, the other character is shown.</summary>
public sealed partial class RoleBgAnimation
{
    const string Turn = "turn";

    // The two idle poses of the characters.
    const string Idle1 = "idle1";
    const string Idle2 = "idle2";

    /// <summary>The number of turns in the first pose. <see cref="rotate2Num"/> counts those in the second.</summary>
    public int rotateNum;
    public int rotate2Num;

    /// <summary>The latest callback for the end of an animation.</summary>
    public Action<bool, string>? PlayAvatarAnimCallBack;

    bool IsSecondShown => swapPlayer1 is { direction: not 0 };

    public void PlaySingleBgAvatar(string name, bool isLoop)
    {
        if (animRender is not { Alive: true } renderer)
            return;
        ShowBackground(renderer);
        renderer.AnimationName = IdleAnimation(name);
        renderer.PlayLoop = isLoop;
    }

    /// <summary>Plays these animations, and removes the played ones from the list. The last animation is repeated.</summary>
    public void PlayBgAvatarAnim(List<string> names, AvatarInfo? avatar, AvatarInfo? previous)
    {
        if (animRender is not { Alive: true } renderer)
        {
            if (names.Contains(Turn))
                AllowRoleChange();
            return;
        }
        ShowBackground(renderer);
        renderer.mLayerSpace = LayerSpace;
        animListDic[renderer] = names;
        PlayBgAvatarAnim(avatar, previous);
    }

    /// <summary>Plays the next animation.</summary>
    public void PlayBgAvatarAnim(AvatarInfo? avatar, AvatarInfo? previous)
    {
        if (animRender is not { Alive: true } renderer
            || !animListDic.TryGetValue(renderer, out var waiting) || waiting.Count == 0)
            return;
        string name = waiting[0];
        bool isFirstPose = waiting.Contains(Idle1);
        if (name == Turn && isFirstPose)
        {
            rotateNum++;
            SwapCharacters(renderer, "turn1", avatar);
        }
        else if (name == Turn && waiting.Contains(Idle2))
        {
            rotate2Num++;
            SwapCharacters(renderer, "turn2", avatar);
        }
        else if (isFirstPose || waiting.Contains(Idle2))
            renderer.AnimationName = IdleAnimation(name);

        if (waiting.Count > 1)
        {
            waiting.RemoveAt(0);
            renderer.PlayLoop = false;
            renderer.Complete = PlayAvatarAnimCallBack = (_, _) =>
            {
                if (name == Turn)
                    EndSwap();
                PlayBgAvatarAnim(avatar, previous);
            };
        }
        else if (avatar != null)
        {
            if (name != Idle2)
                RefreshRoleAvatar(Vector3.Zero, roleScale, avatar);
            renderer.PlayLoop = true;
            renderer.Complete = null;
        }
    }

    /// <summary>The first pose has another animation for the second character.</summary>
    string IdleAnimation(string name) => name == Idle1 && IsSecondShown ? "idle1_2_down" : name + "_down";

    static void ShowBackground(JAnimRender renderer)
    {
        renderer.ClearOverrrideBuild();
        renderer.ClearSymbolOverride();
        renderer.ClearHideSymbols();
        renderer.AddOverrideBuild(Background);
        renderer.SetBuild(Background);
        renderer.SetBank("bg");
    }

    /// <summary>Shows the other character.</summary>
    void SwapCharacters(JAnimRender renderer, string turn, AvatarInfo? avatar)
    {
        bool showSecond = !IsSecondShown;
        renderer.AnimationName = showSecond ? turn + "_down" : turn + "_2_down";
        var (hidden, shown) = showSecond ? (swapPlayer1, swapPlayer2) : (swapPlayer2, swapPlayer1);
        if (hidden == null || shown == null)
            return;
        hidden.direction = 1;
        if (avatar != null)
            GetPlayerObj(shown, showSecond ? "player2" : "player1", Vector3.Zero, roleScale, avatar);
        if (shown.playerRoot is { Alive: true } root)
            root.Active = true;
        shown.direction = 0;
    }

    void EndSwap()
    {
        foreach (var slot in new[] { swapPlayer1, swapPlayer2 })
        {
            if (slot is { direction: 1, playerRoot: { Alive: true } root })
                root.Active = false;
        }
        AllowRoleChange();
    }

    /// <summary>The player can choose another character now.</summary>
    static void AllowRoleChange() => GameEvents.LockRoleChangeOp.Raise(true);
}
