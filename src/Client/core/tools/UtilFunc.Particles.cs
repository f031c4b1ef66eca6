using Engine.Graphics;
using Engine.Scenes;

namespace Game;

public static partial class UtilFunc
{
    public static bool IsNull(SceneObject? gameObject) => gameObject is not { Alive: true };

    /// <summary>Changes the particles of an object and its direct children.</summary>
    public static void SetAlignmentType(SceneObject? gameObject, ParticleAlignment alignment)
    {
        foreach (var part in WithChildren(gameObject))
        {
            if (part.Get<ParticleSystem>() is { } particles)
                particles.Alignment = alignment;
        }
    }

    /// <summary>Sets a shader value of the materials of an object and its direct children. This affects all objects with the same materials.</summary>
    public static void SetMaterialToggle(SceneObject? gameObject, string name, bool on)
    {
        foreach (var part in WithChildren(gameObject))
            SetMaterialToggle(part.Get<MeshRenderer>() ?? (Renderer?)part.Get<ParticleSystem>(), name, on);
    }

    public static void ChangeParticleColor(SceneObject gameObject, Color color)
    {
        if (gameObject.GetInChildren<ParticleSystem>() is { } particles)
            particles.StartColor = color;
    }

    static void SetMaterialToggle(Renderer? renderer, string name, bool on)
    {
        foreach (var material in renderer?.Materials ?? [])
        {
            if (material?.Shader.Has(name) == true)
                material.Values.Set(name, on ? 1f : 0f);
        }
    }

    static IEnumerable<SceneObject> WithChildren(SceneObject? gameObject) =>
        IsNull(gameObject) ? [] : [gameObject!, .. gameObject!.Transform.Children.Select(static child => child.Object)];
}
