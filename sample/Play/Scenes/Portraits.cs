using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Ui;
using Game;

namespace Play.Scenes;

/// <summary>Figures in windows: one who was dressed, with a bird on the head, and the box in which things are won.</summary>
public sealed class Portraits : WindowScene
{
    protected override void OpenWindows()
    {
        var wren = Stand(0, "player", "player", 98);
        UtilFunc.ChangeRoleAvatar(wren.Shown.Get<JAnimRender>(), new UtilFunc.AvatarInfo(1)
        {
            Avatar = { [1] = 12, [7] = 72 },
            AvatarColor = { [1] = FigureScene.Hair("#c8593c") },
        });
        UtilFunc.PlayAni(wren.Shown, "idle_loop", isLoop: true);
        UtilFunc.UIAvatarAttachObj(Bird(), wren.Shown, wren, "hat", new Vector3(0, 0.84f, 0));

        (string Animation, string Icon)[] boxes = [("closed_loop", ""), ("open", "acorn"), ("opened_loop", "gem")];
        for (int i = 0; i < boxes.Length; i++)
        {
            var box = Stand(i + 1, "box_shop_victorian", "box_shared", 94);
            UtilFunc.OpenBoxAni(box.Shown, boxes[i].Animation, boxes[i].Animation.EndsWith("_loop"), boxes[i].Icon);
        }
    }

    /// <summary>Shows a figure on a card of its own.</summary>
    static SceneDisplay Stand(int place, string build, string bank, float scale)
    {
        var card = new GGraph { X = 30 + 310 * place, Y = 80, Size = new Vector2(290, 560) };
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
