namespace Game;

/// <summary>The camp between the floors of a dungeon.</summary>
[ForScripts]
public class RogueLikeCamLevelpManager() : LevelManager(new RogueLikeCampWorldMap())
{
    /// <summary>The dungeon's scene, because the camp is underground, too. In the scene of other levels, there is sky around it.</summary>
    protected override string SceneName => "RogueLikeScene";

    public override CameraCtrl CreateCameraCtrl() => new RogueLikeCameraCtrl(Data, GameApp.Instance.UnitManager!);
}
