using System.Numerics;
using Engine.Graphics;
using Tovrin;

namespace Game;

/// <summary>Fades units that cover the player's unit, except the one that carries it.</summary>
public partial class UnitManager
{
    /// <summary>No unit is large enough to cover the player from farther away.</summary>
    const float MaxSquaredDistance = 256;

    const float FadedAlpha = 0.4f;

    /// <summary>Players must see what they fight, and themselves.</summary>
    const float FadedAnimalAlpha = 0.7f;

    const float FadeTime = 0.25f;

    /// <summary>Faded units reappear only this far beside the player. Otherwise, they would flicker in fights.</summary>
    const float FadedMargin = 0.7f;

    /// <summary>Other players only fade when they stand right in front. Beside the player, they would look like ghosts.</summary>
    const float PlayerSideMargin = -0.5f;

    /// <summary>Other players at the same position cover the local player, because they are drawn in front.</summary>
    const float PlayerMargin = 0.05f;

    /// <summary>The units that are faded now.</summary>
    readonly HashSet<UnitBase> objectsCulled = [];

    readonly HashSet<UnitBase> objectsSkipCulling = [];
    bool cullingObjectCoverPlayer;

    /// <summary>For scripts: the assumed size of figures that may cover the player. 10 is their real size.</summary>
    public float objectBoundBoxScale { get; set; } = 10;

    /// <summary>Off until scripts enable it.</summary>
    public void EnableCullingObjectCoverPlayer(bool enable)
    {
        cullingObjectCoverPlayer = enable;
        if (enable)
            return;
        foreach (var unit in objectsCulled)
            Fade(unit, covers: false);
        objectsCulled.Clear();
    }

    /// <summary>These units never fade.</summary>
    public void AddSkipCullingList(List<UnitBase> units) => objectsSkipCulling.UnionWith(units);

    public void RemoveSkipCullingList(List<UnitBase> units) => objectsSkipCulling.ExceptWith(units);

    public void CullingObjectCoverPlayer()
    {
        if (Self is not { Alive: true } self || BoxOf(self) is not { } body)
            return;
        objectsCulled.RemoveWhere(static unit => !CanFade(unit));
        foreach (var unit in UnitLst)
        {
            if (!CanFade(unit) || unit == self)
                continue;
            float margin = unit.IsPlayer ? PlayerMargin : objectsCulled.Contains(unit) ? FadedMargin : 0;
            bool covers = unit.SqrLengthWithHost <= MaxSquaredDistance && self.Skin.Show && unit != self.Owner
                && !objectsSkipCulling.Contains(unit) && BoxOf(unit) is { } box
                && Covers(box, body, margin, sideMargin: unit.IsPlayer ? PlayerSideMargin : margin);
            if (covers ? objectsCulled.Add(unit) : objectsCulled.Remove(unit))
                Fade(unit, covers);
        }
    }

    /// <summary>Only true if the player's face is covered.</summary>
    static bool Covers((Vector3 Min, Vector3 Max) box, (Vector3 Min, Vector3 Max) body, float margin, float sideMargin)
    {
        const float HairShare = 0.3f;
        float middle = (body.Min.X + body.Max.X) / 2;
        float face = body.Max.Y - (body.Max.Y - body.Min.Y) * HairShare;
        return box.Min.Z < body.Min.Z + margin && box.Min.X < middle + sideMargin && box.Max.X > middle - sideMargin
            && box.Min.Y < face + margin && box.Max.Y > face - margin;
    }

    /// <summary>Whether the player's own figure hides the middle of a unit that is much smaller, such as a flower.</summary>
    internal bool IsBehindSelf(UnitBase unit)
    {
        if (Self is not { Alive: true } self || BoxOf(self) is not { } body || BoxOf(unit) is not { } box)
            return false;
        var middle = (box.Min + box.Max) / 2;
        bool isSmall = box.Min != box.Max && box.Max.Y - box.Min.Y < (body.Max.Y - body.Min.Y) / 2;
        return isSmall && middle.Z > body.Min.Z && middle.X > body.Min.X && middle.X < body.Max.X
            && middle.Y > body.Min.Y && middle.Y < body.Max.Y;
    }

    /// <summary>The figure as the camera sees it, with z pointing away from the camera.</summary>
    (Vector3 Min, Vector3 Max)? BoxOf(UnitBase unit)
    {
        if (unit.Skin is not { PrefabRootObj: { } root, WexaAnimRender: { } picture })
            return null;
        var position = unit.GetCameraPosition();
        var scale = root.Transform.Scale * (objectBoundBoxScale / 10);
        return (position + picture.mBoundBox.Min * scale with { Z = 0 }, position + picture.mBoundBox.Max * scale with { Z = 0 });
    }

    /// <summary>False for units that are hidden because they stand near a building. Fading would show them again.</summary>
    static bool CanFade(UnitBase unit) => unit.Alive && unit.Skin.TargetMutiColor != Color.Clear;

    static void Fade(UnitBase unit, bool covers)
    {
        if (!CanFade(unit))
            return;
        float faded = unit.Data!.CanAction(Com_Actions.Attack) ? FadedAnimalAlpha : FadedAlpha;
        unit.Skin!.DoLocalColorAnim(FadeTime, unit.Skin.TargetMutiColor with { A = covers ? faded : 1 });
    }
}
