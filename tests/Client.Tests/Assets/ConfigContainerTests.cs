/*
 * Checks how configs are stored, how C# types map to field kinds and how XML attributes are read.
 * The first test registers one container per format in the shared factory, then sends the same two
 * rows through saving, loading, searching and deleting, so both formats must behave alike. It runs
 * inside FreshClient.Run, while the other two tests call static helpers directly.
 */
using System.Xml;

namespace Game.Tests;

public sealed class ConfigContainerTests
{
    public enum Season
    {
        Spring,
        Autumn,
    }

    [Fact]
    public void ConfigFile_IsReadBackInEachFormat() => FreshClient.Run(static () =>
    {
        var factory = ConfigContainerFactory.GetInstance(DataContainerType.EDITOR_PROTOBUF);
        // Has to come before the two registrations: without a container for the chosen type,
        // loading throws, whereas a missing file gives null below.
        Assert.Throws<KeyNotFoundException>(() => factory.LoadConfig<ConfigBase<ResourceItem>>("rows"));
        factory.loader[DataContainerType.EDITOR_PROTOBUF] = new ProtobufContainer();
        factory.loader[DataContainerType.EDITOR_JSON] = new JsonContainer();
        PathMapping.GetInstance().PathCache["{ROOT}"] = Engine.Folders.Persistent;
        foreach (var type in factory.loader.Keys)
        {
            factory.SetLoader(type);
            // Null on the second pass too, because each pass deletes what it saved.
            Assert.Null(factory.LoadConfig<ConfigBase<ResourceItem>>("{ROOT}/rows"));
            var rows = new ConfigBase<ResourceItem>();
            rows.ConfigList.Add(new ResourceItem { ID = 7, AssetRelPath = "größe", Size = -1 });
            // Shares the id 7 but keeps its default values, so the empty path shows later which of
            // the two rows was left.
            rows.ConfigList.Add(new ResourceItem { ID = 7 });
            Assert.True(factory.SaveToDisk("{ROOT}/rows", rows));
            var read = factory.LoadConfig<ConfigBase<ResourceItem>>("{ROOT}/rows")!;
            Assert.Equal(("größe", -1), (read.SearchByOrderKey(7)!.AssetRelPath, read.ConfigList[0].Size));

            // No row has the id 8. Of the two rows with the id 7, only the first is deleted.
            read.Delete(8);
            read.Delete(7);
            Assert.Equal("", Assert.Single(read.ConfigList).AssetRelPath);
            Assert.True(factory.DeleteFromDisk("{ROOT}/rows"));
        }
        Assert.Equal("a/b/c", PathMapping.PathCombine(@"a\b", "c"));
    });

    /// <summary>
    /// A list maps to the GEN_ kind of its element type, so List&lt;int&gt; gives GEN_INT. A long
    /// is expected as STRING, not as a number.
    /// </summary>
    [Theory]
    [InlineData(typeof(List<Season>), ReflectionHelper.FieldType.GEN_ENUM)]
    [InlineData(typeof(Season), ReflectionHelper.FieldType.ENUM)]
    [InlineData(typeof(long), ReflectionHelper.FieldType.STRING)]
    [InlineData(typeof(List<int>), ReflectionHelper.FieldType.GEN_INT)]
    [InlineData(typeof(List<Engine.Scenes.Bounds>), ReflectionHelper.FieldType.GEN_BOUNDS)]
    [InlineData(typeof(List<Engine.Scenes.Curve>), ReflectionHelper.FieldType.GEN_ANIMATIONCURVE)]
    public void FieldType_DependsOnTheCSharpType(Type type, ReflectionHelper.FieldType kind) =>
        Assert.Equal(kind, ReflectionHelper.GetFieldTypeMapping(type));

    [Fact]
    public void XmlAttributes_AreReadAndWritten()
    {
        var element = new XmlDocument().CreateElement("row");
        XMLHelper.SetAttribute(element, "count", "3");
        Assert.Equal(3, XMLHelper.GetAttribute<int>(element, "count"));
        // A null element gives the default of the type instead of an exception.
        Assert.Equal(0, XMLHelper.GetAttribute<int>(null, "count"));
        Assert.Equal("4", XMLHelper.GetAttribute("<row size='1' count=\"4\"/>", "count"));
    }
}
