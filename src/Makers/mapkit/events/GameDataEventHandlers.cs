/*
 * Lets an event refer to a chosen buff or environment; ConfigEventHandler looks its id up in the
 * list and reports the result.
 */
using Game;
using GKMap;

// These classes have no namespace in saved modules.

[TypeTree("配置/调用Buff预设", "Chinese"), TypeTree("Config/Activeate Buff", "English")]
[Description("触发Buff预设", "Chinese"), Description("Activeate Buff", "English")]
public sealed class GKMapSetConfigBuffActiveEventHandler() : ConfigEventHandler(type: "", GKMapConfigData.Buff)
{
    /// <summary>
    /// The field must be named as the list, because Migrate moves an older file's id into an object
    /// with that name.
    /// </summary>
    public SelectableBuff Buff = new();

    protected override string Id => Buff.id;
}

[TypeTree("配置/调用环境预设", "Chinese"), TypeTree("Config/Activeate Enviroment", "English")]
[Description("触发环境预设", "Chinese"), Description("Activeate Enviroment", "English")]
public sealed class GKMapSetConfigEnviromentActiveEventHandler() : ConfigEventHandler("environment", GKMapConfigData.Enviroment)
{
    public SelectableEnviroment Enviroment = new();

    protected override string Id => Enviroment.id;
}
