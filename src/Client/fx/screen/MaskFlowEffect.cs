using Engine;
using Engine.Graphics;

namespace Game;

/// <summary>Darkens the edges of the picture, and removes its colors.</summary>
[ForScripts]
public sealed class MaskFlowEffect : CameraEffectBase
{
    static readonly int seconds = ShaderValue.Id("_Seconds");

    string maskTexture = "Effect/1000/Textures/soft.png";

    public MaskFlowEffect() => ShaderPath = "Tovrin/ScreenEffMaskFlow";

    /// <summary>Where the edge begins, relative to the distance from the center to a corner.</summary>
    public float Range { get; set; } = 0.5f;

    /// <summary>Where the edge has its full strength.</summary>
    public float RangeInner { get; set; } = 0.8f;

    public Color RangeColor { get; set; } = Color.Black;

    public float FlowSpeed { get; set; }

    public float FlowSize { get; set; }

    public float DamageLevel { get; set; }

    public float Saturation { get; set; } = 1;

    /// <summary>A texture that makes the edge uneven. Set it to the name of a file.</summary>
    public string MaskTexture
    {
        get => maskTexture;
        set => maskTexture = $"Effect/1000/Textures/{value}";
    }

    public override void Render(Texture source, Texture? destination)
    {
        if (ScreenMaterial?.Values is { } values)
        {
            values.Set("_Range", Range);
            values.Set("_RangeInner", RangeInner);
            values.Set("_RangeColor", RangeColor);
            values.Set("_FlowSpeed", FlowSpeed);
            values.Set("_FlowSize", FlowSize);
            values.Set("_DamageLevel", DamageLevel);
            values.Set("_Saturation", Saturation);
            values.Set(seconds, (float)Clock.GameTime);
        }
        base.Render(source, destination);
    }

    protected override void Init() =>
        ScreenMaterial!.Values.Set("_MaskTex", RM.GetInstance().LoadResource<Texture>(MaskTexture));
}
