/*
 * Makes one bank for each "events.json" and, if there is at least one, a single list of the events
 * in all banks. PackBank checks that events and sounds match in both directions before it packs
 * anything. Only ListEvents sees all banks together, so it is the place where an event path that
 * occurs twice is found.
 */
using System.Text;
using Engine;
using Engine.Assets;
using Engine.Audio;

namespace Packer.Steps;

/// <summary>
/// Packs the folder "sounds". Each of its folders is a sound bank with an "events.json" (see <see cref="BankText"/>) and the
/// sounds that this file uses. The client also gets a list of all events with their bank.
/// </summary>
public sealed class Sounds : Step
{
    const string Folder = "sounds/";
    const string Events = "/events.json";
    const string EventList = "Common/1003/Config/sounds.bytes";

    /// <summary>The size of the client's buffer for a bank.</summary>
    const int LargestBank = 6 << 20;

    public override IEnumerable<Job> Find(SourceFolder content)
    {
        var lists = content.In(Folder, Events).ToArray();
        foreach (var list in lists)
        {
            // Events starts with a slash, so that is cut off too and must be added again. The keys
            // of the clips then are relative to the folder, as the events write them:
            // "sounds/forest/owl.ogg" becomes "owl.ogg".
            string folder = list.Path[..^Events.Length] + "/";
            // The list itself must be left out, or PackBank would report it as a sound that no
            // event plays.
            var clips = content.In(folder).Where(file => file != list).ToArray();
            yield return new Job(list.Path, [list, .. clips], output =>
            {
                var files = clips.ToDictionary(clip => clip.Path[folder.Length..]);
                output.AddFile($"Fmod/{NameOf(list)}.bank", PackBank(list, files));
            });
        }
        if (lists.Length > 0)
            yield return new Job(EventList, lists, output => output.AddAsset(EventList, AssetKind.Data, ListEvents(lists)));
    }

    /// <summary>
    /// "sounds/forest/events.json" gives "forest". The bank's file and the event list both use this
    /// name, so they must keep getting it from here.
    /// </summary>
    static string NameOf(SourceFile list) => list.Path[Folder.Length..^Events.Length];

    static byte[] PackBank(SourceFile list, Dictionary<string, SourceFile> clips)
    {
        var text = list.Read<BankText>();
        foreach (var item in text.Events)
        {
            // The first path stands for the event in error messages, so it is needed before the
            // other checks.
            string name = item.Paths.FirstOrDefault() ?? throw list.Error("An event has no path");
            if (item.Clips.Length == 0 || item.Group == "")
                throw list.Error($"{name} needs clips and a group", name);
            if (item.Clips.FirstOrDefault(clip => !clips.ContainsKey(clip)) is { } missing)
                throw list.Error($"There is no sound {missing} beside this file", missing);
        }
        foreach (var (name, file) in clips)
        {
            if (!text.Events.Any(item => item.Clips.Contains(name)))
                throw file.Error("No event plays this sound");
        }
        byte[] bank = BankFile.Write(text, clips.Select(clip => KeyValuePair.Create(clip.Key, PackSound(clip.Value))));
        // The size is only known after packing. A bank of exactly 6,291,456 bytes still passes.
        return bank.Length <= LargestBank
            ? bank
            : throw list.Error($"The bank has {bank.Length} bytes, {LargestBank} are allowed");
    }

    /// <summary>Adds the volume to recipes (JSON files of synthesized sounds), because calculating it takes long.</summary>
    static byte[] PackSound(SourceFile file)
    {
        try
        {
            if (Path.GetExtension(file.Path) == ".json")
                return Encoding.UTF8.GetBytes(Json.Write(Recipe.Read(file.Bytes).Measured()));
            // The result is dropped: decoding only shows whether the sound can be read, and the
            // bank gets the file's own bytes.
            Clip.Decode(file.Path, file.Bytes);
            return file.Bytes;
        }
        catch (InvalidDataException e)
        {
            // Turns the reader's exception into an error that belongs to this file. Other
            // exceptions pass through.
            throw file.Error(e.Message);
        }
    }

    static string ListEvents(SourceFile[] lists)
    {
        var owners = new Dictionary<string, SourceFile>();
        foreach (var list in lists)
        {
            foreach (string path in list.Read<BankText>().Events.SelectMany(item => item.Paths))
            {
                // This also fails when a path occurs twice in the same list; the message then
                // names that list itself.
                if (!owners.TryAdd(path, list))
                    throw list.Error($"{path} is also in {owners[path].Path}", path);
            }
        }
        // Each path has one owner by now, so it appears under one bank. A list without events
        // still gets an entry, with an empty array.
        var banks = lists.Select(list => new BankEvents(
            NameOf(list), [.. owners.Where(owner => owner.Value == list).Select(owner => owner.Key)]));
        return Json.Write(new EventBanks([.. banks]), indented: true);
    }

    sealed record EventBanks(BankEvents[] SoundEventDatas);

    sealed record BankEvents(string bankName, string[] soundEventsName);
}
