namespace Game;

/// <summary>The open worlds: common ones, personal ones and dungeons.</summary>
public class SandBoxLevelManager() : LevelManager(new SandBoxWorldMap())
{
    protected override string SceneName => "LevelScene";

    protected override string WeatherPrefab => "Effect/1000/Prefabs/WeatherPrefab.prefab";
}
