using System.Numerics;

namespace Game;

/// <summary>Animated things that hang on units by their names.</summary>
public interface IAnimationManager
{
    void AttachPlayerSymbol(uint objId, string name, string symbol, Vector3 offset);

    void RemovePlayerSymbols(uint objId, string name);
}
