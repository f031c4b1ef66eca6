/*
 * Builds a scene in which the lamp has a layer and a camera of its own. The first camera leaves
 * out the lamp, and the second, with the same view, clears only the depth and adds the lamp to the
 * picture. Darkness, on the second camera, then copies the result through the Night shader.
 */
using System.Numerics;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;

namespace Scenes;

/// <summary>Two cameras draw a meadow and a lamp in front of it. Then an image effect makes it night around the lamp.</summary>
public sealed class Nightfall : TestScene
{
    const int LampLayer = 10;

    /// <summary>
    /// Full light up to a distance of 0.05, none from 0.5. Halfway, at 0.275, the factors are
    /// (0.75, 0.675, 0.625).
    /// </summary>
    const string Night = """
        #pragma blend none

        void main()
        {
            vec4 seen = texture(_MainTex, uv);
            vec2 away = (uv - vec2(0.62, 0.42)) * vec2(1.78, 1);
            float lit = 1 - smoothstep(0.05, 0.5, length(away));
            color = vec4(seen.rgb * mix(vec3(0.25, 0.3, 0.5), vec3(1.25, 1.05, 0.75), lit), 1);
        }
        """;

    protected override void Build()
    {
        // Must come before Darkness is added, as its material looks up the shader on creation.
        Shaders.AddSource(file => file == "Scenes/Night.glsl" ? Night : null);
        Meadow.AddCamera().CullingMask = ~(1 << LampLayer);
        var (tree, stone) = (Ink.Tree(), Ink.Stone());
        for (int i = 0; i < 9; i++)
            Meadow.Stand(i % 4 == 1 ? stone : tree, i * 1.3f - 5.2f, 1.5f * MathF.Sin(i * 2.1f) + 0.6f);

        var lamp = Meadow.Stand(Ink.Glow(), 1.4f, -1.5f);
        (lamp.Size, lamp.Color, lamp.Object.Layer) = (new Vector2(1.2f), Ink.Of("#ffe08a"), LampLayer);
        var effects = Meadow.AddCamera();
        effects.Object.Name = "effect camera";
        (effects.Depth, effects.Clear, effects.CullingMask) = (1, ClearMode.Depth, 1 << LampLayer);
        effects.Object.Add<Darkness>();
    }

    sealed class Darkness : Component, IImageEffect
    {
        readonly Material material = new(Shaders.Find("Scenes/Night"));

        public void Apply(Texture picture, Texture? target) => Screen.Gpu.Copy(picture, target, material);
    }
}
