using System.Numerics;
using Engine.Scripting;
using Engine.Ui;

namespace Game;

/// <summary>For windows whose map lies still: puts what shows signs where these are.</summary>
public partial class MiniMapGenerator
{
    /// <summary>How far one sees at the smallest scale, in the world's units.</summary>
    const float FarthestSign = 72;

    /// <summary>How large signs are that grow with the land.</summary>
    public virtual float MinimapIconScale => m_tilehight / 20;

    /// <summary>Where the map's top left is when the player is in the middle of a window.</summary>
    public virtual Vector2 MinimapPos => GameApp.Instance.UnitManager.PlayerPosition is { } player
        ? new Vector2(MapSide) - WorldPos2Mini(player)
        : Vector2.Zero;

    public void GetMiniMapPosNoGC(out float x, out float y)
    {
        var place = MinimapPos;
        (x, y) = (place.X, place.Y);
    }

    /// <param name="table">A script's: by each sign, what shows it.</param>
    /// <param name="headIcon">Shows the player.</param>
    /// <param name="hideFar">Only what is near the player is seen; the nearer he looks, the less.</param>
    public void RefreshAllIconPos(LuaTable? table, GObject? headIcon, bool hideFar)
    {
        var player = GameApp.Instance.UnitManager.PlayerPosition;
        if (table != null)
        {
            RefreshAllMovableIcons();
            foreach (var (sign, shown) in table.Pairs())
            {
                if (sign is not MiniMapIcon icon || shown is not GObject part)
                    continue;
                if (hideFar)
                    SetIconPosHideFar(icon, part);
                else
                    SetIconPos(icon, part);
            }
        }
        if (player is not { } here || headIcon == null)
            return;
        headIcon.Visible = true;
        Put(headIcon, WorldPos2Mini(here));
    }

    /// <summary>What doesn't move stays where the window has put it.</summary>
    public void SetIconPos(MiniMapIcon data, GObject ui)
    {
        ui.Visible = true;
        if (data.type == MiniMapIcon.IconType.TaskofNPC || movingIcons.ContainsKey(data.id))
            Put(ui, WorldPos2MiniInt100(data.pos));
    }

    /// <summary>As <see cref="SetIconPos"/>, but what is far from the player isn't shown.</summary>
    public void SetIconPosHideFar(MiniMapIcon data, GObject ui)
    {
        if (GameApp.Instance.UnitManager.PlayerPosition is { } player && !IsNear(data, player))
            ui.Visible = false;
        else
            SetIconPos(data, ui);
    }

    /// <summary>Whether it is seen where only near things are.</summary>
    protected virtual bool IsNear(MiniMapIcon icon, Vector3 player) =>
        Vector2.Distance(new Vector2(icon.pos.x, icon.pos.y) / 100, new Vector2(player.X, player.Z)) <= FarthestSign / scale;

    static void Put(GObject ui, Vector2 place) => ui.SetXY(place.X, place.Y);
}
