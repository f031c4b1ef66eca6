namespace Game;

/// <summary>A vertex of an image. <see cref="w"/> is the index of its texture.</summary>
public readonly record struct JBuildVertex(float x, float y, float z, float u, float v, float w);
