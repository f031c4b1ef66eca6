using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>Lets an effect have the picture of the camera beside it. Switch it off when that changes nothing.</summary>
sealed class CameraEffectStep : Component, IImageStep
{
    public CameraEffectBase? Effect { get; set; }

    public void Pass(Texture picture, Texture? target) => Effect!.Render(picture, target);

    protected override void OnDestroy() => Effect?.Destroy();
}
