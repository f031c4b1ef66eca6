using System.Numerics;
using Engine.Assets;
using Engine.Scenes;

namespace Game;

/// <summary>The glow around each flame.</summary>
sealed class FlameGlows
{
    readonly Dictionary<ILightSource, SceneObject> glows = [];
    readonly ObjectTemplate? template =
        RM.GetInstance().LoadResource<ObjectTemplate>("Effect/1000/Prefabs/FlameGlow.prefab");

    /// <summary>Adds the glow to a light as soon as it is visible. Called each frame.</summary>
    public void Follow(ILightSource source)
    {
        if (source.Renderer is not { Alive: true } figure || template == null)
            return;
        if (!glows.TryGetValue(source, out var glow) || !glow.Alive || glow.Transform.Parent != figure.Transform)
        {
            // The pool may have reused the object of the old renderer.
            if (glow is { Alive: true })
                glow.Destroy();
            glows[source] = glow = template.Instantiate(figure.Transform);
            figure.UpdateAttachSymbols();
        }
        glow.Transform.Children[0].LocalScale = new Vector3(source.Light.Radius / figure.Transform.Scale.Y);
    }

    public void Forget(ILightSource source)
    {
        if (glows.Remove(source, out var glow) && glow.Alive)
            glow.Destroy();
    }

    public void Clear()
    {
        foreach (var glow in glows.Values.Where(static glow => glow.Alive))
            glow.Destroy();
        glows.Clear();
    }
}
