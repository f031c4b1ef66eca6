namespace Engine.Assets;

/// <summary>What an asset is once loaded. Bundles keep it with each asset, so that a key needs no type beside it.</summary>
public enum AssetKind : byte
{
    /// <summary>Text or any other bytes, handed out as they are (<see cref="DataAsset"/>).</summary>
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
    Sounds,

    /// <summary>A <see cref="Graphics.Shader"/>.</summary>
    Shader,
}
