namespace Game;

/// <summary>A run through a dungeon. All its rooms are one level.</summary>
[ForScripts]
public class RogueLikeLevelManager() : LevelManager(new RogueLikeWorldMap())
{
    protected override string SceneName => "RogueLikeScene";

    public override CameraCtrl CreateCameraCtrl() => new RogueLikeCameraCtrl(Data, GameApp.Instance.UnitManager!);
}
