using Engine;
using Engine.Display;
using Engine.Graphics;

namespace Game;

/// <summary>Changes the whole picture with a shader, for some time or until it is removed.</summary>
[ForScripts]
public class CameraEffectBase
{
    Material? screenMaterial;
    double startTime;

    public string ShaderPath { get; set; } = "";

    /// <summary>In seconds; 0 or less for an effect without end.</summary>
    public float LifeTime { get; set; }

    /// <summary>The material that changes the picture. Null if the shader is missing.</summary>
    public Material? ScreenMaterial
    {
        get
        {
            if (screenMaterial == null && ShaderConst.Instance.LoadShader(ShaderPath) is { } shader)
            {
                screenMaterial = new Material(shader);
                Init();
            }
            return screenMaterial;
        }
    }

    /// <summary>Starts the lifetime again.</summary>
    public virtual void Reset() => startTime = Clock.GameTime;

    /// <param name="destination">Null for the window.</param>
    public virtual void Render(Texture source, Texture? destination) => Screen.Gpu.Copy(source, destination, ScreenMaterial);

    public virtual bool CheckFinish() => LifeTime > 0 && Clock.GameTime - startTime >= LifeTime;

    public virtual void Destroy() => screenMaterial = null;

    /// <summary>Called when the material was created.</summary>
    protected virtual void Init() { }
}
