namespace Game;

/// <summary>Reports an empty asset mapping, and suggests building the bundles again.</summary>
public sealed class DataMappingChecker : BaseResChecker<ConfigBase<ResourceItem>>
{
    public override string CheckCondition(ConfigBase<ResourceItem>? target) => target is { ConfigList.Count: > 0 }
        ? ""
        // "The file is missing or empty. Build the bundles again, or ask a programmer"
        : "DataMappingConfig.pb文件丢失或数据丢失。可以尝试重新生成AssetBundle文件，或者联系程序解决。";
}
