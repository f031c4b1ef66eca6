using System.Numerics;
using Engine.Scenes;

namespace Game;

/// <summary>
/// Lets a standing picture throw its shadow on the ground. It follows the renderer on the object above its own, whatever that
/// shows.
/// </summary>
public sealed class CastShadow : Component
{
    MeshRenderer? source;
    JAnimRender? figure;

    /// <summary>Cleared by whoever else shades the ground under its foot.</summary>
    public bool ShadesFoot { get; set; } = true;

    /// <summary>Where it stands, and how far its picture reaches to the narrower side; null when there is no shade.</summary>
    internal (Vector3 Place, float Half)? Foot
    {
        get
        {
            if (source is not { Alive: true })
                source = Transform.Parent?.Object.Get<MeshRenderer>();
            if (!ShadesFoot || source is not { Running: true, MeshBounds: { IsEmpty: false } box }
                || figure is { mTextureLoaded: false })
                return null;
            var standing = source.Transform.World;
            float scale = new Vector3(standing.M21, standing.M22, standing.M23).Length();
            return (standing.Translation, MathF.Min(-box.Min.X, box.Max.X) * scale);
        }
    }

    /// <summary>Gives an object's picture a shadow.</summary>
    public static void AddTo(SceneObject standing) => new SceneObject("shadow", standing.Transform).Add<CastShadow>();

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
