using System.Collections.Concurrent;
using Engine;
using Engine.Audio;

namespace Game;

/// <summary>
/// Carries voices as far as this machine, live and as messages: to all games that run on it. Without a microphone a tone takes its
/// place, so that everything can be tried. What is said it can't write down.
/// </summary>
/// <param name="hears">Whether it looks for a microphone at all.</param>
[NotReplaceable]
public sealed class LocalVoice(bool hears = true) : IXQFContext
{
    const int Failed = -1;
    const int TooShort = 4103;
    const int NoSuchFile = 12289;
    const double ShortestMessage = 0.8;

    /// <summary>A volume at which a voice is as loud as it is.</summary>
    const int Natural = 100;

    readonly string shared = Path.Combine(Path.GetTempPath(), "tovrin-voices");
    readonly ConcurrentQueue<Action> reports = [];
    readonly HashSet<string> unheard = [];

    /// <summary>Of files that were fetched, in milliseconds.</summary>
    readonly ConcurrentDictionary<string, int> durations = [];

    string user = "";
    LocalVoiceRoom? room;
    int microphoneVolume = Natural;
    int speakerVolume = Natural;
    int longest = 60_000;

    string? recorded;
    bool uploads;
    double recordedSince;
    Microphone? microphone;

    string? played;
    SoundInstance? sound;

    public event Action<int, string>? OnEnterRoomCompleteEvent;
    public event Action? OnExitRoomCompleteEvent;
    public event Action<VoiceNews, string[]>? OnEndpointsUpdateInfoEvent;
    public event Action<int, string>? OnRecordFileComplete;
    public event Action<int, string, string>? OnUploadFileComplete;
    public event Action<int, string, string>? OnDownloadFileComplete;
    public event Action<int, string>? OnPlayFileComplete;
    public event Action<int, string, string>? OnSpeechToTextComplete;
    public event Action<int, string, string, string>? OnStreamingSpeechComplete;

    /// <summary>Nothing lies between the games of one machine that could break.</summary>
    event Action<int, string>? IXQFContext.OnRoomDisconnectEvent { add { } remove { } }

    public int Init(string sdkAppID, string openID)
    {
        if (openID == user)
            return 0;
        Uninit();
        user = openID;
        Task.Run(() => OfflineVoiceManager.ForgetOldMessages(shared));
        return 0;
    }

    public int Uninit()
    {
        ExitRoom();
        StopPlayFile();
        user = "";
        return 0;
    }

    public int Poll()
    {
        if (recorded != null && (Clock.RealTime - recordedSince) * 1000 >= longest)
            StopRecording();
        room?.Poll();
        if (sound?.State == PlaybackState.Stopped)
            EndPlaying(0);
        for (int waiting = reports.Count; waiting > 0 && reports.TryDequeue(out var report); waiting--)
            report();
        return 0;
    }

    public int EnterRoom(string roomID)
    {
        if (user.Length == 0)
            return Failed;
        ExitRoom();
        room = LocalVoiceRoom.Enter(roomID, user, unheard,
            (news, who) => reports.Enqueue(() => OnEndpointsUpdateInfoEvent?.Invoke(news, [who])));
        if (room == null)
            return Failed;
        SetMicVolume(microphoneVolume);
        SetSpeakerVolume(speakerVolume);
        reports.Enqueue(() => OnEnterRoomCompleteEvent?.Invoke(0, ""));
        return 0;
    }

    public int ExitRoom()
    {
        if (room == null)
            return 0;
        room.Dispose();
        room = null;
        reports.Enqueue(() => OnExitRoomCompleteEvent?.Invoke());
        return 0;
    }

    public int EnableMic(bool enabled)
    {
        room?.Speak(enabled, hears);
        return room == null ? Failed : 0;
    }

    public int EnableSpeaker(bool enabled)
    {
        room?.IsSpeakerOn = enabled;
        return room == null ? Failed : 0;
    }

    public int SetMicVolume(int volume)
    {
        microphoneVolume = Math.Max(0, volume);
        room?.MicrophoneVolume = microphoneVolume / (float)Natural;
        return 0;
    }

    public int SetSpeakerVolume(int volume)
    {
        speakerVolume = Math.Max(0, volume);
        room?.SpeakerVolume = speakerVolume / (float)Natural;
        return 0;
    }

    public int GetMicLevel() => room?.MicrophoneLevel ?? 0;

    public int GetSpeakerLevel() => room?.SpeakerLevel ?? 0;

    public int AddAudioBlackList(string openID)
    {
        unheard.Add(openID);
        return 0;
    }

    public int RemoveAudioBlackList(string openID)
    {
        unheard.Remove(openID);
        return 0;
    }

    public int SetMaxMessageLength(int milliseconds)
    {
        longest = milliseconds;
        return 0;
    }

    public int StartRecording(string filePath) => Record(filePath, uploads: false);

    public int StartRecordingWithStreamingRecognition(string filePath, string speechLanguage) => Record(filePath, uploads: true);

    public int StopRecording()
    {
        if (recorded is not { } file)
            return Failed;
        recorded = null;
        double seconds = Clock.RealTime - recordedSince;
        short[] samples = microphone?.Take() ?? Tone(seconds);
        microphone?.Dispose();
        microphone = null;
        bool uploads = this.uploads;
        Work(() =>
        {
            int result = seconds < ShortestMessage ? TooShort : 0;
            string id = "";
            if (result == 0)
            {
                File.WriteAllBytes(file, WavFile.Write(new Clip(samples, 1, Microphone.Rate)));
                if (uploads)
                    id = Share(file);
            }
            return () =>
            {
                if (uploads)
                    OnStreamingSpeechComplete?.Invoke(result, id, file, "");
                else
                    OnRecordFileComplete?.Invoke(result, file);
            };
        });
        return 0;
    }

    public int UploadRecordedFile(string filePath)
    {
        Work(() =>
        {
            string id = File.Exists(filePath) ? Share(filePath) : "";
            return () => OnUploadFileComplete?.Invoke(id == "" ? NoSuchFile : 0, filePath, id);
        });
        return 0;
    }

    public int DownloadRecordedFile(string fileID, string downloadFilePath)
    {
        Work(() =>
        {
            string? file = FileOf(fileID);
            if (!File.Exists(file))
                return () => OnDownloadFileComplete?.Invoke(NoSuchFile, downloadFilePath, fileID);
            File.Copy(file, downloadFilePath, overwrite: true);
            durations[downloadFilePath] = Read(downloadFilePath) is { } clip ? (int)(clip.Frames * 1000L / clip.Rate) : 0;
            return () => OnDownloadFileComplete?.Invoke(0, downloadFilePath, fileID);
        });
        return 0;
    }

    public int PlayRecordedFile(string filePath)
    {
        StopPlayFile();
        played = filePath;
        Work(() =>
        {
            var clip = Read(filePath);
            return () =>
            {
                if (played == filePath && sound == null)
                    Play(clip);
            };
        });
        return 0;
    }

    public int StopPlayFile()
    {
        sound?.Stop(StopMode.AllowFadeout);
        if (played != null)
            EndPlaying(0);
        return 0;
    }

    public int SpeechToText(string fileID, string speechLanguage)
    {
        reports.Enqueue(() => OnSpeechToTextComplete?.Invoke(0, fileID, ""));
        return 0;
    }

    public int GetVoiceFileDuration(string filePath) => durations.GetValueOrDefault(filePath);

    internal static short[] Tone(double seconds)
    {
        const double pitch = 440;
        const double loudness = 0.2 * short.MaxValue;
        return [.. Enumerable.Range(0, (int)(seconds * Microphone.Rate))
            .Select(place => (short)(loudness * Math.Sin(2 * Math.PI * pitch * place / Microphone.Rate)))];
    }

    static Clip? Read(string file)
    {
        try
        {
            return File.Exists(file) ? WavFile.Read(File.ReadAllBytes(file)) : null;
        }
        catch (Exception e) when (e is InvalidDataException or IOException)
        {
            Log.Warning($"The voice message {file} can't be played: {e.Message}");
            return null;
        }
    }

    int Record(string file, bool uploads)
    {
        if (recorded != null || user.Length == 0)
            return Failed;
        (recorded, this.uploads, recordedSince, microphone) = (file, uploads, Clock.RealTime, hears ? Microphone.Open() : null);
        return 0;
    }

    /// <param name="clip">None: it can't be read.</param>
    void Play(Clip? clip)
    {
        if (clip == null)
        {
            EndPlaying(Failed);
            return;
        }
        sound = Banks.CreateFrom(clip, "");
        sound.Start();
    }

    void EndPlaying(int result)
    {
        string file = played!;
        (played, sound) = (null, null);
        reports.Enqueue(() => OnPlayFileComplete?.Invoke(result, file));
    }

    /// <summary>Files take their time, which isn't the frame's.</summary>
    void Work(Func<Action> work) => Task.Run(() =>
    {
        try
        {
            reports.Enqueue(work());
        }
        catch (Exception e)
        {
            Log.Error("A voice message is lost", e);
        }
    });

    string Share(string file)
    {
        string id = Guid.NewGuid().ToString("N");
        Directory.CreateDirectory(shared);
        File.Copy(file, FileOf(id)!);
        return id;
    }

    /// <returns>None when that is no such id: others could write anything there.</returns>
    string? FileOf(string id) => Guid.TryParseExact(id, "N", out _) ? Path.Combine(shared, id) : null;
}
