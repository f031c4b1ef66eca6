/*
 * Shows two columns of buttons, one for each tool or test scene. Build lays them out from the
 * table of captions and factories. A click creates the scene, keeps it in Chosen and ends the game
 * loop, so whoever ran the menu can open that scene next; Chosen stays null if no button was
 * clicked.
 */
using System.Numerics;
using Engine;
using Engine.Kit;
using Engine.Scenes;
using Engine.Text;
using Play.Scenes;
using Scenes;

namespace Play.Tools;

/// <summary>A menu of all tools for authors and testers.</summary>
public sealed class ToolMenu : TestScene
{
    /// <summary>The left column is for authors, the right one for testers.</summary>
    static readonly (string Caption, Func<TestScene> Open)[][] columns =
    [
        [
            ("Dungeons", () => new DungeonTool()),
            ("Ground", () => new WorldTool()),
            ("Walk", () => new OwnMap()),
            ("Lists", () => new ListTool()),
            ("Graph", () => new GraphTool()),
        ],
        [
            ("Chat", () => new ChatDemo()),
            ("Word filter", () => new WordDemo()),
            ("Assets", () => new LoaderDemo()),
            ("Units", () => new UnitProbe()),
            ("Long list", () => new LongList()),
            ("Effects on texts", () => new MeshEffects()),
            ("Screen of a template", () => new TestScreen()),
        ],
    ];

    /// <summary>The scene to open instead of the menu.</summary>
    public TestScene? Chosen { get; private set; }

    protected override void Build()
    {
        Fonts.Default = "Averia Serif GWF";
        var board = new SceneObject("Board");
        board.Add<Panel>().Paint(KitColors.Earth);
        for (int x = 0; x < columns.Length; x++)
        {
            // The two columns are centred at -180 and 180, symmetrical to the middle of the board.
            // Rows start at 96 and are 76 apart, which leaves 20 between buttons 56 high.
            for (int y = 0; y < columns[x].Length; y++)
                AddButton(board.Transform, columns[x][y], new Vector2(360 * x - 180, 96 + 76 * y));
        }
    }

    void AddButton(Transform board, (string Caption, Func<TestScene> Open) tool, Vector2 position)
    {
        var button = new SceneObject(tool.Caption, board).Add<Button>();
        button.Object.Get<Area>()!.Place(new Vector2(0.5f, 0), new Vector2(320, 56), position);
        button.Caption = tool.Caption;
        button.Clicked += () =>
        {
            // The scene is created on the click, not with the menu, and is stored before the loop
            // is told to quit.
            Chosen = tool.Open();
            GameLoop.Quit();
        };
    }
}
