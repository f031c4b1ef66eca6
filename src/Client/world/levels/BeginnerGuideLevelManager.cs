namespace Game;

/// <summary>Where new players learn the game.</summary>
[ForScripts]
public class BeginnerGuideLevelManager() : LevelManager(new BeginnerWorldMap());
