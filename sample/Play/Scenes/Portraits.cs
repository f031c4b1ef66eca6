using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Ui;
using Game;

namespace Play.Scenes;

/// <summary>Figures in windows: a character in two looks, one of them with a bird on the head, and boxes with rewards.</summary>
public sealed class Portraits : WindowScene
{
    protected override void OpenWindows()
    {
        var wren = Role(0, hat: 0, hair: "#c8593c");
        UtilFunc.UIAvatarAttachObj(Bird(), wren.Shown, wren, "hat", new Vector3(0, 0.84f, 0));
        Role(1, hat: 63, hair: "#6a4a34");
        Box(2, "open", "acorn");
        Box(3, "opened_loop", "gem");
        Icon(new UtilFunc.AvatarInfo(1) { AvatarColor = { [1] = FigureScene.HairColor("#c8593c") } });
    }

    static SceneDisplay Role(int index, int hat, string hair)
    {
        var role = Stand(index, "player", "player", scale: 98);

        // The ids of the hair, the hat and the clothes, by type of part. The table Resavatarpart contains both.
        UtilFunc.ChangeRoleAvatar(role.Shown.Get<JAnimRender>(), new UtilFunc.AvatarInfo(1)
        {
            Avatar = { [1] = 12, [6] = hat, [7] = 72 },
            AvatarColor = { [1] = FigureScene.HairColor(hair) },
        });
        UtilFunc.PlayAni(role.Shown, "idle_loop", isLoop: true);
        return role;
    }

    /// <summary>Shows a character as in lists of players.</summary>
    static void Icon(UtilFunc.AvatarInfo role) => Render3DImg.GetRoleIconByKey(role.ToIcon(), static portrait =>
        GRoot.Instance.AddChild(new GLoader { X = 731, Y = 130, Size = new Vector2(128), Texture = new UITexture(portrait) }));

    static void Box(int index, string animation, string icon)
    {
        var box = Stand(index, "box_shop_victorian", "box_shared", scale: 94);
        UtilFunc.OpenBoxAni(box.Shown, animation, animation.EndsWith("_loop"), icon);
    }

    /// <summary>Shows a figure on its own card.</summary>
    static SceneDisplay Stand(int index, string build, string bank, float scale)
    {
        var card = new GGraph { X = 30 + 310 * index, Y = 80, Size = new Vector2(290, 560) };
        card.DrawRect(6, new Color(0.23f, 0.16f, 0.15f), new Color(0.93f, 0.86f, 0.72f), radius: 24);
        GRoot.Instance.AddChild(card);
        var figure = new SceneObject(build);
        UtilFunc.CreateJAnirender(figure, build, bank);
        card.ShowSceneObject(figure, new Vector3(145, 500, 0), new Vector3(scale));
        return card.Wrapper!;
    }

    static SceneObject Bird()
    {
        var perch = new SceneObject("perch");
        var bird = new SceneObject("barleytail", perch.Transform);
        bird.Transform.LocalScale = new Vector3(0.5f);
        UtilFunc.CreateJAnirender(bird, "barleytail", "barleytail");
        UtilFunc.PlayAni(bird, "idle_loop", isLoop: true);
        return perch;
    }
}
