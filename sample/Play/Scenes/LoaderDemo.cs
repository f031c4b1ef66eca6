using Game;

namespace Play.Scenes;

/// <summary>The asset module, controlled by hand.</summary>
public sealed class LoaderDemo : ToolScene<CreateInstanceDemo>;
