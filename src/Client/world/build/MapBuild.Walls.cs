using System.Numerics;

namespace Game;

// Walls and fences snap to each other, and rotate with the camera until the player rotates them.
public sealed partial class MapBuild
{
    const string Gate = "fence_gate";

    /// <summary>The suffix of the asset for rotations by multiples of 90 degrees.</summary>
    const string Thin = "_thin";

    /// <summary>False after the player has rotated the building.</summary>
    static bool rotateAutomatically = true;

    /// <summary>The offsets to adjacent walls.</summary>
    static readonly Vector2[] neighbours =
        [new(0, 1), new(1, 0), new(0, -1), new(-1, 0), new(1, 1), new(1, -1), new(-1, 1), new(-1, -1)];

    public void Rotate(int angle) => RotateTo(buildRotation + angle);

    public void RotateTo(int rotation)
    {
        buildRotation = FenceAnimationState.ReCalcuRotation(rotation);
        rotateAutomatically = false;
        UpdateBuildArea();
    }

    void UpdateRotation()
    {
        if (isWall)
            ResetWallPosition();
        buildRotation = CaculateRotation();
        if (!building!.LiesFlat && building.JAnimRenderer is { } renderer)
            UpdateAnimation(renderer);
        if (building.Unit is not { Data: { } moved } unit)
            return;
        unit.SkinWorldDir_deg = buildRotation;
        moved.Prop.SetPropUint(ValueType.PropRotation, buildRotation, bSendPropChangeMsg: true);
    }

    /// <summary>Chooses the animation that matches the rotation and the camera.</summary>
    void UpdateAnimation(JAnimRender renderer)
    {
        var side = FenceAnimationState.GetTargetAnimation(buildRotation, CameraYaw);
        if (currentBuildName.Contains("fence"))
        {
            string build = CaculateFenceBuild(currentBuildName, buildRotation);
            renderer.SetBuild(build);
            renderer.SetBank(build);
            if (currentBuildName.Contains(Gate))
                renderer.Play(CaculateFenceGateAnimation(buildRotation));
        }
        else if (!isWall)
        {
            // Everything except walls and fences has images of one side only, and mirrors them for the other.
            side = side is ActorFaceEnum.FACING_LEFT or ActorFaceEnum.FACING_UPLEFT or ActorFaceEnum.FACING_DOWNLEFT
                or ActorFaceEnum.FACING_UP ? ActorFaceEnum.FACING_LEFT : ActorFaceEnum.FACING_RIGHT;
        }
        renderer.UpdateFace((int)side);
        renderer.LoadAssetsSync();
        renderer.Invalidate();
    }

    /// <summary>Snaps a wall to the nearest free position next to another wall.</summary>
    void ResetWallPosition()
    {
        var position = new Vector2(buildPoint.X, buildPoint.Z);
        float range = FindAnotherWall(position) ? 1 : Step;
        float nearest = float.MaxValue;
        for (float x = position.X - range; x <= position.X + range; x += Step)
        {
            for (float z = position.Y - range; z <= position.Y + range; z += Step)
            {
                var at = new Vector2(x, z);
                float distance = Vector2.Distance(position, at);
                if (distance >= nearest || !TouchesWall(at)
                    || !CanPositionBuild(new Vector3(x, 0, z), minSpace, building!.Unit))
                    continue;
                nearest = distance;
                buildPoint = new Vector3(x, 0, z);
            }
        }
    }

    bool TouchesWall(Vector2 position)
    {
        foreach (var next in neighbours)
        {
            if (FindAnotherWall(position + next))
                return true;
        }
        return false;
    }

    /// <summary>Whether there is a wall at the position, not counting the one that the player moves.</summary>
    bool FindAnotherWall(Vector2 position) =>
        Map?.walls.GetValueOrDefault(position) is { } wall && wall != building?.Unit;

    /// <summary>The rotation that the player has chosen, or that of a moved unit. Otherwise, the building faces the camera.</summary>
    int CaculateRotation()
    {
        if (!rotateAutomatically)
            return buildRotation;
        return FenceAnimationState.ReCalcuRotation(
            building!.Unit is { Data: { } moved } ? moved.Prop[ValueType.PropRotation] : CameraYaw - (building.LiesFlat ? 180 : 270));
    }

    static string CaculateFenceBuild(string name, int rotation) => rotation / 45 % 2 != 0 ? name : name + Thin;

    /// <summary>Chooses the side of the hinges. Two adjacent gates open like a double door.</summary>
    string CaculateFenceGateAnimation(int rotation)
    {
        const string left = "idle";
        const string right = "idleright";
        if (Map?.WorldMapManager.mapColliders is not { } colliders)
            return left;
        var (sine, cosine) = MathF.SinCos(float.DegreesToRadians(rotation));
        var along = new Vector2(-MathF.Round(sine), -MathF.Round(cosine));
        var position = new Vector2(buildPoint.X, buildPoint.Z);
        bool isAhead = colliders.walls.TryGetValue(position + along, out var neighbour) && !neighbour.IsDestroyed;
        if (!isAhead && !(colliders.walls.TryGetValue(position - along, out neighbour) && !neighbour.IsDestroyed))
            return left;
        if (!neighbour!.Prefab.Contains(Gate))
            return isAhead ? left : right;

        // The hinges of some gates belong to a child unit.
        return neighbour is UnitBase gate && (HangsRight(gate) || gate.SubUnit is [{ Alive: true } leaf, ..] && HangsRight(leaf))
            ? left
            : right;

        static bool HangsRight(UnitBase leaf) => leaf.Skin?.WexaAnimRender?.AnimName.Contains(right) == true;
    }
}
