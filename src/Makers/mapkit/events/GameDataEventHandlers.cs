using Game;
using GKMap;

// Saved modules know these classes without a namespace.

[TypeTree("配置/调用Buff预设", "Chinese"), TypeTree("Config/Activate Buff", "English")]
[Description("触发Buff预设", "Chinese"), Description("Activate Buff", "English")]
public sealed class GKMapSetConfigBuffActiveEventHandler() : CallUpEventHandler("", GKMapConfigData.Buff)
{
    public SelectableBuff Buff = new();

    protected override string Id => Buff.id;
}

[TypeTree("配置/调用环境预设", "Chinese"), TypeTree("Config/Activate Enviroment", "English")]
[Description("触发环境预设", "Chinese"), Description("Activate Enviroment", "English")]
public sealed class GKMapSetConfigEnviromentActiveEventHandler() : CallUpEventHandler("environment", GKMapConfigData.Enviroment)
{
    public SelectableEnviroment Enviroment = new();

    protected override string Id => Enviroment.id;
}
