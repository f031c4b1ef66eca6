using System.Numerics;
using Engine.Ui;

namespace Game;

/// <summary>Keeps UI objects of scripts, such as name plates, above the heads of units.</summary>
[ForScripts]
public sealed class LockWndHelper : Singleton<LockWndHelper>
{
    /// <summary>Distance from the player beyond which the UI objects are hidden.</summary>
    const float MaxDistance = 20;

    /// <summary>The scale at the top of the screen. It grows by <see cref="ExtraScaleAtBottom"/> towards the bottom.</summary>
    const float MinScale = 0.8f;
    const float ExtraScaleAtBottom = 0.4f;

    /// <summary>The smallest distance from the top of the screen, so that the names of tall units stay visible.</summary>
    const float Headroom = 48;

    readonly Dictionary<uint, HashSet<GObject>> huds = [];
    readonly HashSet<GObject> atFeet = [];

    public void AddOne(uint unitId, GObject? hudUI)
    {
        if (hudUI == null)
            return;
        if (!huds.TryGetValue(unitId, out var shown))
            huds.Add(unitId, shown = []);
        shown.Add(hudUI);
    }

    /// <summary>Keeps a UI object at the unit's feet instead of above its head.</summary>
    public void AddAtFeet(uint unitId, GObject hudUI)
    {
        atFeet.Add(hudUI);
        AddOne(unitId, hudUI);
    }

    /// <param name="hudUI">Null removes all UI objects of the unit.</param>
    public void RemoveOne(uint unitId, GObject? hudUI)
    {
        if (!huds.TryGetValue(unitId, out var shown))
            return;
        if (hudUI == null)
        {
            atFeet.ExceptWith(shown);
            shown.Clear();
        }
        else if (shown.Remove(hudUI))
            atFeet.Remove(hudUI);
        if (shown.Count == 0)
            huds.Remove(unitId);
    }

    public void Clear()
    {
        huds.Clear();
        atFeet.Clear();
    }

    /// <summary>Called by scripts each frame. UI objects of destroyed units no longer move.</summary>
    public void UpdatePos()
    {
        foreach (var (unitId, shown) in huds)
        {
            if (SkinOf(GameApp.Instance.UnitManager.GetUnitByObjId(unitId)) is not { } skin)
            {
                RemoveOne(unitId, hudUI: null);
                continue;
            }
            var head = skin.HeadUpPosition;
            bool isSeen = skin.WexaAnimRender is { mTextureLoaded: true } && IsNear(head);
            var (above, below) = (FairyUtils.WorldPos2FuiPos(head), FairyUtils.WorldPos2FuiPos(skin.Position));
            foreach (var hud in shown)
            {
                var position = above;
                if (atFeet.Contains(hud))
                    position = below;
                else if (below.Y > 0) // speech bubbles can need more than the headroom
                    position.Y = Math.Max(above.Y, Math.Max(Headroom, hud.Height * hud.Pivot.Y));
                Place(hud, isSeen, position);
            }
        }
    }

    /// <summary>Null if the unit is gone.</summary>
    static UnitSkinBase? SkinOf(UnitBase? unit) => UnitBase.IsDestroyed(unit) ? null : unit.Skin;

    static bool IsNear(Vector3 head) => SkinOf(GameApp.Instance.UnitManager.Self) is not { } self
        || Vector3.DistanceSquared(head, self.HeadUpPosition) <= MaxDistance * MaxDistance;

    static void Place(GObject hud, bool isSeen, Vector2 position)
    {
        if (hud.Disposed)
            return;
        hud.Visible = isSeen;
        if (!isSeen || hud.Parent == null)
            return;
        hud.XY = position;
        float scale = hud.Y / UISettings.DesignHeight * ExtraScaleAtBottom + MinScale;
        hud.SetScale(scale, scale);
    }
}
