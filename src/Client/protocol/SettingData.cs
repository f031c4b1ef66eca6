using Clientsave;
using Engine;
using Google.Protobuf;
using Google.Protobuf.Reflection;
using Tovrin;

namespace Game;

/// <summary>The records that the server keeps for the player's client, one of each kind.</summary>
[ForScripts]
public sealed class SettingData
{
    readonly Dictionary<SettingType, IMessage> settingLookup = [];

    /// <summary>Changes from before the server's records came, which know nothing of them, or between two rooms.</summary>
    readonly List<Action> early = [];

    bool hasServerRecords;

    public IMessage? GetMessage(SettingType type) => settingLookup.GetValueOrDefault(type);

    public T? Get<T>() where T : class, IMessage => Enum.TryParse(typeof(T).Name, out SettingType type) ? GetMessage(type) as T : null;

    /// <summary>Changes a record and sends it. What the server has kept of it before stays, also when it comes only later.</summary>
    public void Change<T>(Action<T> change) where T : class, IMessage, new()
    {
        var record = Get<T>() ?? new T();
        change(record);
        if (hasServerRecords)
        {
            SetMessage(record);
            return;
        }
        settingLookup[Enum.Parse<SettingType>(typeof(T).Name)] = record;
        early.Add(() => Change(change));
    }

    /// <summary>Keeps the record and sends it to the server. Its kind is the one that bears its class's name.</summary>
    public void SetMessage(IMessage record)
    {
        string name = record.GetType().Name;
        if (!Enum.TryParse(name, out SettingType type))
        {
            Log.Error("Error.Can not find SettingType:" + name);
            return;
        }
        settingLookup[type] = record;
        var update = new Client_Setting_Update();
        update.Infos.Add(new SettingInfo { Key = type, Value = Convert.ToBase64String(record.ToByteArray()) });
        bool hasLine = GNetManager.Instance.GetConnect(GGameTcpConnect.Name) is { isRunning: true };
        if (!hasLine || !GNetUtil.SendNetMessage((uint)ClientMessageID.ClientSettingUpdate, update, GGameTcpConnect.Name))
            early.Add(() => SetMessage(record));
    }

    /// <summary>Takes the server's records in place of all that were here. One that can't be read is left out.</summary>
    public void OnServer_Setting_Ntf(Server_Setting_Ntf message)
    {
        settingLookup.Clear();
        foreach (var info in message.Infos)
        {
            try
            {
                if (CreateMsg(info.Key) is not { } record)
                    continue;
                record.MergeFrom(Convert.FromBase64String(info.Value));
                settingLookup[info.Key] = record;
            }
            catch (Exception e) when (e is FormatException or InvalidProtocolBufferException)
            {
                Log.Error($"The server's record {info.Key} can't be read; the others are", e);
            }
        }
        hasServerRecords = true;
        Action[] changes = [.. early];
        early.Clear();
        foreach (var change in changes)
            change();
        GameEvents.ServerSendSettingData.Raise();
    }

    /// <summary>An empty record of that kind.</summary>
    public IMessage? CreateMsg(SettingType type)
    {
        var found = ClientSaveDataReflection.Descriptor.FindTypeByName<MessageDescriptor>(type.ToString());
        if (found == null)
            Log.Error($"Error.Can not find type {type} in Clientsave");
        return found?.Parser.ParseFrom(ByteString.Empty);
    }
}
