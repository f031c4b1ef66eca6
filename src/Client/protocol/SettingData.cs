using Clientsave;
using Engine;
using Google.Protobuf;
using Google.Protobuf.Reflection;
using Tovrin;

namespace Game;

/// <summary>The client's settings that the server stores, one record of each type.</summary>
[ForScripts]
public sealed class SettingData
{
    readonly Dictionary<SettingType, IMessage> settingLookup = [];

    /// <summary>Changes from before the server's records arrived. They are applied to them and sent later.</summary>
    readonly List<Action> pendingChanges = [];

    /// <summary>The connection that the server's records came from. Each new connection starts with the records that the server has saved.</summary>
    IConnect? source;

    static IConnect? GameConnection => GNetManager.Instance.GetConnect(GGameTcpConnect.Name);

    bool HasServerRecords => source != null && source == GameConnection;

    public IMessage? GetMessage(SettingType type) => settingLookup.GetValueOrDefault(type);

    public T? Get<T>() where T : class, IMessage => Enum.TryParse(typeof(T).Name, out SettingType type) ? GetMessage(type) as T : null;

    /// <summary>Changes a record and sends it. If the server's records haven't arrived yet, the change is applied to them later.</summary>
    public void Change<T>(Action<T> change) where T : class, IMessage, new()
    {
        var record = Get<T>() ?? new T();
        change(record);
        if (HasServerRecords)
        {
            SetMessage(record);
            return;
        }
        settingLookup[Enum.Parse<SettingType>(typeof(T).Name)] = record;
        pendingChanges.Add(() => Change(change));
    }

    /// <summary>Stores a record and sends it to the server. Its class must have the name of a <see cref="SettingType"/>.</summary>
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
        if (!HasServerRecords || !GNetUtil.SendNetMessage((uint)ClientMessageID.ClientSettingUpdate, update, GGameTcpConnect.Name))
            pendingChanges.Add(() => SetMessage(record));
    }

    /// <summary>Replaces all records with those of the server. Skips invalid ones.</summary>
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
                Log.Error($"The server's record {info.Key} can't be read, so it is skipped", e);
            }
        }
        SendPendingChanges();
        GameEvents.ServerSendSettingData.Raise();
    }

    /// <summary>
    /// Also called when the player has entered a room. Servers without records for the player may not send any, and some send them only
    /// once, not again after a reconnect.
    /// </summary>
    public void SendPendingChanges()
    {
        source = GameConnection;
        Action[] changes = [.. pendingChanges];
        pendingChanges.Clear();
        foreach (var change in changes)
            change();
    }

    /// <summary>Creates an empty record.</summary>
    public IMessage? CreateMsg(SettingType type)
    {
        var found = ClientSaveDataReflection.Descriptor.FindTypeByName<MessageDescriptor>(type.ToString());
        if (found == null)
            Log.Error($"Error.Can not find type {type} in Clientsave");
        return found?.Parser.ParseFrom(ByteString.Empty);
    }
}
