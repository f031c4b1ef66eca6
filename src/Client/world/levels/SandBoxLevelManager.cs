namespace Game;

/// <summary>An open world: a common or personal one, or a dungeon.</summary>
[ForScripts]
public class SandBoxLevelManager() : LevelManager(new SandBoxWorldMap());
