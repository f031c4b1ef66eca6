namespace Game;

/// <summary>The open worlds: common ones, personal ones and dungeons.</summary>
[ForScripts]
public class SandBoxLevelManager() : LevelManager(new SandBoxWorldMap());
