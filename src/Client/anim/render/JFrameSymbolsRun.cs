using Engine.Graphics;

namespace Game;

/// <summary>An element of a frame, and its image.</summary>
/// <param name="buildframe">The image. Null if <paramref name="mBuild"/> doesn't contain it.</param>
/// <param name="mBuild">The images of a figure.</param>
public readonly record struct JFrameSymbolsRun(JAnimElement animelem, JBuildFrame? buildframe, JBuild? mBuild, Color mColor);
