namespace Game;

/// <summary>The camp between the floors of a dungeon.</summary>
[ForScripts]
public class RogueLikeCamLevelpManager() : LevelManager(new RogueLikeCampWorldMap())
{
    protected override string SceneName => "RogueLikeScene";

    public override CameraCtrl CreateCameraCtrl() => new RogueLikeCameraCtrl(Data, GameApp.Instance.UnitManager!);
}
