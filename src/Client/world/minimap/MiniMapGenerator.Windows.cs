using System.Numerics;
using Engine.Scripting;
using Engine.Ui;

namespace Game;

/// <summary>Positions the map and its icons in windows.</summary>
public partial class MiniMapGenerator
{
    /// <summary>The visible range at the smallest scale, in world units.</summary>
    const float VisibleRange = 72;

    /// <summary>The scale of icons that grow with the map.</summary>
    public virtual float MinimapIconScale => m_tilehight / 20;

    /// <summary>For scripts: where to put the map's top left corner, so that the player is at (2048, 2048) in the window.</summary>
    public virtual Vector2 MinimapPos => GameApp.Instance.UnitManager.PlayerPosition is { } player
        ? new Vector2(MapSide) - WorldPos2Mini(player)
        : Vector2.Zero;

    public void GetMiniMapPosNoGC(out float x, out float y)
    {
        var position = MinimapPos;
        (x, y) = (position.X, position.Y);
    }

    /// <param name="table">A script's table with the UI object of each icon.</param>
    /// <param name="headIcon">The icon of the player.</param>
    /// <param name="hideFar">Whether to hide icons far from the player. The range depends on the zoom.</param>
    public void RefreshAllIconPos(LuaTable? table, GObject? headIcon, bool hideFar)
    {
        var player = GameApp.Instance.UnitManager.PlayerPosition;
        if (table != null)
        {
            RefreshAllMovableIcons();
            foreach (var (key, shown) in table.Pairs())
            {
                if (key is not MiniMapIcon icon || shown is not GObject uiObject)
                    continue;
                if (hideFar)
                    SetIconPosHideFar(icon, uiObject);
                else
                    SetIconPos(icon, uiObject);
            }
        }
        if (player is not { } position || headIcon == null)
            return;
        headIcon.Visible = true;
        Put(headIcon, WorldPos2Mini(position));
    }

    /// <summary>Shows an icon. Icons that can move are placed at their current position.</summary>
    public void SetIconPos(MiniMapIcon data, GObject ui)
    {
        ui.Visible = true;
        if (data.type == MiniMapIcon.IconType.TaskofNPC || movingIcons.ContainsKey(data.id))
            Put(ui, WorldPos2MiniInt100(data.pos));
    }

    /// <summary>Like <see cref="SetIconPos"/>, but hides icons far from the player.</summary>
    public void SetIconPosHideFar(MiniMapIcon data, GObject ui)
    {
        if (GameApp.Instance.UnitManager.PlayerPosition is { } player && !IsNear(data, player))
            ui.Visible = false;
        else
            SetIconPos(data, ui);
    }

    /// <summary>Whether the icon is within the visible range.</summary>
    protected virtual bool IsNear(MiniMapIcon icon, Vector3 player) =>
        Vector2.Distance(new Vector2(icon.pos.x, icon.pos.y) / 100, new Vector2(player.X, player.Z)) <= VisibleRange / scale;

    static void Put(GObject ui, Vector2 position) => ui.SetXY(position.X, position.Y);
}
