/*
 * Checks how deep the particle helpers of UtilFunc reach into a hierarchy of scene objects. A
 * chain of three objects, each with its own particle system and material, goes through the helpers
 * together. The asserts then compare the systems in the order root, child, grandchild: alignment
 * and toggles stop after the direct child, and the colour changes on the root alone.
 */
using Engine.Graphics;
using Engine.Scenes;

namespace Game.Tests;

public sealed class ParticleSettingsTests
{
    [Fact]
    public void ParticleSettings_SkipChildrenOfChildren() => FreshClient.Run(static () =>
    {
        var root = new SceneObject("root");
        var child = new SceneObject("child", root.Transform);
        var deeper = new SceneObject("deeper", child.Transform);
        var shader = new Shader("glow", "", "uniform float _Glow;");
        var particles = new[] { root, child, deeper }.Select(part => part.Add<ParticleSystem>()).ToArray();
        // Separate materials keep the results apart; with a shared one, a toggle on the root would
        // also show up on the grandchild.
        foreach (var system in particles)
            system.Material = new Material(shader);

        UtilFunc.SetAlignmentType(root, ParticleAlignment.Facing);
        UtilFunc.SetMaterialToggle(root, "_Glow", true);
        UtilFunc.SetMaterialToggle(root, "_Unknown", true);
        UtilFunc.ChangeParticleColor(root, Color.Black);

        Assert.Equal([ParticleAlignment.Facing, ParticleAlignment.Facing, ParticleAlignment.View],
            particles.Select(static system => system.Alignment));
        Assert.Equal([1f, 1f, 0f], particles.Select(static system => system.Material!.Values.GetFloat("_Glow")));
        // The shader declares only _Glow, so switching on _Unknown must leave no value behind.
        Assert.All(particles, static system => Assert.False(system.Material!.Values.Has("_Unknown")));
        Assert.Equal([Color.Black, Color.White, Color.White], particles.Select(static system => system.StartColor));

        // Destroyed objects and null are ignored.
        root.DestroyNow();
        Assert.True(UtilFunc.IsNull(root));
        UtilFunc.SetAlignmentType(root, ParticleAlignment.View);
        UtilFunc.SetMaterialToggle(null, "_Glow", true);
    });
}
