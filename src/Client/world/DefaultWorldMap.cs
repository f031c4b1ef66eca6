using System.Collections;

namespace Game;

/// <summary>The tile map as it is.</summary>
public class DefaultWorldMap : IWorldMap
{
    public virtual WorldMapManager WorldMapManager { get; } = new();

    public virtual IEnumerator Initial() => WorldMapManager.Init();

    public virtual bool ReadMapdata() => WorldMapManager.ReadMapdata();

    public void UpdateTile(int tileX, int tileY, GROUND ground, bool remove) =>
        WorldMapManager.UpdateTile(tileX, tileY, remove, ground);

    public virtual void Update() => WorldMapManager.Update();

    public virtual void Destroy() => WorldMapManager.Destroy();
}
