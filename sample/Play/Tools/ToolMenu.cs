using System.Numerics;
using Engine;
using Engine.Kit;
using Engine.Scenes;
using Engine.Text;
using Play.Scenes;
using Scenes;

namespace Play.Tools;

/// <summary>All that helps makers and testers, to choose from.</summary>
public sealed class ToolMenu : TestScene
{
    const int Rows = 6;

    static readonly (string Caption, Func<TestScene> Open)[] tools =
    [
        ("Dungeons", () => new DungeonTool()),
        ("Ground", () => new WorldTool()),
        ("Walk", () => new OwnMap()),
        ("Lists", () => new ListTool()),
        ("Graph", () => new GraphTool()),
        ("Chat", () => new ChatDemo()),
        ("Word filter", () => new WordDemo()),
        ("Assets", () => new LoaderDemo()),
        ("Units", () => new UnitProbe()),
        ("Long list", () => new LongList()),
        ("Effects on texts", () => new MeshEffects()),
    ];

    /// <summary>What is to be opened in place of the menu.</summary>
    public TestScene? Chosen { get; private set; }

    protected override void Build()
    {
        Fonts.Default = "Averia Serif GWF";
        var board = new SceneObject("Board");
        board.Add<Panel>().Paint(KitColors.Earth);
        for (int i = 0; i < tools.Length; i++)
        {
            var (caption, open) = tools[i];
            var button = new SceneObject(caption, board.Transform).Add<Button>();
            var place = new Vector2(i / Rows * 360 - 180, 130 + i % Rows * 76);
            button.Object.Get<Area>()!.Place(new Vector2(0.5f, 0), new Vector2(320, 56), place);
            button.Caption = caption;
            button.Clicked += () =>
            {
                Chosen = open();
                GameLoop.Quit();
            };
        }
    }
}
