using System.Numerics;
using Game;
using GKMap;
using Play.Scenes;

namespace Play.Tools;

/// <summary>The last map that was saved with the authoring tools, as the game shows it.</summary>
public sealed class OwnMap : Meadow
{
    protected override (string Figure, Vector3 Place, ActorFaceEnum Face)[] OtherFigures => [];

    /// <summary>If no map was saved, the game creates a small one.</summary>
    protected override void ChooseMap(LevelData level)
    {
        if (FileHelper.Read(WorldTool.OwnMap) is { } map)
            WorldMapManager.ImportBinaryMap(new MemoryStream(map));
    }
}
