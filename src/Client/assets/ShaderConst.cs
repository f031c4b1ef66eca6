using Engine.Graphics;

namespace Game;

/// <summary>Finds shaders by name, both the game's and the engine's.</summary>
public sealed class ShaderConst : Singleton<ShaderConst>
{
    const string Folder = "Shaders/Shader/";

    /// <summary>Shaders whose assets have different names.</summary>
    static readonly Dictionary<string, string> otherNames = new()
    {
        ["Tovrin/Particle/Additive"] = "Tovrin_Particle_Additive",
        ["Tovrin/Particle/AlphaBlended"] = "Tovrin_Particle_AlphaBlended",
        ["Tovrin/Particle/AlphaBlendedAlphaCull"] = "Tovrin_Particle_AlphaBlended_AlphaCull",
        ["Tovrin/UnitLight"] = "UnitLightShader",
    };

    /// <summary>Returns null if there is no such shader.</summary>
    public Shader? LoadShader(string name) => LoadOwn(name) ?? (Shaders.Exists(name) ? Shaders.Find(name) : null);

    /// <summary>Loads the game's shaders one by one.</summary>
    public IEnumerable<Shader> LoadAll() => RM.GetInstance().DataMapping!.ConfigList.Select(static item => item.AssetRelPath)
        .Where(static path => path.StartsWith(Folder, StringComparison.OrdinalIgnoreCase) && path.EndsWith(".shader", StringComparison.Ordinal))
        .Select(static path => RM.GetInstance().LoadResource<Shader>(path)).OfType<Shader>();

    /// <summary>Returns null if it isn't one of the game's shaders.</summary>
    internal static Shader? LoadOwn(string name)
    {
        string path = $"{Folder}{otherNames.GetValueOrDefault(name, name[(name.LastIndexOf('/') + 1)..])}.shader";
        return RM.GetInstance().CheckResExists(path.ToLowerInvariant()) ? RM.GetInstance().LoadResource<Shader>(path) : null;
    }
}
