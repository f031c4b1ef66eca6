/*
 * Sets up particle systems once, in Build, and leaves their motion to the engine. Build seeds the
 * random numbers, adds the camera and a circle of stones, and then calls one method for each
 * effect. These create their systems with Add and differ only in the values they set. The glow
 * sprite is made once and shared by fire and rain.
 */
using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Scenes;

/// <summary>A fire with smoke and sparks, falling leaves, a shower of rain, and rings that spread from bursts.</summary>
public sealed class Particles : TestScene
{
    protected override void Build()
    {
        // Tests compare the picture, so the random numbers must always be the same.
        Engine.Dice.Seed(7);
        Meadow.AddCamera().Background = Ink.Of("#465762");
        var (glow, stone) = (Ink.Glow(), Ink.Stone());
        // Seven steps of 0.9 radians go nearly once around an ellipse, whose centre has the same x
        // as the fire.
        for (int i = 0; i < 7; i++)
            Meadow.Stand(stone, -1.5f + 0.7f * MathF.Cos(i * 0.9f), 0.5f * MathF.Sin(i * 0.9f)).Size = new Vector2(0.5f, 0.35f);
        Fire(glow);
        Leaves();
        Rain(glow);
        Bursts();
    }

    static ParticleSystem Add(string name, Vector3 at, Sprite sprite, Transform? parent = null)
    {
        var system = new SceneObject(name, parent).Add<ParticleSystem>();
        // Relative to the parent, if there is one, otherwise to the world.
        system.Transform.LocalPosition = at;
        system.Sprite = sprite;
        return system;
    }

    static void Fire(Sprite glow)
    {
        var smoke = Add("smoke", new Vector3(-1.5f, 0.8f, 0), glow);
        (smoke.Rate, smoke.Lifetime, smoke.Speed, smoke.Spread) = (8, new RandomRange(2, 3), 0.9f, 12);
        (smoke.StartSize, smoke.StartColor) = (new RandomRange(0.6f, 0.9f), Ink.Of("#cdc7bb").WithAlpha(0.35f));
        smoke.SizeOverLife = new Curve(new(0, 0.6f), new(1, 2.4f));
        // White leaves the start colour as it is, so only the opacity changes: it rises during the
        // first fifth of the life, then fades to nothing.
        smoke.ColorOverLife = new Curve(
            new(0, Color.White.WithAlpha(0)), new(0.2f, Color.White), new(1, Color.White.WithAlpha(0)));

        // The smoke starts at a height of 0.8, and -0.8 relative to it brings the flames back to
        // the ground. The sparks, at zero relative to the flames, start there too.
        var flames = Add("flames", Vector3.UnitY * -0.8f, glow, smoke.Transform);
        // Added light makes the fire brightest where flames overlap.
        flames.Material = new Material(Shaders.Find("Sprite")) { State = new DrawState(Blend.Add) };
        (flames.Rate, flames.Lifetime, flames.Speed, flames.Spread) = (30, new RandomRange(0.5f, 0.9f), 1.7f, 6);
        (flames.StartSize, flames.Area, flames.Round) = (new RandomRange(0.5f, 0.8f), new Vector3(0.3f, 0, 0.3f), true);
        flames.SizeOverLife = new Curve(new(0, 1), new(1, 0.2f));
        flames.ColorOverLife = new Curve(
            new(0, Ink.Of("#d0702c60")), new(0.4f, Ink.Of("#e08030c0")), new(1, Ink.Of("#a0201800")));

        var sparks = Add("sparks", Vector3.Zero, glow, flames.Transform);
        (sparks.Rate, sparks.Lifetime, sparks.Speed, sparks.Spread) = (12, new RandomRange(0.8f, 1.6f), 2.5f, 30);
        (sparks.StartSize, sparks.Stretch, sparks.Alignment) = (0.06f, 3, ParticleAlignment.Velocity);
        (sparks.StartColor, sparks.Acceleration) = (Ink.Of("#fff0a0"), new Vector3(0.8f, -1, 0));
    }

    static void Leaves()
    {
        // At a speed of 0.9 for 3.5 seconds, leaves sink by at most 3.15 and vanish just above the
        // ground.
        var leaves = Add("leaves", new Vector3(2.5f, 3.5f, 0), Ink.Leaf());
        (leaves.Rate, leaves.Lifetime, leaves.Speed, leaves.Direction) = (5, 3.5f, 0.9f, -Vector3.UnitY);
        (leaves.Area, leaves.StartSize) = (new Vector3(1, 0.2f, 1), new RandomRange(0.2f, 0.35f));
        (leaves.StartAngle, leaves.Spin) = (new RandomRange(0, 360), new RandomRange(-120, 120));
        (leaves.Spread, leaves.InWorldSpace) = (25, true);
    }

    static void Rain(Sprite glow)
    {
        // Drops fall about 5.5 in their 0.8 seconds, enough to reach the ground from a height of
        // 5. About 80 * 0.8 = 64 exist at a time.
        var rain = Add("rain", new Vector3(-5, 5, 0), glow);
        (rain.Rate, rain.Lifetime, rain.Speed) = (80, 0.8f, 7);
        (rain.Direction, rain.Area) = (new Vector3(0.15f, -1, 0), new Vector3(1.2f, 0, 1.5f));
        (rain.StartSize, rain.Stretch, rain.Alignment) = (0.05f, 12, ParticleAlignment.Velocity);
        rain.StartColor = Ink.Of("#b8d4e0").WithAlpha(0.7f);
    }

    static void Bursts()
    {
        // With a rate of 0, rings come only from the bursts, and with a speed of 0, they spread
        // only by growing.
        var ring = Add("ring", new Vector3(4, 0.1f, -1.2f), Ink.Ring());
        (ring.Rate, ring.Duration, ring.Lifetime, ring.Speed) = (0, 0.8f, 1, 0);
        (ring.StartSize, ring.Alignment) = (2, ParticleAlignment.Local);
        // Lays the rings flat, as their alignment follows the object.
        ring.Transform.EulerAngles = new Vector3(90, 0, 0);
        ring.Bursts = [new Burst(0, 1), new Burst(0.3f, 1)];
        ring.SizeOverLife = new Curve(new(0, 0.2f), new(1, 1));
        // Both ends have the same hue, so the ring fades without changing its colour.
        ring.ColorOverLife = new Curve(new(0, Ink.Of("#eec476")), new(1, Ink.Of("#eec47600")));
    }
}
