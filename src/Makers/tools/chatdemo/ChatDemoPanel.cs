using Engine.Kit;

namespace Game;

/// <summary>Base of the panels of <see cref="ChatClientDemo"/>.</summary>
public abstract class ChatDemoPanel : UIBase
{
    protected const int OutputHeight = 200;

    public ChatClientDemo Demo { get; init; } = null!;

    protected ChatClientManager Client => Demo.Client;

    /// <summary>All kinds of channels, also those that nobody may join.</summary>
    protected static string[] ChannelTypes { get; } = [.. Enumerable.Range(1, 80).Select(type => $"{type:00}")];

    /// <summary>Empties what was typed and heard.</summary>
    public virtual void ClearContent() { }

    protected static uint ToType(Choice channelType) => uint.Parse(channelType.Text);
}
