namespace Game;

/// <summary>The tutorial.</summary>
[ForScripts]
public class BeginnerGuideLevelManager() : LevelManager(new BeginnerWorldMap());
