namespace Engine.Assets;

/// <summary>What an asset is once loaded. Bundles keep it with each asset, so that a key needs no type beside it.</summary>
public enum AssetKind : byte
{
    /// <summary>Text or any other bytes, handed out as they are (<see cref="DataAsset"/>).</summary>
    Data,
    Picture,
    Atlas,
    Material,
    Template,
    Scene,
    Sounds,
}
