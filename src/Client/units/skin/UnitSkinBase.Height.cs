using System.Numerics;

namespace Game;

/// <summary>The point above a unit where labels are shown, and the corners of its figure.</summary>
public partial class UnitSkinBase
{
    const float MinHeight = 0.1f;
    const float DefaultHeight = 0.5f;

    /// <summary>Whether the height must be measured again, because the animation has changed.</summary>
    bool isHeightOutdated;

    /// <summary>Whether the next call of <see cref="GetWorldNodes"/> does nothing. Measuring the height sets this.</summary>
    bool skipsNextNodes;
    Vector3 localHeadPos;

    /// <summary>The height from the config table; 0 if there is none.</summary>
    float excelLocalHeadPos;

    /// <summary>Whether the result of <see cref="HasPropHeadUpPosition"/> may have changed since the height was measured.</summary>
    public bool IsHeadUpPropChanged { get; set; }

    /// <summary>The world position above the unit's head.</summary>
    public virtual Vector3 HeadUpPosition
    {
        get
        {
            if (PrefabRootObj == null)
                return Position;
            if (isHeightOutdated || IsHeadUpPropChanged)
                MeasureHeight();
            var head = PrefabRootObj.Transform.PointToWorld(localHeadPos);
            if (Math.Abs(head.Y - Position.Y) >= MinHeight)
                return head;
            return Position + new Vector3(0, excelLocalHeadPos == 0 ? DefaultHeight : excelLocalHeadPos, 0);
        }
    }

    public virtual Vector3 HalfHeadUpPosition => position with { Y = (WexaAnimRender?.mBoundBox.Max.Y ?? 0) / 2 };

    /// <summary>Whether the server has set the property that selects the config table's other height, PropHeadUpPosition.</summary>
    public bool HasPropHeadUpPosition() => Parent?.Data?.Prop[ValueType.PropSullbeckBubbleHeigh] is not (null or 0);

    public void ClearHeadUpPosition() => isHeightOutdated = true;

    public void GetHeadUpPosition(out float x, out float y, out float z) => Split(HeadUpPosition, out x, out y, out z);

    public void GetHalfHeadUpPosition(out float x, out float y, out float z) => Split(HalfHeadUpPosition, out x, out y, out z);

    /// <summary>Stores the figure's corners relative to its position: two above, two below. Changes nothing if they are unknown.</summary>
    public void GetWorldNodes(Vector3[] nodes)
    {
        if (skipsNextNodes)
        {
            skipsNextNodes = false;
            return;
        }
        if (WexaAnimRender == null || PrefabRootObj == null || WexaAnimRender.mBoundBox == JAnimRender.defaultBounds)
            return;
        var (min, max) = WexaAnimRender.mBoundBox;
        var transform = PrefabRootObj.Transform;
        nodes[0] = transform.PointToWorld(max with { Z = min.Z }) - Position;
        nodes[1] = transform.PointToWorld(new Vector3(min.X, max.Y, min.Z)) - Position;
        nodes[2] = transform.PointToWorld(new Vector3(max.X, min.Y, min.Z)) - Position;
        nodes[3] = transform.PointToWorld(min) - Position;
    }

    void MeasureHeight()
    {
        var row = DBManager.Getinstance().GetResallprefabsList().GetPrefab(Parent?.Data?.Prefab ?? "");
        bool hasHeight = row is { HeadUpPosition: > 0 } or { PropHeadUpPosition: > 0 };
        excelLocalHeadPos = !hasHeight ? 0 : HasPropHeadUpPosition() ? row!.PropHeadUpPosition : row!.HeadUpPosition;
        localHeadPos = new Vector3(0, hasHeight ? excelLocalHeadPos : WexaAnimRender?.mBoundBox.Max.Y ?? 0, 0);
        isHeightOutdated = IsHeadUpPropChanged = false;
        skipsNextNodes = true;
    }

    static void Split(Vector3 point, out float x, out float y, out float z) => (x, y, z) = (point.X, point.Y, point.Z);
}
