/*
 * Hands events to analytics services; PlatformManager forwards them, and the empty variant drops
 * them.
 */
namespace Game;

/// <summary>Reports what players do to analytics services.</summary>
[ForScripts]
public interface IReportModule : IPlatformModule
{
    /// <summary>
    /// The channel is "" when the event comes through PlatformManager's ReportEvent without a
    /// channel.
    /// </summary>
    void reportEvent(string eventName, Dictionary<string, string> paramsDic, string channel);
}

public sealed class EmptyReportModule : EmptyModule<EmptyReportModule>, IReportModule
{
    public void reportEvent(string eventName, Dictionary<string, string> paramsDic, string channel) { }
}
