using System.Numerics;

namespace Game;

public partial class FairyUtils
{
    /// <summary>Where something in the world is seen, in the design of windows.</summary>
    public static Vector2 WorldPos2FuiPos(Vector3 worldPos) => ScreenPos2FuiPos(WorldMapManager.WorldToScreenPos(worldPos));
}
