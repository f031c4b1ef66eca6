namespace Engine.Assets;

/// <summary>A mistake in the text of an asset.</summary>
/// <param name="word">The wrong part of the text, by which tools find its line.</param>
public sealed class AssetException(string message, string word) : Exception(message)
{
    public string Word { get; } = word;
}
