using Engine.Kit;

namespace Game;

/// <summary>The base of the panels in <see cref="ChatClientDemo"/>.</summary>
public abstract class ChatDemoPanel : UIBase
{
    protected const int OutputHeight = 200;

    public ChatClientDemo Demo { get; init; } = null!;

    protected ChatClientManager Client => Demo.Client;

    /// <summary>All channel types, including those that players can't join.</summary>
    protected static string[] ChannelTypes { get; } = [.. Enumerable.Range(1, 80).Select(type => $"{type:00}")];

    /// <summary>Clears all input and output.</summary>
    public virtual void ClearContent() { }

    protected static uint ToType(Choice channelType) => uint.Parse(channelType.Text);
}
