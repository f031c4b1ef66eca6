using System.Numerics;
using Engine.Display;
using Engine.Scenes;
using Tovrin;
using static Game.UtilFunc;

namespace Game;

/// <summary>The animated scene in which a role is made or chosen: scripts say who stands there and what is played.</summary>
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

    /// <summary>Something of the scripts' own that gives way to the characters.</summary>
    public SceneObject? roleGoDown;

    // For scripts.
    public bool isCreateWndBack;
    public Vector3 rolePosition;

    public Vector3 roleScale = new(0.7f);

    // How far away things are, on a screen as wide as high.
    public float bg_Para = -1.81f;
    public float role_Para_1 = -1.803f;
    public float role_delta_1 = -0.4f;

    public float aspectRatio;

    /// <summary>For scripts.</summary>
    public SceneObject? RoleGoUp { get; set; }

    /// <summary>The character that faces the player.</summary>
    public SceneObject? GetPlayer => (swapPlayer1?.direction == 0 ? swapPlayer1 : swapPlayer2)?.playerObj;

    public void SetCameraPara()
    {
        if (Camera.Main is not { } camera)
            return;
        camera.Orthographic = true;
        camera.CullingMask = -1;
        camera.OrthographicSize = 4.75f - 0.56f * Screen.Width / Screen.Height;
    }

    /// <summary>Sets the scene up, or mends what has gone with an earlier one.</summary>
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
        if (World.Find("bg") is { } plain)
            plain.Active = false;
    }

    /// <summary>Gives the background a child that follows some of its symbols.</summary>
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

    /// <summary>Dresses the character of that name, who is made if there is none.</summary>
    public void GetPlayerObj(PlayerRotation slot, string name, Vector3 position, Vector3 scale, AvatarInfo avatar)
    {
        if (slot.playerRoot is not { Alive: true } root)
            return;
        var renderer = root.Transform.Find(name)?.Object.Get<JAnimRender>();
        if (renderer != null)
            Dress(renderer, avatar);
        else
            renderer = NewCharacter(slot, root, name, avatar);
        renderer.mLayerSpace = LayerSpace;
        renderer.Transform.LocalPosition = Vector3.Zero;
        renderer.Transform.LocalScale = scale;
        renderer.SetBuild("player_nude");
        renderer.SetBank("halvek");
    }

    /// <param name="modId">-1 stands for the role as its player has dressed it, others for a role as it looks by default.</param>
    public AvatarInfo ToAvatarInfo(Role_Base_Info role, int modId)
    {
        if (roleGoDown is { Alive: true })
            roleGoDown.Active = false;
        return modId == -1 ? new AvatarInfo(role) : new AvatarInfo(modId);
    }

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

    /// <summary>For scripts, which put their own in its place.</summary>
    public void UpdataBgPosition(Vector3 position) { }

    PlayerRotation NewSlot(string name, string symbol, int direction) =>
        new() { playerRoot = AttachPlayerToBgAnimation(name, symbol, 0, 0, 0), direction = direction };

    static JAnimRender NewCharacter(PlayerRotation slot, SceneObject root, string name, AvatarInfo avatar)
    {
        slot.playerObj = NewFigure("player_idles", name);
        slot.playerObj.Transform.SetParent(root.Transform, keepWorldPlace: false);
        var renderer = slot.playerObj.Get<JAnimRender>()!;
        Dress(renderer, avatar);
        renderer.Play(DBManager.Getinstance().GetResmainroleinfo(avatar.ModId)?.ActionName ?? "");
        root.Get<JAnimRenderAttachSymbols>()!.jRender = renderer;
        return renderer;
    }

    /// <summary>What the characters' own animations show besides is taken off with the clothes.</summary>
    static void Dress(JAnimRender renderer, AvatarInfo avatar)
    {
        ChangeRoleAvatar(renderer, avatar);
        foreach (string build in characterBuilds)
            renderer.AddOverrideBuild(build);
    }

    /// <summary>Loaded at once, and without the world's light.</summary>
    static SceneObject NewFigure(string asset, string name)
    {
        var made = new SceneObject(name);
        var renderer = made.Add<JAnimRender>();
        renderer.BLoadAsync = false;
        renderer.NoLight = true;
        renderer.SetBuild(asset);
        return made;
    }
}
