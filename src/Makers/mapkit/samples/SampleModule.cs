using Game;

namespace GKMap;

/// <summary>A module that does nothing: copy it to write a new one.</summary>
[TypeTree("自定义模组/样例组/样例", "Chinese"), TypeTree("Custom Module/Sample Group/Sample", "English")]
[Description("一个自定义模组的样例。", "Chinese"), Description("A sample of user-defined module.", "English")]
[Icon("DefaultModule")]
public sealed class SampleModule : GKMapModuleBase
{
    public override string GetDisplayName() => $"样例_{id}";

    public override Dictionary<SearchType, List<string>> GetSearchTags() =>
        WithTags(WithTags(base.GetSearchTags(), SearchType.Type, "样例", "sample"), SearchType.Tag, "样例标签");
}
