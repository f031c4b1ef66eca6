namespace Game;

/// <summary>The map of an open world. The server can send it.</summary>
[ForScripts]
public class SandBoxWorldMap : DefaultWorldMap
{
    public SandBoxWorldMap() { }

    protected SandBoxWorldMap(Func<IWorldMap, MiniMapGenerator?> createMiniMap) : base(createMiniMap) { }

    /// <summary>Whether the server sends the map, instead of a file. Shared by all maps of this type.</summary>
    public override bool getServerMapData
    {
        get => WorldMapManager.getServerMapData;
        set => WorldMapManager.getServerMapData = value;
    }

    protected override bool HasOpenLand => true;

    /// <summary>The data contains the size, so the parameters aren't needed.</summary>
    public override void SaveMapdata(byte[] mapdata, int width, int height) => WorldMapManager.SaveMapdata(mapdata);
}
