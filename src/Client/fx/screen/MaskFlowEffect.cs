using Engine;
using Engine.Graphics;

namespace Game;

/// <summary>Makes the edges of the picture glow, and takes its colours away.</summary>
[ForScripts]
public sealed class MaskFlowEffect : CameraEffectBase
{
    static readonly int seconds = ShaderValue.Number("_Seconds");

    string maskTexture = "Effect/1000/Textures/soft.png";

    public MaskFlowEffect() => ShaderPath = "Tovrin/ScreenEffMaskFlow";

    /// <summary>Of the distance from the middle to the corners; the glow begins there.</summary>
    public float Range { get; set; } = 0.5f;

    /// <summary>Where it is full.</summary>
    public float RangeInner { get; set; } = 0.8f;

    public Color RangeColor { get; set; } = Color.Black;

    public float FlowSpeed { get; set; }

    public float FlowSize { get; set; }

    public float DamageLevel { get; set; }

    public float Saturation { get; set; } = 1;

    /// <summary>Clouds that make the glow uneven. It is set by the name of its file.</summary>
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
        ScreenMaterial!.Values.Set("_MaskTex", RM.GetInstance().LoadResource<Texture>(MaskTexture, 1));
}
