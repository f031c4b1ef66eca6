using Game;

namespace GKMap;

/// <summary>Calls up an entry of a list. Only servers can do what it says, so whoever tries the map out is told.</summary>
public abstract class CallUpEventHandler(string list) : EventHandlerBase
{
    /// <summary>The entry's id.</summary>
    [ExportClient, ExportServer]
    public string id = "";

    public override void Implement(EventKey eventKey) =>
        GKMapManager.Instance.Tell(GKMapConfigData.configs[list].GetItem(id) == null ? $"{list} \"{id}\"?" : $"{list}: {id}");
}

[TypeTree("配置/调用Buff预设", "Chinese"), TypeTree("Config/Activate Buff", "English")]
[Description("触发Buff预设", "Chinese"), Description("Activate Buff", "English")]
public sealed class GKMapSetConfigBuffActiveEventHandler() : CallUpEventHandler(GKMapConfigData.Buff);

[TypeTree("配置/调用环境预设", "Chinese"), TypeTree("Config/Activate Enviroment", "English")]
[Description("触发环境预设", "Chinese"), Description("Activate Enviroment", "English")]
public sealed class GKMapSetConfigEnviromentActiveEventHandler() : CallUpEventHandler(GKMapConfigData.Enviroment);
