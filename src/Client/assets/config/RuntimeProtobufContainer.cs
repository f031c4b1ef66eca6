using Engine;
using Google.Protobuf;

namespace Game;

/// <summary>
/// Loads the downloaded asset mapping, or the packaged one if it is missing or damaged. Read-only.
/// </summary>
[NotReplaceable]
public class RuntimeProtobufContainer : ConfigContainerBase, IConfigContainer
{
    const string Packaged = "DataMappingConfig.pb";
    const string FileAddress = "file://";

    /// <summary>The file must exist. Placeholders in the path aren't replaced, see <see cref="PathMapping"/>.</summary>
    public virtual object? LoadConfig(Type type, string path)
    {
        byte[] bytes = File.ReadAllBytes(path);
        return bytes.Length == 0 ? null : ProtoRecords.Read(type, bytes);
    }

    public virtual T? LoadConfig<T>(string path) where T : class
    {
        string file = path.Replace(FileAddress, "");
        return Read<T>(file) ?? Read<T>(Path.Combine(Folders.Packaged, Packaged));
    }

    public virtual bool SaveToDisk(string path, object data) => false;

    public override bool DeleteFromDisk(string path) => false;

    /// <summary>Returns null if the file is missing or damaged.</summary>
    static T? Read<T>(string file) where T : class
    {
        if (!File.Exists(file))
            return null;
        try
        {
            byte[] bytes = File.ReadAllBytes(file);
            if (bytes.Length > 0)
                return (T)ProtoRecords.Read(typeof(T), bytes);
            Log.Error(file + " Current loading path");
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or InvalidDataException
            or InvalidProtocolBufferException)
        {
            Log.Error($"{file} is damaged: {e.Message}");
        }
        return null;
    }
}
