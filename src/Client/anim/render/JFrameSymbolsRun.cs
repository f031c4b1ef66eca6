using Engine.Graphics;

namespace Game;

/// <summary>An element of a frame with the picture that was found for it.</summary>
/// <param name="buildframe">None when the build has no such picture.</param>
public readonly record struct JFrameSymbolsRun(JAnimElement animelem, JBuildFrame? buildframe, JBuild? mBuild, Color mColor);
