/*
 * Forwards config calls to the container registered for DefaultContainer. GetInstance sets that
 * type on one shared object, so a reference kept from an earlier call switches as well.
 */
namespace Game;

/// <summary>
/// Chooses a container by its type. Only RUNTIME_PROTOBUF is added automatically; add others to <see cref="loader"/> first.
/// </summary>
public class ConfigContainerFactory : IConfigContainer
{
    public readonly Dictionary<DataContainerType, IConfigContainer> loader = [];

    public ConfigContainerFactory(DataContainerType type) => SetLoader(type);

    public DataContainerType DefaultContainer { get; set; }

    public static ConfigContainerFactory GetInstance(DataContainerType type) =>
        (Singletons.Find<ConfigContainerFactory>() ?? Singletons.Put(new ConfigContainerFactory(type))).SetLoader(type);

    public ConfigContainerFactory SetLoader(DataContainerType type)
    {
        DefaultContainer = type;
        // TryAdd keeps a container that was registered for this type before.
        if (type == DataContainerType.RUNTIME_PROTOBUF)
            loader.TryAdd(type, new RuntimeProtobufContainer());
        return this;
    }

    /// <summary>
    /// The indexer throws KeyNotFoundException if no container was added for the current type.
    /// </summary>
    public virtual object? LoadConfig(Type type, string path) => loader[DefaultContainer].LoadConfig(type, path);

    public virtual T? LoadConfig<T>(string path) where T : class => loader[DefaultContainer].LoadConfig<T>(path);

    public virtual bool DeleteFromDisk(string path) => loader[DefaultContainer].DeleteFromDisk(path);

    public virtual bool SaveToDisk(string path, object data) => loader[DefaultContainer].SaveToDisk(path, data);
}
