using System.Collections;
using System.Text.Json;
using Engine;
using Engine.Assets;

namespace Game;

/// <summary>Loads the permanent sound banks, one in each frame, and reads which sound event is in which bank.</summary>
[ForScripts]
public class SoundBankManager : Dispatcher
{
    const string EventList = "Common/1003/Config/sounds.bytes";

    readonly Stack<string> banksToLoad = new();
    readonly Dictionary<string, string> bankNames = [];

    /// <summary>Despite its name, this maps each sound event to the name of its bank.</summary>
    public IReadOnlyDictionary<string, string> EventsOfBank => bankNames;

    static SoundManager Sounds => SoundManager.Instance;

    public void addBank(string name) => banksToLoad.Push(name);

    public void StartLoad()
    {
        GCore.Instance!.CoroutinePool.StartCoroutine(LoadBanks);
        ReadEvents(getSoundsJsonFile());
    }

    /// <summary>Reads the file that lists the events of all banks. Empty if the file is missing.</summary>
    public string getSoundsJsonFile()
    {
        string? text = RM.GetInstance().LoadResource<DataAsset>(EventList)?.Text;
        if (string.IsNullOrEmpty(text))
            Log.Error("没有找到音效bank的json文件"); // "The JSON file of the sound banks is missing"
        return text ?? "";
    }

    /// <summary>The first bank that lists an event owns it.</summary>
    void ReadEvents(string json)
    {
        if (json == "")
            return;
        try
        {
            foreach (var bank in Json.Read<SoundEventList>(json)?.SoundEventDatas ?? throw new JsonException("no banks"))
            {
                foreach (string path in bank.soundEventsName ?? throw new JsonException($"no events of {bank.bankName}"))
                    bankNames.TryAdd(path, bank.bankName);
            }
        }
        catch (Exception e)
        {
            Log.Error($"没有正确加载音效bank的json文件: {e.Message}"); // "The JSON file of the sound banks is invalid"
        }
    }

    IEnumerator LoadBanks()
    {
        yield return null;
        while (banksToLoad.TryPop(out string? name))
        {
            Sounds.LoadSoundBank(name);
            yield return null;
        }
        DispatchEvent("event_complete");
        Sounds.GetGameSoundBankVCAs();
        yield return null;
        Sounds.Init();
    }

    /// <summary>The file that lists the events of all banks.</summary>
    sealed record SoundEventList(List<SoundEventData>? SoundEventDatas);

    sealed record SoundEventData(string bankName, List<string>? soundEventsName);
}
