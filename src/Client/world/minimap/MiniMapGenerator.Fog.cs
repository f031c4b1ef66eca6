using System.Numerics;
using Engine.Display;
using Engine.Graphics;
using Engine.Ui;

namespace Game;

/// <summary>Unexplored land is covered. Each tile has a value for how opaque its cover is.</summary>
public partial class MiniMapGenerator
{
    /// <summary>The player's range of sight, in tiles.</summary>
    const int Sight = 8;

    /// <summary>The opacity of the cover by the distance from the player, in tiles along x and y.</summary>
    static readonly byte[,] brush = MakeBrush();

    readonly byte[] changedPixels = new byte[(2 * Sight + 1) * (2 * Sight + 1)];
    byte[] coverPixels = [];
    bool[]? reachedCells;

    /// <summary>One pixel for each tile: how opaque the cover is there.</summary>
    Texture? cover;

    /// <summary>The drawing of the cover that windows show.</summary>
    Texture? fog;
    Material? fogPen;

    /// <summary>The cover above <see cref="MinimapTex"/>.</summary>
    public UITexture MinimapFogTex { get; } = new(null);

    /// <summary>The explored part of the walkable tiles, from 0 to 1.</summary>
    public float Known
    {
        get
        {
            if (Grid is not { } grid || reachedCells == null)
                return 0;
            int explored = 0;
            int all = 0;
            for (int y = 0; y < grid.MapHeight; y++)
            {
                for (int x = 0; x < grid.MapWidth; x++)
                {
                    if (grid.GetTileInfo(x, y).value is GROUND.IMPASSABLE or >= GROUND.OCEAN_COASTAL)
                        continue;
                    all++;
                    if (IsSeen(x - grid.OffsetX, y - grid.OffsetY))
                        explored++;
                }
            }
            return all == 0 ? 1 : (float)explored / all;
        }
    }

    /// <summary>Whether the player has explored the cell. Cells are counted from the world's origin, tiles from the map's corner.</summary>
    public bool IsSeen(int cellX, int cellY) => Grid is { } grid && reachedCells != null
        && grid.IsTilePosValid(cellX + grid.OffsetX, cellY + grid.OffsetY)
        && coverPixels[PixelOf(cellX + grid.OffsetX, cellY + grid.OffsetY)] < byte.MaxValue / 2;

    /// <summary>Uncovers the land around a cell that the player has reached.</summary>
    public virtual void UnCoverFog(int cellX, int cellY)
    {
        if (!Uncover(cellX, cellY) || cover is not { Alive: true })
            return;
        var grid = Grid!;
        int middle = PixelOf(cellX + grid.OffsetX, cellY + grid.OffsetY);
        int left = Math.Max(middle % Side - Sight, 0);
        int top = Math.Max(middle / Side - Sight, 0);
        int width = Math.Min(middle % Side + Sight + 1, Side) - left;
        int height = Math.Min(middle / Side + Sight + 1, Side) - top;
        for (int row = 0; row < height; row++)
        {
            coverPixels.AsSpan((top + row) * Side + left, width).CopyTo(changedPixels.AsSpan(row * width));
        }
        Screen.Gpu.Write(cover, new Box(left, top, width, height), changedPixels);
        DrawFog();
    }

    /// <summary>Uncovers what the player has explored earlier, as saved by the server.</summary>
    /// <param name="coverList">The cells, row by row from the corner of the map.</param>
    public void SetMiniMapCoverList(bool[] coverList)
    {
        if (Grid is not { } grid || reachedCells == null)
            return;
        for (int i = 0; i < coverList.Length; i++)
        {
            // The server shifts both coordinates by half of the map's width.
            if (coverList[i])
                Uncover(i % grid.MapWidth - grid.OffsetX, i / grid.MapWidth - grid.OffsetX);
        }
        if (cover is not { Alive: true })
            return;
        Screen.Gpu.Write(cover, cover.Area, coverPixels);
        DrawFog();
    }

    public void OnPlayerMove()
    {
        if (GameApp.Instance.UnitManager.PlayerPosition is not { } player || reachedCells == null)
            return;
        RemoveInvalidIconsInsight(player);
        var cell = map.ConvertWorldToCell(player);
        UnCoverFog(cell.x, cell.y);
    }

    void CoverAll()
    {
        var grid = Grid!;
        reachedCells = new bool[grid.MapWidth * grid.MapHeight];
        coverPixels = new byte[Side * Side];
        Array.Fill(coverPixels, byte.MaxValue);
        cover?.Dispose();
        fog?.Dispose();
        cover = Screen.Gpu.CreateTexture(Side, Side, TextureKind.Mask, TextureWrap.Clamp, smooth: true, coverPixels);
        int pixels = land!.Width / 2;
        fog = Screen.Gpu.CreateTexture(pixels, pixels, TextureKind.Target, TextureWrap.Clamp, smooth: true, []);
        MinimapFogTex.Reload(fog, new Vector2((float)pixels / MapSide));
        DrawFog();
    }

    void DrawFog()
    {
        fogPen ??= new Material(ShaderConst.Instance.LoadShader("Tovrin/MinimapFog") ?? Shaders.Find("Copy"))
        {
            State = new DrawState(Blend.None),
        };
        fogPen.Values.Set(turn, upright);
        Screen.Gpu.Copy(cover!, fog!, fogPen);
    }

    /// <returns>Whether the player has reached this cell for the first time.</returns>
    bool Uncover(int cellX, int cellY)
    {
        if (Grid is not { } grid || reachedCells == null)
            return false;
        int x = cellX + grid.OffsetX;
        int y = cellY + grid.OffsetY;
        if (!grid.IsTilePosValid(x, y) || reachedCells[x + y * grid.MapWidth])
            return false;
        reachedCells[x + y * grid.MapWidth] = true;
        for (int i = -Sight; i <= Sight; i++)
        {
            for (int j = -Sight; j <= Sight; j++)
            {
                if (!grid.IsTilePosValid(x + i, y + j))
                    continue;
                ref byte pixel = ref coverPixels[PixelOf(x + i, y + j)];
                pixel = Math.Min(pixel, brush[Math.Abs(i), Math.Abs(j)]);
            }
        }
        return true;
    }

    /// <summary>The index of a tile's pixel. Images start at the top, maps at the bottom.</summary>
    int PixelOf(int x, int y)
    {
        var grid = Grid!;
        int row = Side - 1 - y - (Side - grid.MapHeight) / 2;
        return row * Side + x + (Side - grid.MapWidth) / 2;
    }

    static byte[,] MakeBrush()
    {
        const float ClearRadius = 0.7f;
        byte[,] opacity = new byte[Sight + 1, Sight + 1];
        for (int x = 0; x <= Sight; x++)
        {
            for (int y = 0; y <= Sight; y++)
            {
                float distance = new Vector2(x, y).Length() / Sight;
                opacity[x, y] = (byte)(byte.MaxValue * Math.Clamp((distance - ClearRadius) / (1 - ClearRadius), 0, 1));
            }
        }
        return opacity;
    }
}
