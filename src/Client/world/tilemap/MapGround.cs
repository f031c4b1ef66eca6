namespace Game;

/// <summary>One kind of ground: how it is drawn, and what is heard on it.</summary>
[ForScripts]
public sealed class MapGround
{
    /// <summary>The full piece, and those by which a ground reaches into its neighbours.</summary>
    public const int PieceCount = 47;

    public MapGround() { }

    public MapGround(
        string name, GROUND ground, int groundLayer, string matPath, string tilePath, int spriteCount,
        string runSound, string walkSound, string snowSound, string mudSound)
    {
        (this.name, this.ground, this.groundLayer) = (name, ground, groundLayer);
        (this.matPath, this.tilePath, this.spriteCount) = (matPath, tilePath, spriteCount);
        (this.runSound, this.walkSound, this.snowSound, this.mudSound) = (runSound, walkSound, snowSound, mudSound);
    }

    public string name { get; set; } = "";

    public GROUND ground { get; set; } = GROUND.IMPASSABLE;

    public int spriteCount { get; set; } = PieceCount;

    /// <summary>One of the layers of <see cref="WorldMapConfig"/>.</summary>
    public int groundLayer { get; set; } = WorldMapConfig.BASIC_GROUND_LAYER;

    /// <summary>The file of its surface's material.</summary>
    public string matPath { get; set; } = "";

    /// <summary>The atlas of its pieces.</summary>
    public string tilePath { get; set; } = "";

    public string runSound { get; set; } = "";

    public string walkSound { get; set; } = "";

    public string snowSound { get; set; } = "";

    public string mudSound { get; set; } = "";
}
