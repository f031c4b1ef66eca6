using System.Numerics;
using static Game.UtilFunc;

namespace Game;

/// <summary>What the scene plays, one animation after the other. With each turn the two characters change places.</summary>
public sealed partial class RoleBgAnimation
{
    const string Turn = "turn";

    // The two poses in which characters stand.
    const string Idle1 = "idle1";
    const string Idle2 = "idle2";

    /// <summary>Turns so far in the first pose, and in the second.</summary>
    public int rotateNum;
    public int rotate2Num;

    /// <summary>What was last to happen at an animation's end.</summary>
    public Action<bool, string>? PlayAvatarAnimCallBack;

    bool SecondInFront => swapPlayer1 is { direction: not 0 };

    public void PlaySingleBgAvatar(string name, bool isLoop)
    {
        if (animRender is not { Alive: true } renderer)
            return;
        ShowBackground(renderer);
        renderer.AnimationName = Standing(name);
        renderer.PlayLoop = isLoop;
    }

    /// <summary>Plays these, of which the last goes on. The list is used up.</summary>
    public void PlayBgAvatarAnim(List<string> names, AvatarInfo? avatar, AvatarInfo? previous)
    {
        if (animRender is not { Alive: true } renderer)
        {
            if (names.Contains(Turn))
                AllowChange();
            return;
        }
        ShowBackground(renderer);
        renderer.mLayerSpace = LayerSpace;
        animListDic[renderer] = names;
        PlayBgAvatarAnim(avatar, previous);
    }

    /// <summary>Plays what comes next.</summary>
    public void PlayBgAvatarAnim(AvatarInfo? avatar, AvatarInfo? previous)
    {
        if (animRender is not { Alive: true } renderer
            || !animListDic.TryGetValue(renderer, out var waiting) || waiting.Count == 0)
            return;
        string name = waiting[0];
        bool first = waiting.Contains(Idle1);
        if (name == Turn && first)
        {
            rotateNum++;
            TurnRound(renderer, "turn1", avatar);
        }
        else if (name == Turn && waiting.Contains(Idle2))
        {
            rotate2Num++;
            TurnRound(renderer, "turn2", avatar);
        }
        else if (first || waiting.Contains(Idle2))
            renderer.AnimationName = Standing(name);

        if (waiting.Count > 1)
        {
            waiting.RemoveAt(0);
            renderer.PlayLoop = false;
            renderer.Complete = PlayAvatarAnimCallBack = (_, _) =>
            {
                if (name == Turn)
                    EndTurn();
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

    /// <summary>The first pose looks otherwise with the second character in front.</summary>
    string Standing(string name) => name == Idle1 && SecondInFront ? "idle1_2_down" : name + "_down";

    static void ShowBackground(JAnimRender renderer)
    {
        renderer.ClearOverrrideBuild();
        renderer.ClearSymbolOverride();
        renderer.ClearHideSymbols();
        renderer.AddOverrideBuild(Background);
        renderer.SetBuild(Background);
        renderer.SetBank("bg");
    }

    /// <summary>Whoever waits comes, whatever pose the last turn was in.</summary>
    void TurnRound(JAnimRender renderer, string turn, AvatarInfo? avatar)
    {
        bool secondComes = !SecondInFront;
        renderer.AnimationName = secondComes ? turn + "_down" : turn + "_2_down";
        var (goes, comes) = secondComes ? (swapPlayer1, swapPlayer2) : (swapPlayer2, swapPlayer1);
        if (goes == null || comes == null)
            return;
        goes.direction = 1;
        if (avatar != null)
            GetPlayerObj(comes, secondComes ? "player2" : "player1", Vector3.Zero, roleScale, avatar);
        if (comes.playerRoot is { Alive: true } root)
            root.Active = true;
        comes.direction = 0;
    }

    void EndTurn()
    {
        foreach (var slot in new[] { swapPlayer1, swapPlayer2 })
        {
            if (slot is { direction: 1, playerRoot: { Alive: true } root })
                root.Active = false;
        }
        AllowChange();
    }

    /// <summary>From now on the player may choose another role.</summary>
    static void AllowChange() => GameEvents.LockRoleChangeOp.Raise(true);
}
