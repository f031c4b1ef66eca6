using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>
/// Stretches the marker of a skill to the skill's range. The marker's parts are objects named "body" and "head".
/// </summary>
public sealed class IndicationScaleCtrl : Component
{
    /// <summary>The scale at which the body is one world unit long.</summary>
    const float ScalePerUnit = 10;

    static readonly int textureScale = ShaderValue.Id("_MainTex_ST");

    public SceneObject? Head { get; set; }

    public SceneObject? Body { get; set; }

    public float Length { get; set; } = 10;

    public void SetScale(float length)
    {
        Length = length;
        float bodyLength = length - 1; // The head is one world unit long.
        if (Head != null)
            Head.Transform.LocalPosition = new Vector3(0, 0, bodyLength);
        if (Body == null)
            return;
        Body.Transform.LocalScale = Body.Transform.LocalScale with { X = bodyLength * ScalePerUnit };

        // The texture repeats once for each world unit.
        Body.GetInChildren<Renderer>()?.Values().Set(textureScale, new Vector4(bodyLength, 1, 0, 0));
    }

    protected override void OnWake()
    {
        Head ??= Transform.Find("head")?.Object;
        Body ??= Transform.Find("body")?.Object;
    }
}
