using Engine;
using Engine.Display;
using Engine.Graphics;

namespace Game;

/// <summary>Changes the whole picture of the world with a shader, for a while or until it is taken away.</summary>
[ForScripts]
public class CameraEffectBase
{
    Material? screenMaterial;
    double startTime;

    public string ShaderPath { get; set; } = "";

    /// <summary>Seconds; 0 and less have no end.</summary>
    public float LifeTime { get; set; }

    /// <summary>None without a shader.</summary>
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

    /// <summary>Its time begins anew.</summary>
    public virtual void Reset() => startTime = Clock.GameTime;

    /// <param name="destination">Null is the window.</param>
    public virtual void Render(Texture source, Texture? destination) => Screen.Gpu.Copy(source, destination, ScreenMaterial);

    public virtual bool CheckFinish() => LifeTime > 0 && Clock.GameTime - startTime >= LifeTime;

    public virtual void Destroy() => screenMaterial = null;

    /// <summary>The material is new.</summary>
    protected virtual void Init() { }
}
