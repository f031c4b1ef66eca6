using System.Numerics;

namespace Game;

public partial class FairyUtils
{
    /// <summary>Converts a position in the world to UI coordinates.</summary>
    public static Vector2 WorldPos2FuiPos(Vector3 worldPos) => ScreenPos2FuiPos(WorldMapManager.WorldToScreenPos(worldPos));
}
