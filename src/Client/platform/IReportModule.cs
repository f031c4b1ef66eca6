namespace Game;

/// <summary>Tells the channels through which players come what they do.</summary>
[ForScripts]
public interface IReportModule : IPlatformModule
{
    void reportEvent(string eventName, Dictionary<string, string> paramsDic, string channel);
}

/// <summary>Nobody is told anything.</summary>
public sealed class EmptyReportModule : EmptyModule<EmptyReportModule>, IReportModule
{
    public void reportEvent(string eventName, Dictionary<string, string> paramsDic, string channel) { }
}
