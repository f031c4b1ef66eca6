using System.Collections;

namespace Game;

/// <summary>A level's one way to its tile map, so that a kind of level can answer otherwise.</summary>
public interface IWorldMap
{
    WorldMapManager WorldMapManager { get; }

    /// <summary>A stepwise task: builds the map.</summary>
    IEnumerator Initial();

    /// <summary>Takes over the map that came with the level; false when none did.</summary>
    bool ReadMapdata();

    /// <summary>Repaints a tile that the server has changed.</summary>
    /// <param name="remove">The ground is taken away.</param>
    void UpdateTile(int tileX, int tileY, GROUND ground, bool remove);

    /// <summary>Each frame.</summary>
    void Update();

    void Destroy();
}
