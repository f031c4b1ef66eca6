/*
 * Places objects straight on the root at fixed coordinates, without a window around them. Add
 * creates those that come from a package, while the small images, the ellipse and the tree are
 * built in code. Both chat lists are filled by FillChat and share their texts with the speech
 * bubbles.
 */
using System.Numerics;
using Engine.Graphics;
using Engine.Ui;

namespace Play.Scenes;

/// <summary>
/// Objects that are as large as their text, lists that grow from the bottom, round maps, and images at small sizes.
/// </summary>
public sealed class Growing : WindowScene
{
    static readonly string[] words =
    [
        "Hello!", "Has anybody seen my axe?", "It lies by the old well, where the path turns to the rocks. I left it there after the rain.",
        "[color=#9c3f30]Mirabel[/color] has found honey.", "Thanks!",
    ];

    protected override IReadOnlyList<string> Packages => ["MainWnd", "Friends", "Map"];

    protected override void OpenWindows()
    {
        GRoot.Instance.AddChild(Ground());
        // The first three texts get longer from one to the next, so the bubbles show three
        // different sizes side by side.
        for (int i = 0; i < 3; i++)
            Add("MainWnd", "Speech", 40 + i * 250, 20).Text = words[i];
        Add("Common", "ItemTip", 800, 20).Text = "Axe";
        // The tip's own text and that of its child "text" are set separately: a title and a
        // description of two lines.
        var tip = Add("Common", "ItemTip", 800, 200);
        (tip.Text, tip.GetChild("text")!.Text) = ("Axe", "[b]Fells trees.[/b]\nGets blunt with time, and has to be ground on a stone.");

        var friends = Add("Friends", "FriendsWnd", 20, 180);
        friends.SetScale(0.6f, 0.6f);
        // 40 lines repeat the five texts eight times. The small chat below gets only the first
        // three.
        FillChat((GList)friends.GetChild("lines")!, 40);
        FillChat((GList)Add("MainWnd", "MiniChat", 700, 400).GetChild("lines")!, 3);

        var map = Add("MainWnd", "Minimap", 1100, 20);
        ((GLoader)map.GetChild("land")!).Url = "ui://Common/panel-small";
        for (int i = 0; i < 6; i++)
        {
            // The sizes go from 32 down to 12 in steps of 4, but the distance stays 24, so the
            // first two images overlap their right neighbours.
            var small = new GLoader { Url = "ui://Resources/axe", Fill = LoaderFill.Fit, XY = new Vector2(1100 + i * 24, 200) };
            small.SetSize(32 - i * 4, 32 - i * 4);
            GRoot.Instance.AddChild(small);
        }
        var ellipse = new GGraph { XY = new Vector2(1100, 250) };
        ellipse.SetSize(120, 80);
        ellipse.DrawEllipse(new Color(0.9f, 0.85f, 0.7f), 6, new Color(0.23f, 0.16f, 0.15f));
        GRoot.Instance.AddChild(ellipse);
        AddTree();
    }

    /// <summary>Adds a tree, with a menu beside one of its rows.</summary>
    static void AddTree()
    {
        var tree = new GTree { DefaultItem = "ui://Common/TreeRow", XY = new Vector2(1050, 360) };
        tree.SetSize(210, 200);
        foreach (string kind in (string[])["Tools", "Food"])
        {
            var folder = tree.RootNode.AddChild(new GTreeNode { Text = kind, Expanded = kind == "Tools" });
            foreach (string thing in (string[])["Old", "New"])
                folder.AddChild(new GTreeNode { Text = $"{thing} {kind.ToLowerInvariant()}" });
        }
        GRoot.Instance.AddChild(tree);
        // Selects "New tools". Its folder is the one that starts expanded, so the selected row can
        // be seen.
        tree.SelectedNode = tree.RootNode.Children[0].Children[1];

        var menu = new PopupMenu();
        menu.AddItem("Take");
        menu.AddItem("Throw away").Grayed = true;
        // With Tools open and Food closed, the rows are Tools, Old tools, New tools and Food, so
        // index 3 is Food. Changing which folder is expanded moves the menu to another row.
        menu.Show(tree.GetChildAt(3));
    }

    static void FillChat(GList lines, int count)
    {
        // Set before NumItems, so that the renderer is there when the list needs its rows. The
        // remainder lets any count work with the five texts.
        lines.ItemRenderer = static (index, line) => line.Text = words[index % words.Length];
        lines.SetVirtual();
        lines.NumItems = count;
    }

    /// <summary>
    /// Returns the object after it is on the root, so that callers can still change its text, scale
    /// or children. The name must belong to a component, or the cast fails.
    /// </summary>
    static GComponent Add(string package, string name, float x, float y)
    {
        var added = (GComponent)UIPackage.CreateObject(package, name)!;
        added.XY = new Vector2(x, y);
        GRoot.Instance.AddChild(added);
        return added;
    }
}
