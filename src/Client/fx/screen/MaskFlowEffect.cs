using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>Changes the colours of the whole picture of the world. Runs only while it does.</summary>
[ForScripts]
public sealed class MaskFlowEffect : Component, IImageStep
{
    const string Clouds = "Effect/1000/Textures/soft.png";

    static readonly int seconds = ShaderValue.Number("_Seconds");

    Material? mScreenMaterial;

    /// <summary>Of the distance from the middle to the corners; the glow begins there.</summary>
    public float Range { get; set; } = 0.5f;

    /// <summary>Where it is full.</summary>
    public float RangeInner { get; set; } = 0.8f;

    public Color RangeColor { get; set; } = Color.Black;

    public float FlowSpeed { get; set; } = 0.02f;

    public float FlowSize { get; set; } = 0.05f;

    public float DamageLevel { get; set; }

    public float Saturation { get; set; } = 1;

    public bool ChangesAnything => Saturation != 1 || DamageLevel > 0;

    public void Pass(Texture picture, Texture? target)
    {
        mScreenMaterial ??= Make();
        var values = mScreenMaterial.Values;
        values.Set("_Range", Range);
        values.Set("_RangeInner", RangeInner);
        values.Set("_RangeColor", RangeColor);
        values.Set("_FlowSpeed", FlowSpeed);
        values.Set("_FlowSize", FlowSize);
        values.Set("_DamageLevel", DamageLevel);
        values.Set("_Saturation", Saturation);
        values.Set(seconds, (float)Clock.GameTime);
        Screen.Gpu.Copy(picture, target, mScreenMaterial);
    }

    static Material Make()
    {
        var material = new Material(ShaderConst.Instance.LoadShader("Tovrin/ScreenEffMaskFlow") ?? Shaders.Find("Copy"));
        material.Values.Set("_MaskTex", RM.GetInstance().LoadResource<Texture>(Clouds, 1));
        return material;
    }
}
