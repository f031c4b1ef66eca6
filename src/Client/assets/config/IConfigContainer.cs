namespace Game;

/// <summary>How a config file is stored.</summary>
public enum DataContainerType
{
    EDITOR_JSON,
    EDITOR_PROTOBUF,
    RUNTIME_JSON,
    RUNTIME_PROTOBUF,
}

/// <summary>Reads and writes config objects in one form of storage.</summary>
public interface IConfigContainer
{
    /// <summary>None when the file is missing or empty.</summary>
    object? LoadConfig(Type type, string path);

    T? LoadConfig<T>(string path) where T : class;

    bool DeleteFromDisk(string path);

    bool SaveToDisk(string path, object data);
}
