namespace Engine.Assets;

/// <summary>An asset's text says something that can't be.</summary>
/// <param name="word">The part of the text that is wrong, by which its line is found.</param>
public sealed class AssetException(string message, string word) : Exception(message)
{
    public string Word { get; } = word;
}
