/*
 * Fills the grounds table of WorldMapConfig, which tells for each type of ground how it is drawn
 * and how footsteps on it sound. The rows of groundRows combine a GROUND with a material, a tile
 * name and one of the shared Footsteps sets. The constructor calls GroundConfigInit, which walks
 * the rows from top to bottom, expands the short names and adds one MapGround per row, keyed by
 * the number of the ground. The table keeps that order and it is the drawing order, so moving a
 * row changes which ground covers which. Reload discards these rows and takes those of an asset
 * instead.
 */
namespace Game;

public sealed partial class WorldMapConfig
{
    /// <summary>
    /// The sets must stay above groundRows: static fields are initialised in the order of the text,
    /// so a set declared below it would still be null when the rows copy the reference, and
    /// GroundConfigInit would then fail on reading its names. Many rows share one set, so a change
    /// here is heard on all of them, for this one from ROAD to ICEFIELD.
    /// </summary>
    static readonly Footsteps stone = new(Run: "run_dirt", Walk: "walk_dirt", Snow: "run_ice", Mud: "run_mud");
    static readonly Footsteps mud = new("run_mud", "walk_mud", "run_snow", "run_mud");
    /// <summary>
    /// Differs from stone only on snow, where it plays run_snow instead of run_ice.
    /// </summary>
    static readonly Footsteps dirt = new("run_dirt", "walk_dirt", "run_snow", "run_mud");
    static readonly Footsteps tallGrass = new("run_tallgrass", "walk_tallgrass", "run_snow", "run_mud");
    /// <summary>
    /// Also serves brick rows such as LUXURYBRICK and PALACEBRICK, so a new sound here reaches more
    /// than lawns.
    /// </summary>
    static readonly Footsteps grass = new("run_grass", "walk_grass", "run_snow", "run_mud");
    /// <summary>
    /// For forest floors, such as FOREST. The similarly named wood below is for built floors,
    /// WOODFLOOR and HOMEWOOD.
    /// </summary>
    static readonly Footsteps woods = new("run_woods", "walk_woods", "run_snow", "run_mud");
    static readonly Footsteps marsh = new("run_marsh", "walk_marsh", "run_ice", "run_mud");
    static readonly Footsteps wood = new("run_wood", "walk_wood", "run_ice", "run_mud");
    static readonly Footsteps marble = new("run_marble", "walk_marble", "run_ice", "run_mud");
    static readonly Footsteps moss = new("run_moss", "walk_moss", "run_ice", "run_mud");
    /// <summary>
    /// Used for rugs, but also for DECIDUOUS, PURROWKIN_DECIDUOUS and SULLBECK_PARKFIELD.
    /// </summary>
    static readonly Footsteps carpet = new("run_carpet", "walk_carpet", "run_snow", "run_mud");
    /// <summary>
    /// Like marble, except that walking repeats the running sound.
    /// </summary>
    static readonly Footsteps scale = new("run_marble", "run_marble", "run_ice", "run_mud");
    /// <summary>
    /// Snow and mud both use walk_dirt, so the entrances and the boss ground keep a dirt step in
    /// either condition.
    /// </summary>
    static readonly Footsteps path = new("run_dirt", "walk_dirt", "walk_dirt", "walk_dirt");
    /// <summary>
    /// One sound in all four places, so neither pace nor weather changes the steps on GROUND_ICE.
    /// </summary>
    static readonly Footsteps ice = new("run_ice", "run_ice", "run_ice", "run_ice");
    /// <summary>
    /// Sound leaves empty names empty, so WEB, the one row with this set, gets four empty names
    /// rather than four bare folder prefixes.
    /// </summary>
    static readonly Footsteps silent = new("", "", "", "");

    /// <summary>From the lowest to the highest. A material "Road" is the file "TerrainShaderRoad.mat".</summary>
    static readonly (GROUND Ground, string Material, string Tiles, Footsteps Sounds)[] groundRows =
    [
        (GROUND.OCEAN_COASTAL, "OceanCoastal", "cave_tiles", stone),
        (GROUND.OCEAN_COASTAL_SHORE, "OceanCoastalShore", "cave_tiles", stone),
        (GROUND.OCEAN_SWELL, "OceanSwell", "cave_tiles", stone),
        (GROUND.OCEAN_ROUGH, "OceanRough", "cave_tiles", stone),
        (GROUND.OCEAN_BRINEPOOL, "OceanBrinePool", "cave_tiles", stone),
        (GROUND.OCEAN_BRINEPOOL_SHORE, "OceanBrinePoolShore", "cave_tiles", stone),
        (GROUND.OCEAN_HAZARDOUS, "OceanHazardous", "cave_tiles", stone),
        (GROUND.WRECK_TURF_01, "WRECK_TURF_01", "cave_tiles", stone),
        (GROUND.WRECK_TURF_03, "WRECK_TURF_03", "cave_tiles", stone),
        (GROUND.WRECK_TURF_04, "WRECK_TURF_04", "cave_tiles", stone),
        (GROUND.WRECK_TURF_02, "WRECK_TURF_02", "cave_tiles", stone),
        (GROUND.CAMP_PATH, "CAMPPATH", "cave_tiles", mud),
        (GROUND.ROAD, "Road", "cave_tiles", stone),
        (GROUND.CRANE_ROAD, "CRANE_ROAD", "cave_tiles", stone),
        (GROUND.PURROWKIN_ROAD, "PurrowkinRoad", "cave_tiles", stone),
        (GROUND.STONEFLOOR, "StoneFloor", "blocky", stone),
        (GROUND.HOMESTONE01, "HOMESTONE01", "blocky", stone),
        (GROUND.HOMESTONE02, "HOMESTONE02", "blocky", stone),
        (GROUND.ROCKY, "Rocky", "rocky", stone),
        (GROUND.DIRT, "Dirt", "dirt", dirt),
        (GROUND.SAVANNA, "Savanna", "yellowgrass", tallGrass),
        (GROUND.HOMEGREENGRASS, "HOMEGREENGRASS", "deciduous", grass),
        (GROUND.CHERRY_TURF, "CHERRY_TURF", "deciduous", grass),
        (GROUND.GRASS, "Glass", "grass", grass), // misspelled like the material's file
        (GROUND.HOMEYELLOWGRASS, "HOMEYELLOWGRASS", "deciduous", grass),
        (GROUND.FOREST, "Forest", "forest", woods),
        (GROUND.MARSH, "Marsh", "marsh_tiles", marsh),
        (GROUND.BEACH, "Beach", "beach", dirt),
        (GROUND.HOMEREDTREE, "Homeredtree", "deciduous", grass),
        (GROUND.PURROWKINVILLAGE, "Purrowkinvillage", "grass", grass),
        (GROUND.HOMEDUCKWEED, "Homeduckweed", "grass", grass),
        (GROUND.SQUARE_RED, "Square_Red", "roadshoulder01", dirt),
        (GROUND.SQUARE_YELLOW, "Square_Yellow", "blocky", dirt),
        (GROUND.SQUARE_BROWN, "Square_Brown", "blocky", dirt),
        (GROUND.PURROWKIN_LAWN_SHOULDER, "PurrowkinLawnShoulder", "roadshoulder02", grass),
        (GROUND.SQUARE_BROWN_SHOULDER, "Square_BrownShoulder", "roadshoulder01", dirt),
        (GROUND.WOODFLOOR, "WoodFloor", "blocky", wood),
        (GROUND.HOMEWOOD, "HOMEWOOD", "blocky", wood),
        (GROUND.PURROWKIN_LAWN, "PurrowkinLawn", "deciduous", grass),
        (GROUND.PURROWKIN_MUD, "Purrowkin_Mud", "cave_tiles", mud),
        (GROUND.PURROWKIN_SAVANNA, "PurrowkinSavana", "deciduous", grass),
        (GROUND.CHECKER, "Checker", "blocky", marble),
        (GROUND.CAVE, "Cave", "cave_tiles", stone),
        (GROUND.FUNGUS, "Fungus", "cave_tiles", moss),
        (GROUND.SINKHOLE, "Sinkhole", "cave_tiles", dirt),
        (GROUND.UNDERROCK, "Underrock", "cave_tiles", stone),
        (GROUND.MUD, "Mud", "cave_tiles", mud),
        (GROUND.BRICK, "Brick", "cave_tiles", moss),
        (GROUND.BRICK_GLOW, "Brick_Glow", "cave_tiles", stone),
        (GROUND.TILES, "Tiles", "cave_tiles", stone),
        (GROUND.TILES_GLOW, "Tiles_Glow", "cave_tiles", dirt),
        (GROUND.TRIM, "Trim", "cave_tiles", stone),
        (GROUND.TRIM_GLOW, "Trim_Glow", "cave_tiles", dirt),
        (GROUND.FUNGUSRED, "Fungusred", "cave_tiles", moss),
        (GROUND.FUNGUSGREEN, "Fungusgreen", "cave_tiles", moss),
        (GROUND.SULLBECK_PEATFOREST, "SULLBECK_PEATFOREST", "grass2", marsh),
        (GROUND.SULLBECK_PARKFIELD, "SULLBECK_PARKFIELD", "deciduous", carpet),
        (GROUND.SULLBECK_PARKSTONE, "SULLBECK_PARKSTONE", "cave_tiles", stone),
        (GROUND.SULLBECK_GATEWAY, "SULLBECK_GATEWAY", "grass3", woods),
        (GROUND.SULLBECK_CITYSTONE, "SULLBECK_CITYSTONE", "cave_tiles", stone),
        (GROUND.PURROWKIN_DECIDUOUS, "Purrowkin_Deciduous", "deciduous", carpet),
        (GROUND.DECIDUOUS, "Deciduous", "deciduous", carpet),
        (GROUND.DESERT_DIRT, "Desert", "desert_dirt", dirt),
        (GROUND.SCALE, "Scale", "cave_tiles", scale),
        (GROUND.BRAZMORIA_TRIM, "BRAZMORIA_TRIM", "BRAZMORIA_TRIM", dirt),
        (GROUND.BRAZMORIA_FLOOR, "BRAZMORIA_FLOOR", "BRAZMORIA_FLOOR", dirt),
        (GROUND.GROUND_ENTRANCE02, "GROUND_ENTRANCE02", "rocky", path),
        (GROUND.GROUND_ENTRANCE01, "GROUND_ENTRANCE01", "rocky", path),
        (GROUND.GROUND_BOSS, "GROUND_BOSS", "rocky", path),
        (GROUND.GROUND_ICE, "GROUND_ICE", "rocky", ice),
        (GROUND.GROUND_SHOP, "GROUND_SHOP", "rocky", stone),
        (GROUND.GROUND_CAMP, "GROUND_CAMP", "grass", grass),
        (GROUND.GROUND_CAMP01, "GROUND_CAMP01", "grass", grass),
        (GROUND.GROUND_GRASS_RL, "GROUND_GRASS_RL", "grass", grass),
        (GROUND.LUXURYBRICK, "TURF_LUXURYBRICK", "blocky", grass),
        (GROUND.MYSTERIOUSBRICK, "TURF_MYSTERIOUSBRICK", "blocky", grass),
        (GROUND.SULLBECK_SOIL, "SULLBECK_SOIL", "carpet_tiles", mud),
        (GROUND.CARPET, "Carpet", "carpet_tiles", carpet),
        (GROUND.HOMERUG01, "HOMERUG01", "roadshoulder01", carpet),
        (GROUND.HOMERUG02, "HOMERUG02", "roadshoulder01", carpet),
        (GROUND.PALACEBRICK, "TURF_PALACEBRICK", "blocky", grass),
        (GROUND.RHOMBUSBRICK, "TURF_RHOMBUSBRICK", "blocky", grass),
        (GROUND.MOSSYSTONE, "TURF_MOSSYSTONE", "blocky", stone),
        (GROUND.VICTORIA01, "TURF_VICTORIA01", "blocky", stone),
        (GROUND.VICTORIA02, "TURF_VICTORIA02", "roadshoulder01", stone),
        (GROUND.VICTORIA03, "TURF_VICTORIA03", "blocky", stone),
        (GROUND.VICTORIA04, "TURF_VICTORIA04", "blocky", stone),
        (GROUND.VICTORIA05, "TURF_VICTORIA05", "carpet_tiles", carpet),
        (GROUND.BROWNBRICK, "TURF_BROWNBRICK", "blocky", grass),
        (GROUND.HOMERUG03, "HOMERUG03", "roadshoulder01", carpet),
        (GROUND.HOMERUG04, "HOMERUG04", "roadshoulder01", carpet),
        (GROUND.ROAD_SHOULDER, "RoadShoulder", "carpet_tiles", stone),
        (GROUND.PURROWKIN_ROAD_SHOULDER, "PurrowkinRoadShoulder", "carpet_tiles", stone),
        (GROUND.ICEFIELD, "ICEFIELD", "beach", stone),
        (GROUND.CHESSBOARD_BLACK, "CHESSBOARD_BLACK", "CHESSBOARD_EDGE", mud),
        (GROUND.CHESSBOARD_WHITE, "CHESSBOARD_WHITE", "CHESSBOARD_EDGE", mud),
        (GROUND.WEB, "Web", "web", silent),
    ];

    /// <summary>
    /// Expects an empty table. Add throws on a key that is already there, so a second call without
    /// clearing grounds fails at the first row, as would two rows whose GROUND values have the same
    /// number.
    /// </summary>
    public void GroundConfigInit()
    {
        // The order of the rows becomes the order of the table, so this loop must not sort or
        // group them.
        foreach (var (ground, material, tiles, sounds) in groundRows)
        {
            // The layer depends only on whether the ground is WEB, which gets 3
            // (TOP_GROUND_LAYER). The others get 1 (BASIC_GROUND_LAYER), including ROAD and the
            // other road grounds, which don't use ROAD_GROUND_LAYER. Among grounds with the same
            // layer, only the position of the row tells them apart.
            int layer = ground == GROUND.WEB ? TOP_GROUND_LAYER : BASIC_GROUND_LAYER;
            // The key is the same number that TileInfo stores as its hash, so a tile finds its row
            // by it. For example, the row of ROAD becomes an entry with the name "ROAD", layer 1,
            // the material "TerrainShaderRoad.mat", the tiles "cave_tiles" and the sounds
            // "movement/run_dirt", "movement/walk_dirt", "movement/run_ice" and
            // "movement/run_mud". The sounds are passed by position: run, walk, snow, mud.
            grounds.Add((int)ground, new MapGround(
                ground.ToString(), ground, layer, $"TerrainShader{material}.mat", tiles, MapGround.PieceCount,
                Sound(sounds.Run), Sound(sounds.Walk), Sound(sounds.Snow), Sound(sounds.Mud)));
        }
    }

    /// <summary>
    /// Turns "run_mud" into "movement/run_mud". The check keeps an empty name from becoming
    /// "movement/", which would no longer look empty to a reader of the table.
    /// </summary>
    static string Sound(string name) => name == "" ? "" : "movement/" + name;

    /// <summary>The names of the footstep sounds on a ground.</summary>
    sealed record Footsteps(string Run, string Walk, string Snow, string Mud);
}
