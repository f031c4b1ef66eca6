namespace Game;

/// <summary>The map of an open world. The server may send it.</summary>
[ForScripts]
public class SandBoxWorldMap : DefaultWorldMap
{
    public SandBoxWorldMap() { }

    protected SandBoxWorldMap(Func<IWorldMap, MiniMapGenerator?> drawMap) : base(drawMap) { }

    /// <summary>One switch for all maps of this kind.</summary>
    public override bool getServerMapData
    {
        get => WorldMapManager.getServerMapData;
        set => WorldMapManager.getServerMapData = value;
    }

    protected override bool HasOpenLand => true;

    /// <summary>The bytes tell their own size.</summary>
    public override void SaveMapdata(byte[] mapdata, int width, int height) => WorldMapManager.SaveMapdata(mapdata);
}
