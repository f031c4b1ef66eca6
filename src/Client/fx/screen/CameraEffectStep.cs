using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>Passes the picture of its camera through an effect. Disable it when the effect changes nothing.</summary>
sealed class CameraEffectStep : Component, IImageEffect
{
    public CameraEffectBase? Effect { get; set; }

    public void Apply(Texture picture, Texture? target) => Effect!.Render(picture, target);

    protected override void OnDestroy() => Effect?.Destroy();
}
