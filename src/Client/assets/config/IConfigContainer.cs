namespace Game;

/// <summary>The formats of config files, in editors and in the game.</summary>
public enum DataContainerType
{
    EDITOR_JSON,
    EDITOR_PROTOBUF,
    RUNTIME_JSON,
    RUNTIME_PROTOBUF,
}

/// <summary>Reads and writes config files in a certain format.</summary>
public interface IConfigContainer
{
    /// <summary>Returns null if the file is missing or empty.</summary>
    object? LoadConfig(Type type, string path);

    T? LoadConfig<T>(string path) where T : class;

    bool DeleteFromDisk(string path);

    bool SaveToDisk(string path, object data);
}
