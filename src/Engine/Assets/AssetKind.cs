namespace Engine.Assets;

/// <summary>The type of an asset. Bundles store it with each asset, so that callers don't have to know it.</summary>
public enum AssetKind : byte
{
    /// <summary>Text or other data that isn't converted (<see cref="DataAsset"/>).</summary>
    Data,

    /// <summary>A <see cref="Graphics.Texture"/>.</summary>
    Picture,

    /// <summary>A <see cref="Scenes.SpriteAtlas"/>.</summary>
    Atlas,

    /// <summary>A <see cref="Graphics.Material"/>.</summary>
    Material,

    /// <summary>An <see cref="ObjectTemplate"/>.</summary>
    Template,

    /// <summary>A <see cref="SceneContent"/>.</summary>
    Scene,

    /// <summary>Unused. Without it, the next kind would have another number than in existing bundles.</summary>
    Sounds,

    /// <summary>A <see cref="Graphics.Shader"/>.</summary>
    Shader,
}
