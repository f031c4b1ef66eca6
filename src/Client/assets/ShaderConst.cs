using Engine.Graphics;

namespace Game;

/// <summary>Knows which asset holds each of the game's own shaders, and lets everybody find them by name.</summary>
public sealed class ShaderConst : Singleton<ShaderConst>
{
    const string Folder = "Shaders/Shader/";

    /// <summary>Those whose asset isn't named as they are.</summary>
    static readonly Dictionary<string, string> otherNames = new()
    {
        ["Tovrin/Particle/Additive"] = "Tovrin_Particle_Additive",
        ["Tovrin/Particle/AlphaBlended"] = "Tovrin_Particle_AlphaBlended",
        ["Tovrin/Particle/AlphaBlendedAlphaCull"] = "Tovrin_Particle_AlphaBlended_AlphaCull",
        ["Tovrin/UnitLight"] = "UnitLightShader",
    };

    /// <summary>None when neither the game nor the engine has one of that name.</summary>
    public Shader? LoadShader(string name) => LoadOwn(name) ?? (Shaders.Exists(name) ? Shaders.Find(name) : null);

    /// <summary>None when it isn't one of the game's own.</summary>
    internal static Shader? LoadOwn(string name)
    {
        string path = $"{Folder}{otherNames.GetValueOrDefault(name, name[(name.LastIndexOf('/') + 1)..])}.shader";
        return RM.GetInstance().CheckResExists(path.ToLowerInvariant()) ? RM.GetInstance().LoadResource<Shader>(path, 1) : null;
    }
}
