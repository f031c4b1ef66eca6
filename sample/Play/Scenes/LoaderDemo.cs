using Game;

namespace Play.Scenes;

/// <summary>The asset module, driven by hand.</summary>
public sealed class LoaderDemo : ToolScene<CreateInstanceDemo>;
