using Engine.Graphics;

namespace Game;

/// <summary>An element of a frame, and its image.</summary>
/// <param name="buildframe">Null if the build has no such image.</param>
public readonly record struct JFrameSymbolsRun(JAnimElement animelem, JBuildFrame? buildframe, JBuild? mBuild, Color mColor);
