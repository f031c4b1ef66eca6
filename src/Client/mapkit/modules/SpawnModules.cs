/*
 * Holds spawn modules that vary what is spawned or when. The subclasses hook into DealTransform:
 * two change the placement they get, while the third leaves it alone and uses the call to draw its
 * next waiting time.
 */
using System.Numerics;
using Engine;
using Engine.Scenes;
using Game;

namespace GKMap;

[NotReplaceable]
public class GKMapBasicSpawnModule : GKMapSpawnModuleBase
{
    [ExportClient, ExportServer]
    public string MainTag = "";

    [ExportClient, ExportServer]
    public List<string> SubTag = [];
}

/// <summary>Turns each thing by chance.</summary>
[NotReplaceable]
public sealed class GKMapRandomRotationSpawnModule : GKMapBasicSpawnModule
{
    /// <summary>In degrees.</summary>
    [ExportClient, ExportServer]
    public Vector3 maxRotation;

    [ExportClient, ExportServer]
    public Vector3 minRotation;

    /// <summary>
    /// Each axis is drawn on its own, and the result is combined with the rotation that the
    /// placement already has.
    /// </summary>
    protected override void DealTransform(Transform placement) => placement.Rotation = Euler.ToRotation(new Vector3(
        Dice.Range(minRotation.X, maxRotation.X), Dice.Range(minRotation.Y, maxRotation.Y), Dice.Range(minRotation.Z, maxRotation.Z)))
        * placement.Rotation;
}

/// <summary>Gives each thing a size by chance.</summary>
[NotReplaceable]
public sealed class GKMapRandomScaleSpawnModule : GKMapBasicSpawnModule
{
    [ExportClient, ExportServer]
    public float maxScale = 2;

    [ExportClient, ExportServer]
    public float minScale = 0.5f;

    /// <summary>
    /// One draw serves all three axes, so proportions are kept; the previous scale is replaced.
    /// </summary>
    protected override void DealTransform(Transform placement) =>
        placement.LocalScale = new Vector3(Dice.Range(minScale, maxScale));
}

/// <summary>Waits sometimes longer, sometimes less long.</summary>
[NotReplaceable]
public sealed class GKMapRandomTimeSpawnModule : GKMapBasicSpawnModule
{
    /// <summary>How much longer or shorter than the interval, as a share of it.</summary>
    [ExportClient, ExportServer]
    public float randomRatio = 0.5f;

    float interval;

    protected override float Interval => interval;

    protected override void ModuleStart()
    {
        base.ModuleStart();
        // Without this first draw, Interval would stay 0 until DealTransform is called.
        DrawInterval();
    }

    /// <summary>
    /// Adding 0.5 before Floor rounds to the nearest second: a spawnInterval of 5 and a draw of 0.3
    /// give 6.5, which becomes 7.
    /// </summary>
    protected override void DealTransform(Transform placement) => DrawInterval();

    /// <summary>In whole seconds.</summary>
    void DrawInterval() =>
        interval = Math.Max(0, MathF.Floor(spawnInterval * (1 + Dice.Range(-randomRatio, randomRatio)) + 0.5f));
}
