namespace Game;

/// <summary>The appearance and the footsteps of a type of ground.</summary>
[ForScripts]
public sealed class MapGround
{
    /// <summary>The full tile, and the edges that reach into neighbouring tiles.</summary>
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

    /// <summary>One of the layers in <see cref="WorldMapConfig"/>.</summary>
    public int groundLayer { get; set; } = WorldMapConfig.BASIC_GROUND_LAYER;

    /// <summary>The material's file.</summary>
    public string matPath { get; set; } = "";

    /// <summary>The atlas with the tiles.</summary>
    public string tilePath { get; set; } = "";

    public string runSound { get; set; } = "";

    public string walkSound { get; set; } = "";

    public string snowSound { get; set; } = "";

    public string mudSound { get; set; } = "";
}
