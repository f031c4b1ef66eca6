/*
 * Fills one window with lists, inputs, buttons and a figure, and connects them so that each reacts
 * to the player. OpenWindows creates the window and hands its pane to FillBag, FillRows and
 * Connect. These find their parts by the names of the children in the Gallery package, so a child
 * renamed there must be renamed here too. Dragging goes from an item of the bag through Carry to
 * the drop handler of the target.
 */
using System.Numerics;
using Engine.Scenes;
using Engine.Ui;
using Game;

namespace Play.Scenes;

/// <summary>All kinds of UI objects, to try them out.</summary>
public sealed class Gallery : WindowScene
{
    static readonly string[] itemNames =
    [
        "axe", "pickaxe", "torch", "wood", "stone", "berries", "roast", "rope", "grass", "twigs", "flint", "honey", "seeds",
        "fish", "feather", "gold", "mushroom", "cloth", "key", "map", "carrot", "egg", "bread", "leather",
    ];

    protected override IReadOnlyList<string> Packages => ["Gallery"];

    protected override void OpenWindows()
    {
        // Index 0 puts the ground behind everything else on the root.
        GRoot.Instance.AddChildAt(Ground(), 0);
        var pane = (GComponent)UIPackage.CreateObject("Gallery", "GalleryWnd")!;
        var window = new Engine.Ui.Window { Name = "GalleryWnd", ContentPane = pane };
        window.Show();
        window.CenterOnRoot();
        FillBag(pane);
        FillRows(pane);
        Connect(pane);

        // An object of the scene, shown among the windows.
        var player = new SceneObject("player");
        FigureScene.Animate(player, "player", ActorFaceEnum.FACING_DOWN);
        ((GGraph)pane.GetChild("figure")!).ShowSceneObject(player, new Vector3(40, 76, 0), new Vector3(19));
    }

    static void FillBag(GComponent pane)
    {
        var bag = (GList)pane.GetChild("bag")!;
        // A virtual list uses the same item object for different indexes. Each property is
        // therefore assigned every time, also when empty, and Set replaces the handler where Add
        // would collect several.
        bag.ItemRenderer = (index, item) =>
        {
            string thing = itemNames[index % itemNames.Length];
            // Slot 11 holds honey, 11 * 7 % 40 = 37 pieces. Slots 28 to 30 of every 31 are empty,
            // and a count of 0 or 1 is not shown.
            int count = index * 7 % 40;
            item.Icon = index % 31 > 27 ? "" : $"ui://Resources/{thing}";
            item.Text = item.Icon.Length > 0 && count > 1 ? count.ToString() : "";
            item.Data = item.Icon;
            item.Draggable = item.Icon.Length > 0;
            item.On(UIEvent.DragStart).Set(Carry);
        };
        bag.SetVirtual();
        bag.NumItems = 10_000;
        bag.SelectedIndex = 11;

        var target = pane.GetChild("target")!;
        // The cast relies on Carry, which passes the icon's address to DragDrop.Start as a string.
        target.On(UIEvent.Drop).Add(context => target.Icon = (string)context.Data!);
    }

    /// <summary>
    /// Lets an item's image follow the pointer to the free place below the bag, while the slot stays where it is.
    /// </summary>
    static void Carry(EventContext context)
    {
        // Cancels the slot's own drag, so that only the one started below remains.
        context.PreventDefault();
        var slot = (GObject)context.Sender!;
        DragDrop.Start(slot, slot.Icon, slot.Icon);
    }

    static void FillRows(GComponent pane)
    {
        var rows = (GList)pane.GetChild("rows")!;
        rows.ItemRenderer = (index, item) => item.Text = $"{index + 1:N0}. {itemNames[index % itemNames.Length]}";
        rows.SetVirtual();
        rows.NumItems = 10_000;
        rows.SelectedIndex = 2;
    }

    static void Connect(GComponent pane)
    {
        var story = pane.GetChild("story")!;
        pane.GetChild("name")!.Text = "wren";
        pane.GetChild("password")!.Text = "a secret";
        pane.GetChild("link")!.On(UIEvent.ClickLink).Add(_ => story.Text = "Think of a [b]fire[/b], and of [b]bread[/b].");
        story.On(UIEvent.ClickLink).Add(context => story.Text = $"The way to the [b]{context.Data}[/b] is long.");
        // The slider's value is copied without scaling, so both need the same range to look alike.
        pane.GetChild("music")!.On(UIEvent.Changed).Add(context =>
            ((GProgressBar)pane.GetChild("health")!).Value = ((GSlider)context.Sender!).Value);
        pane.GetChild("sort")!.OnClick.Add(_ => pane.GetTransition("bounce")!.Play());
        pane.GetChild("ask")!.OnClick.Add(_ => Ask(pane));
        pane.GetChild("wait")!.OnClick.Add(_ =>
        {
            GRoot.Instance.ShowModalWait("Almost there…");
            // The player has no button to end the wait, so a timer does it after 1.5 seconds.
            GTween.DelayedCall(1.5f, _ => GRoot.Instance.CloseModalWait());
        });
    }

    /// <summary>Blurs everything behind the question until it is answered.</summary>
    static void Ask(GComponent behind)
    {
        behind.DisplayObject.BlurSize = 0.12f;
        var pane = (GComponent)UIPackage.CreateObject("Gallery", "AskWnd")!;
        var window = new Engine.Ui.Window { Name = "AskWnd", ContentPane = pane, Modal = true };
        // Tied to the window's removal and not to the two buttons, so that the blur also ends if
        // the window is closed in another way.
        window.On(UIEvent.RemovedFromStage).Add(_ => behind.DisplayObject.BlurSize = 0);
        pane.GetChild("no")!.OnClick.Add(_ => window.Hide());
        pane.GetChild("yes")!.OnClick.Add(_ => window.Hide());
        window.Show();
        window.CenterOnRoot();
    }
}
