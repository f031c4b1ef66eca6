namespace Game;

/// <summary>Where new players learn the game.</summary>
public class BeginnerGuideLevelManager() : LevelManager(new BeginnerWorldMap());
