/*
 * Defines a spawn point with tags and event handlers, and three variants that add chance to it.
 * The variants plug into the base class through DealTransform, which receives the placement of
 * each new object: one turns it, one scales it, and the third leaves it alone and uses the call to
 * draw the next waiting time, which the base class gets through Interval. Each variant changes
 * just one aspect.
 */
using System.Numerics;
using Engine;
using Engine.Scenes;
using Game;

namespace GKMap;

[TypeTree("出生点/基础出生点", "Chinese"), TypeTree("Spawn/Basic Spawn", "English")]
[Description("一个基础的圆形出生点模组。", "Chinese"), Description("A basic circle spawn module.", "English")]
[Icon("BasicSpawn"), Prefab("CircleSpawn")]
public class GKMapBasicSpawnModule : GKMapSpawnModuleBase
{
    /// <summary>
    /// GameDataModule declares its own MainTag and SubTag, so a change to these fields doesn't
    /// reach the modules there.
    /// </summary>
    [ExportClient, ExportServer]
    public string MainTag = "";

    [ExportClient, ExportServer]
    public List<string> SubTag = [];

    [ExportClient, ExportServer]
    public string EffectActiveId = "";

    [ExportClient, ExportServer]
    public GKMapEventHandler onActive = new();

    [ExportClient, ExportServer]
    public GKMapEventHandler onKilled = new();
}

/// <summary>Rotates each object randomly.</summary>
[TypeTree("出生点/随机旋转", "Chinese"), TypeTree("Spawn/Random Rotation", "English")]
[Description("一个旋转值随机抖动的圆形出生点模组。", "Chinese"), Description("A circle spawn module with jettery rotation.", "English")]
[Icon("RandomRotationSpawn"), Prefab("CircleSpawn")]
public sealed class GKMapRandomRotationSpawnModule : GKMapBasicSpawnModule
{
    /// <summary>In degrees.</summary>
    [ExportClient, ExportServer]
    public Vector3 maxRotation;

    /// <summary>
    /// Both limits start at zero, so the module adds no rotation until one of them is set.
    /// </summary>
    [ExportClient, ExportServer]
    public Vector3 minRotation;

    /// <summary>
    /// Draws an angle for each axis separately and combines the result with the existing rotation
    /// instead of replacing it. Limits of -30 and 30 for Y turn an object by up to 30 degrees
    /// either way from its placement.
    /// </summary>
    protected override void DealTransform(Transform placement) => placement.Rotation = Euler.ToRotation(new Vector3(
        Dice.Range(minRotation.X, maxRotation.X), Dice.Range(minRotation.Y, maxRotation.Y), Dice.Range(minRotation.Z, maxRotation.Z)))
        * placement.Rotation;
}

/// <summary>Scales each object randomly.</summary>
[TypeTree("出生点/随机缩放", "Chinese"), TypeTree("Spawn/Random Scale", "English")]
[Description("一个缩放值随机抖动的圆形出生点模组。", "Chinese"), Description("A circle spawn module with jettery scale.", "English")]
[Icon("RandomScaleSpawn"), Prefab("CircleSpawn")]
public sealed class GKMapRandomScaleSpawnModule : GKMapBasicSpawnModule
{
    [ExportClient, ExportServer]
    public float maxScale = 2;

    [ExportClient, ExportServer]
    public float minScale = 0.5f;

    /// <summary>
    /// One number is drawn for all three axes, so objects keep their proportions. It replaces the
    /// scale that the placement had.
    /// </summary>
    protected override void DealTransform(Transform placement) =>
        placement.LocalScale = new Vector3(Dice.Range(minScale, maxScale));
}

/// <summary>Spawns objects at random intervals.</summary>
[TypeTree("出生点/随机时间", "Chinese"), TypeTree("Spawn/Random Time", "English")]
[Description("一个出生间隔时间随机抖动的圆形出生点模组。", "Chinese"), Description("A circle spawn module with jettery interval time.", "English")]
[Icon("RandomTimeSpawn"), Prefab("CircleSpawn")]
public sealed class GKMapRandomTimeSpawnModule : GKMapBasicSpawnModule
{
    /// <summary>The greatest difference from the interval, as a fraction of it.</summary>
    [ExportClient, ExportServer]
    public float randomRatio = 0.5f;

    /// <summary>
    /// The current waiting time. It is drawn anew at the start and for each object, and isn't
    /// exported.
    /// </summary>
    float interval;

    protected override float Interval => interval;

    protected override void ModuleStart()
    {
        // Code in the base method that reads Interval still gets the old value, which is 0 in a
        // new module.
        base.ModuleStart();
        // With spawnInterval 3 and a draw of 0.2, 3 * 1.2 + 0.5 = 4.1 is rounded down to 4.
        // Results below half a second become 0, and Math.Max stops a randomRatio above 1 from
        // making the time negative.
        ChooseInterval();
    }

    /// <summary>Called for each new object, after which a new interval begins.</summary>
    protected override void DealTransform(Transform placement) => ChooseInterval();

    /// <summary>Chooses the next interval at random, in whole seconds.</summary>
    void ChooseInterval() =>
        interval = Math.Max(0, MathF.Floor(spawnInterval * (1 + Dice.Range(-randomRatio, randomRatio)) + 0.5f));
}
