using System.Numerics;
using Engine.Display;
using Engine.Scenes;
using Tovrin;
using static Game.UtilFunc;

namespace Game;

/// <summary>The animated scene for creating or choosing a character. Scripts select the character and the animations.</summary>
[ForScripts]
public sealed partial class RoleBgAnimation : GKSingleton<RoleBgAnimation>
{
    const string Background = "create_character";
    const string Effect = "create_character_fx";
    const float LayerSpace = 0.2f;

    static readonly string[] characterBuilds = ["player_emotesxl", "player_emotes", "player_emotes_character", "player_turn"];

    public static JAnimRender? animRender;

    public SceneObject? bgAnimationGO;
    public PlayerRotation? swapPlayer1;
    public PlayerRotation? swapPlayer2;
    public SceneObject? effectGo;

    /// <summary>An object of the scripts, which is hidden when a character is shown.</summary>
    public SceneObject? roleGoDown;

    // For scripts.
    public bool isCreateWndBack;
    public Vector3 rolePosition;

    public Vector3 roleScale = new(0.7f);

    // The depths of the background and of the character. The first two are for a square screen, and are multiplied by the aspect ratio.
    public float bg_Para = -1.81f;
    public float role_Para_1 = -1.803f;
    public float role_delta_1 = -0.4f;

    public float aspectRatio;

    public SceneObject? RoleGoUp { get; set; }

    /// <summary>The character that is shown.</summary>
    public SceneObject? GetPlayer => (swapPlayer1?.direction == 0 ? swapPlayer1 : swapPlayer2)?.playerObj;

    public void SetCameraPara()
    {
        if (Camera.Main is not { } camera)
            return;
        camera.Orthographic = true;
        camera.CullingMask = -1;
        camera.OrthographicSize = 4.75f - 0.56f * Screen.Width / Screen.Height;
    }

    /// <summary>Creates the scene, or the parts of it that were destroyed with an earlier scene.</summary>
    public void InitBGAnimationPara(float x, float y, float z, float scaleX, float scaleY, float scaleZ)
    {
        SetCameraPara();
        aspectRatio = (float)Screen.Width / Screen.Height;
        if (bgAnimationGO is not { Alive: true })
            bgAnimationGO = NewFigure(Background, Background);
        bgAnimationGO.Transform.Position = new Vector3(x, y, bg_Para * aspectRatio);
        bgAnimationGO.Transform.LocalScale = new Vector3(scaleX, scaleY, scaleZ);
        if (animRender is not { Alive: true })
            animRender = bgAnimationGO.Get<JAnimRender>();
        if (swapPlayer1?.playerRoot is not { Alive: true })
            swapPlayer1 = NewSlot("prefabRoot1", "swap_player1", direction: 0);
        if (swapPlayer2?.playerRoot is not { Alive: true })
            swapPlayer2 = NewSlot("prefabRoot2", "swap_player2", direction: 1);
        bool secondInFront = swapPlayer1.direction != 0;
        swapPlayer1.playerRoot!.Active = !secondInFront;
        swapPlayer2.playerRoot!.Active = secondInFront;
        if (World.Find("bg") is { } staticBackground)
            staticBackground.Active = false;
    }

    /// <summary>Finds or creates a child object of the background, and makes it follow symbols of the background.</summary>
    public SceneObject? AttachPlayerToBgAnimation(string name, string symbols, float x, float y, float z)
    {
        if (bgAnimationGO is not { Alive: true } background)
            return null;
        var child = background.Transform.Find(name)?.Object ?? new SceneObject(name, background.Transform);
        var pin = child.GetOrAdd<JAnimRenderAttachSymbols>();
        pin.mOffset = new Vector3(x, y, z);
        pin.Symbols = symbols;
        pin.Enabled = true;
        return child;
    }

    /// <summary>Changes the avatar of the character with that name, or creates the character.</summary>
    /// <param name="position">Has no effect.</param>
    public void GetPlayerObj(PlayerRotation slot, string name, Vector3 position, Vector3 scale, AvatarInfo avatar)
    {
        if (slot.playerRoot is not { Alive: true } root)
            return;
        var renderer = root.Transform.Find(name)?.Object.Get<JAnimRender>();
        if (renderer != null)
            SetAvatar(renderer, avatar);
        else
            renderer = NewCharacter(slot, root, name, avatar);
        renderer.mLayerSpace = LayerSpace;
        renderer.Transform.LocalPosition = Vector3.Zero;
        renderer.Transform.LocalScale = scale;
        renderer.SetBuild("player_nude");
        renderer.SetBank("halvek");
    }

    /// <param name="modId">-1 for the player's character with its current outfit; otherwise, a character with its default outfit.</param>
    public AvatarInfo ToAvatarInfo(Role_Base_Info role, int modId)
    {
        if (roleGoDown is { Alive: true })
            roleGoDown.Active = false;
        return modId == -1 ? new AvatarInfo(role) : new AvatarInfo(modId);
    }

    /// <param name="position">Has no effect.</param>
    public void RefreshRoleAvatar(Vector3 position, Vector3 scale, AvatarInfo avatar)
    {
        if (swapPlayer1 == null || swapPlayer2 == null)
            return;
        if (swapPlayer1.direction != 0)
            GetPlayerObj(swapPlayer2, "player2", position, scale, avatar);
        else
            GetPlayerObj(swapPlayer1, "player1", position, scale, avatar);
    }

    public void PlayAnimOfChangeSex(float x, float y, float z)
    {
        if (effectGo is not { Alive: true })
        {
            effectGo = NewFigure(Effect, "effectGo");
            effectGo.Get<JAnimRender>()!.SetBank(Effect);
        }
        effectGo.Transform.Position = new Vector3(x, y, role_Para_1 * aspectRatio + role_delta_1 - 0.1f);
        effectGo.Transform.LocalScale = roleScale;
        var renderer = effectGo.Get<JAnimRender>()!;
        renderer.mLayerSpace = LayerSpace;
        renderer.PlayLoop = false;
        renderer.AnimationName = "fx_down";
    }

    /// <summary>Does nothing unless scripts replace it.</summary>
    public void UpdataBgPosition(Vector3 position) { }

    PlayerRotation NewSlot(string name, string symbol, int direction) =>
        new() { playerRoot = AttachPlayerToBgAnimation(name, symbol, 0, 0, 0), direction = direction };

    static JAnimRender NewCharacter(PlayerRotation slot, SceneObject root, string name, AvatarInfo avatar)
    {
        slot.playerObj = NewFigure("player_idles", name);
        slot.playerObj.Transform.SetParent(root.Transform, keepWorldPlace: false);
        var renderer = slot.playerObj.Get<JAnimRender>()!;
        SetAvatar(renderer, avatar);
        renderer.Play(DBManager.Getinstance().GetResmainroleinfo(avatar.ModId)?.ActionName ?? "");
        root.Get<JAnimRenderAttachSymbols>()!.jRender = renderer;
        return renderer;
    }

    /// <summary>Changes the avatar. This removes the images for the animations, so they are added again.</summary>
    static void SetAvatar(JAnimRender renderer, AvatarInfo avatar)
    {
        ChangeRoleAvatar(renderer, avatar);
        foreach (string build in characterBuilds)
            renderer.AddOverrideBuild(build);
    }

    /// <summary>Creates a figure that is loaded synchronously, and isn't affected by the light of the world.</summary>
    static SceneObject NewFigure(string asset, string name)
    {
        var figure = new SceneObject(name);
        var renderer = figure.Add<JAnimRender>();
        renderer.BLoadAsync = false;
        renderer.NoLight = true;
        renderer.SetBuild(asset);
        return figure;
    }
}
