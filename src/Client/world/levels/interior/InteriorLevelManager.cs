using System.Collections;

namespace Game;

/// <summary>A room inside a house. The weather and the time of day don't affect its colours.</summary>
[ForScripts]
public class InteriorLevelManager() : LevelManager(new InteriorWorldMap())
{
    public override IEnumerator OnLoadSceneComplete()
    {
        yield return base.OnLoadSceneComplete();
        Data.overrideColorCube = WeatherManager.Instance.WeatherObj?.identity_cube;
    }

    public override CameraCtrl CreateCameraCtrl() =>
        new InteriorCamera((InteriorWorldMap)WorldMap!, Data, GameApp.Instance.UnitManager!);
}
