using System.Numerics;
using Engine.Scenes;

namespace Game;

/// <summary>Draws the shadow of an upright image on the ground. The image is that of the parent object's renderer.</summary>
public sealed class CastShadow : Component
{
    MeshRenderer? source;
    JAnimRender? figure;

    /// <summary>Whether to draw the contact shadow. False if something else draws it.</summary>
    public bool ShadesFoot { get; set; } = true;

    /// <summary>The position of the contact shadow, and its distance to the nearer side of the image. Null if there is none.</summary>
    internal (Vector3 Position, float HalfWidth)? Foot
    {
        get
        {
            if (source is not { Alive: true })
                source = Transform.Parent?.Object.Get<MeshRenderer>();
            if (!ShadesFoot || source is not { Running: true, MeshBounds: { IsEmpty: false } box }
                || figure is { mTextureLoaded: false })
                return null;
            var world = source.Transform.World;
            float scale = new Vector3(world.M21, world.M22, world.M23).Length();
            return (world.Translation, MathF.Min(-box.Min.X, box.Max.X) * scale);
        }
    }

    public static void AddTo(SceneObject parent) => new SceneObject("shadow", parent.Transform).Add<CastShadow>();

    protected override void OnEnabled()
    {
        figure = Transform.Parent?.Object.Get<JAnimRender>();
        if (figure != null)
            figure.CastsShadow = true;
        FootShades.Add(this);
    }

    protected override void OnDisabled()
    {
        if (figure != null)
            figure.CastsShadow = false;
        FootShades.Remove(this);
    }
}
