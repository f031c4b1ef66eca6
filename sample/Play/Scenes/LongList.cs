/*
 * Fills a scrolling board with numbered rows and adds two buttons that scroll to its ends.
 * Board.OnWake gives the renderer a cell size, an inactive Row as the model and then the strings.
 * Each Row gets its string with GetData in OnRenderer.
 */
using System.Numerics;
using Engine.Kit;
using Engine.Scenes;
using Game;

namespace Play.Scenes;

/// <summary>A virtual list of a thousand rows. Only the visible ones have a scene object.</summary>
public sealed class LongList : ToolScene<LongList.Board>
{
    public sealed class Board : UIBase
    {
        const int Rows = 1000;
        const float ScrollSeconds = 1;

        protected override void OnWake()
        {
            Object.GetOrAdd<Panel>();
            var scroll = AddControl<ScrollList>("List", 600, 600);
            var list = new SceneObject("Content", scroll.Transform).Add<DynamicInfinityListRenderer>();
            (list.cellSize, list.spacingSize) = (new Vector2(580, 48), new Vector2(0, 8));
            list.renderGO = new SceneObject("Row") { Active = false };
            list.renderGO.Add<Row>();
            list.InitRendererList();
            list.SetDataProvider([.. Enumerable.Range(1, Rows).Select(number => $"Row {number}")]);
            AddButton("First", () => list.LocateRenderItemAtIndex(0, ScrollSeconds));
            // Indexes start at 0 but the captions at 1, so index 999 is "Row 1000".
            AddButton("Last", () => list.LocateRenderItemAtIndex(Rows - 1, ScrollSeconds));
        }
    }

    public sealed class Row : DynamicInfinityItem
    {
        Label text = null!;

        protected override void OnWake()
        {
            Object.GetOrAdd<Panel>().Paint(KitColors.Oat, KitColors.Ink, edgeWidth: 2, radius: 8);
            text = Object.GetOrAdd<Label>();
        }

        /// <summary>
        /// A row object can get other data while the list scrolls, so the text is set here and not
        /// in OnWake.
        /// </summary>
        protected override void OnRenderer() => text.Text = GetData<string>();
    }
}
