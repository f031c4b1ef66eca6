namespace Engine.Assets;

/// <summary>What an asset is once loaded. Bundles keep it with each asset, so that a key needs no type beside it.</summary>
public enum AssetKind : byte
{
    Bytes,
    Text,
    Picture,
    Atlas,
    Material,
    Template,
    Scene,
    Sounds,
}
