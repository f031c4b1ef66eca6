using System.Numerics;
using Engine.Scenes;
using Engine.Ui;
using Game;

namespace Play.Scenes;

/// <summary>The scene in which players create a character, and beside it the effect that hides the character during changes.</summary>
public sealed class SmallWorld : WindowScene
{
    protected override void OpenWindows()
    {
        // The first role's default look, except for these parts. Each has a type and an id, see the table Resavatarpart.
        var look = new UtilFunc.AvatarInfo(1)
        {
            Avatar = { [1] = 12, [6] = 62, [7] = 72 },
            AvatarColor = { [1] = FigureScene.HairColor("#c8593c") },
        };
        var scene = RoleBgAnimation.Instance;
        scene.roleScale = Vector3.One;
        scene.InitBGAnimationPara(0, 0, 0, scaleX: 1, scaleY: 1, scaleZ: 1);
        scene.RefreshRoleAvatar(Vector3.Zero, scene.roleScale, look);
        scene.PlayBgAvatarAnim(["idle2"], look, previous: null);
        scene.PlayAnimOfChangeSex(x: 0, y: 0, z: 0);
        Show(scene.bgAnimationGO!, 380);
        Show(scene.effectGo!, 1000);
    }

    static void Show(SceneObject shown, float x)
    {
        var graph = new GGraph { Size = GRoot.Instance.Size };
        GRoot.Instance.AddChild(graph);
        graph.ShowSceneObject(shown, new Vector3(x, 520, 0), new Vector3(94));
    }
}
