using System.Numerics;
using Game;
using GKMap;
using Play.Scenes;

namespace Play.Tools;

/// <summary>The map that makers saved last, as the game shows it.</summary>
public sealed class OwnMap : Meadow
{
    protected override (string Figure, Vector3 Place, ActorFaceEnum Face)[] Company => [];

    /// <summary>Without a saved map the game makes a little land.</summary>
    protected override void Describe(LevelData level)
    {
        if (FileHelper.Read(WorldTool.OwnMap) is { } map)
            WorldMapManager.ImportBinaryMap(new MemoryStream(map));
    }
}
