using System.Numerics;

namespace Game;

// Walls and fences stand in lines: they are drawn to each other, and turn as the player looks or wants.
public sealed partial class MapBuild
{
    const string Gate = "fence_gate";

    /// <summary>Seen straight from one of the world's axes it is one piece, and otherwise another.</summary>
    const string Thin = "_thin";

    /// <summary>Until the player turns it himself.</summary>
    static bool rotateAutomatically = true;

    /// <summary>Where walls that touch another one stand.</summary>
    static readonly Vector2[] neighbours =
        [new(0, 1), new(1, 0), new(0, -1), new(-1, 0), new(1, 1), new(1, -1), new(-1, 1), new(-1, -1)];

    public void Rotate(int angle) => RotateTo(buildRotation + angle);

    public void RotateTo(int rotation)
    {
        buildRotation = FenceAnimationState.ReCalcuRotation(rotation);
        rotateAutomatically = false;
        UpdateBuildArea();
    }

    void Orient()
    {
        if (isWall)
            ResetWallPosition();
        buildRotation = CaculateRotation();
        if (!building!.LiesFlat && building.JAnimRenderer is { } renderer)
            ShowSide(renderer);
        if (building.Unit is not { Data: { } moved } unit)
            return;
        unit.SkinWorldDir_deg = buildRotation;
        moved.Prop.SetPropUint(ValueType.PropRotation, buildRotation, true);
    }

    /// <summary>As it is seen from the camera.</summary>
    void ShowSide(JAnimRender renderer)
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
        else
        {
            // All others were drawn from one side, and mirrored for the other.
            side = side is ActorFaceEnum.FACING_LEFT or ActorFaceEnum.FACING_UPLEFT or ActorFaceEnum.FACING_DOWNLEFT
                or ActorFaceEnum.FACING_UP ? ActorFaceEnum.FACING_LEFT : ActorFaceEnum.FACING_RIGHT;
        }
        renderer.UpdateFace((int)side);
        renderer.LoadAssetsSync();
        renderer.Invalidate();
    }

    /// <summary>Draws a wall to the next free place beside another one.</summary>
    void ResetWallPosition()
    {
        var wanted = new Vector2(buildPoint.X, buildPoint.Z);
        float reach = FindAnotherWall(wanted) ? 1 : Step;
        float nearest = float.MaxValue;
        for (float x = wanted.X - reach; x <= wanted.X + reach; x += Step)
        {
            for (float z = wanted.Y - reach; z <= wanted.Y + reach; z += Step)
            {
                var place = new Vector2(x, z);
                float distance = Vector2.Distance(wanted, place);
                if (distance >= nearest || !TouchesWall(place)
                    || !CanPositionBuild(new Vector3(x, 0, z), minSpace, building!.Unit))
                    continue;
                nearest = distance;
                buildPoint = new Vector3(x, 0, z);
            }
        }
    }

    bool TouchesWall(Vector2 place)
    {
        foreach (var next in neighbours)
        {
            if (FindAnotherWall(place + next))
                return true;
        }
        return false;
    }

    bool FindAnotherWall(Vector2 place) =>
        Map?.walls.GetValueOrDefault(place) is { } wall && wall != building?.Unit;

    /// <summary>As the player wants it, as it stood, or straight before the camera.</summary>
    int CaculateRotation()
    {
        if (!rotateAutomatically)
            return buildRotation;
        return FenceAnimationState.ReCalcuRotation(
            building!.Unit is { Data: { } moved } ? moved.Prop[ValueType.PropRotation] : CameraYaw - (building.LiesFlat ? 180 : 270));
    }

    static string CaculateFenceBuild(string name, int rotation) => rotation / 45 % 2 != 0 ? name : name + Thin;

    /// <summary>On which post the gate hangs: of two beside each other, each on its own.</summary>
    string CaculateFenceGateAnimation(int rotation)
    {
        const string left = "idle";
        const string right = "idleright";
        if (Map?.WorldMapManager.mapColliders is not { } colliders)
            return left;
        var (sine, cosine) = MathF.SinCos(float.DegreesToRadians(rotation));
        var along = new Vector2(-MathF.Round(sine), -MathF.Round(cosine));
        var here = new Vector2(buildPoint.X, buildPoint.Z);
        bool before = colliders.walls.TryGetValue(here + along, out var partner) && !partner.IsDestroyed;
        if (!before && !(colliders.walls.TryGetValue(here - along, out partner) && !partner.IsDestroyed))
            return left;
        if (!partner!.Prefab.Contains(Gate))
            return before ? left : right;

        // Some gates carry their leaves.
        return partner is UnitBase gate && (HangsRight(gate) || gate.SubUnit is [{ Alive: true } leaf, ..] && HangsRight(leaf)) ? left : right;

        static bool HangsRight(UnitBase leaf) => leaf.Skin?.WexaAnimRender?.AnimName.Contains(right) == true;
    }
}
