namespace Game;

/// <summary>A corner of a picture, with the number of its texture in <see cref="w"/>.</summary>
public readonly record struct JBuildVertex(float x, float y, float z, float u, float v, float w);
