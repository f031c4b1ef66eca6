namespace Game;

/// <summary>The camp between the floors of the dungeon.</summary>
[ForScripts]
public class RogueLikeCamLevelpManager() : LevelManager(new RogueLikeCampWorldMap())
{
    public override CameraCtrl CreateCameraCtrl() => new RogueLikeCameraCtrl(Data, GameApp.Instance.UnitManager!);
}
