/*
 * Exchanges voice messages between games on one machine by copying files into a shared folder,
 * where a generated id names the copy. Methods answer at once with a code, while Work handles
 * files on a background thread and queues the outcome as an action. Poll runs these actions, so
 * events are raised on its caller's thread, and the recording and playback fields are touched only
 * there. Poll must be called regularly, since it also collects microphone samples, ends recordings
 * that are too long and notices when a sound has stopped. Recording needs a successful
 * ApplyPTTAuthbuffer first.
 */
using System.Collections.Concurrent;
using Engine;
using Engine.Audio;

namespace Game;

/// <summary>
/// Voice messages between all games on this machine. They aren't transcribed.
/// </summary>
/// <param name="hears">See <see cref="PlayerVoice"/>.</param>
/// <param name="isAllowed">Checks the player's permission.</param>
[NotReplaceable]
sealed class LocalVoiceMessages(bool hears, Func<byte[], bool> isAllowed) : IXQFPTT
{
    const int Failed = -1;
    const int NoMicrophone = 4102;
    const int TooShort = 4103;
    const int NoSuchFile = 12289;
    const double ShortestMessage = 0.8;

    /// <summary>In bytes. Other programs can write into the folder too, and clients download each message automatically.</summary>
    const long LargestFile = 16 << 20;

    /// <summary>Receivers may come online only weeks later.</summary>
    static readonly TimeSpan keeps = TimeSpan.FromDays(30);

    /// <summary>A folder that all games share.</summary>
    readonly string shared = Path.Combine(
        Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.Create), "tovrin-voices");
    /// <summary>
    /// Events wait here even if the result is known at once: OfflineVoiceManager registers a
    /// request only after the method has returned, and would drop an event that came earlier.
    /// </summary>
    readonly ConcurrentQueue<Action> reports = [];

    /// <summary>The lengths of recorded and downloaded files, in milliseconds.</summary>
    readonly ConcurrentDictionary<string, int> durations = [];

    /// <summary>
    /// Samples of the current recording. They outlast a pause and are cleared when it is stopped or
    /// cancelled.
    /// </summary>
    readonly List<short> spoken = [];
    bool speaks;
    int microphoneVolume = LocalVoice.Natural;
    int speakerVolume = LocalVoice.Natural;
    int longest = 60_000;

    /// <summary>
    /// The target file, set from Record until the recording is stopped or cancelled. During a pause
    /// it stays set while voice is null.
    /// </summary>
    string? recorded;
    bool uploads;
    PlayerVoice? voice;

    /// <summary>
    /// Set as soon as playing is requested, whereas clip and sound stay null until the file has
    /// been read.
    /// </summary>
    string? played;
    Clip? clip;
    double playedSince;
    SoundInstance? sound;

    public event Action<int, string>? OnRecordFileComplete;
    public event Action<int, string, string>? OnUploadFileComplete;
    public event Action<int, string, string>? OnDownloadFileComplete;
    public event Action<int, string>? OnPlayFileComplete;
    public event Action<int, string, string>? OnSpeechToTextComplete;
    public event Action<int, string, string, string>? OnStreamingSpeechComplete;

    float SpeakerVolume => speakerVolume / (float)LocalVoice.Natural;

    /// <summary>
    /// Counted in samples, so pauses don't use up the allowed length.
    /// </summary>
    double SecondsSpoken => (double)spoken.Count / Microphone.Rate;

    /// <summary>Called when the player logs out.</summary>
    public void Forget()
    {
        CancelRecording();
        StopPlayFile();
        speaks = false;
        Task.Run(() => OfflineVoiceManager.ForgetOldMessages(shared, keeps));
    }

    public void Poll()
    {
        Listen();
        if (SecondsSpoken * 1000 >= longest)
            StopRecording();
        if (sound?.State == PlaybackState.Stopped)
            EndPlaying(0);
        // The count is taken once, so reports queued by a handler wait for the next call. A
        // download handler that calls SpeechToText, for example, gets that answer one Poll later.
        for (int waiting = reports.Count; waiting > 0 && reports.TryDequeue(out var report); waiting--)
            report();
    }

    public int ApplyPTTAuthbuffer(byte[] authBuffer)
    {
        speaks = isAllowed(authBuffer);
        return speaks ? 0 : Failed;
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
        // Collects the last samples before the microphone closes, so it must come before the
        // length is computed.
        PauseRecording();
        recorded = null;
        double seconds = SecondsSpoken;
        // Copies for the background work, because a new recording may fill the list and change the
        // fields meanwhile.
        short[] samples = [.. spoken];
        spoken.Clear();
        bool uploads = this.uploads;
        Work(() =>
        {
            // Half a second is reported as TooShort and leaves no file; exactly 0.8 seconds is
            // accepted.
            if (seconds < ShortestMessage)
                return () => Tell(TooShort, "");
            File.WriteAllBytes(file, WavFile.Write(new Clip(samples, 1, Microphone.Rate)));
            durations[file] = (int)(seconds * 1000);
            string id = uploads ? Share(file) : "";
            return () => Tell(0, id);
        }, () => Tell(Failed, ""));
        return 0;

        void Tell(int result, string id)
        {
            if (uploads)
                OnStreamingSpeechComplete?.Invoke(result, id, file, "");
            else
                OnRecordFileComplete?.Invoke(result, file);
        }
    }

    public int CancelRecording()
    {
        // Must come before the clearing: it still adds samples, which would otherwise begin the
        // next recording.
        PauseRecording();
        recorded = null;
        spoken.Clear();
        return 0;
    }

    public int PauseRecording()
    {
        Listen();
        voice?.Dispose();
        voice = null;
        return recorded == null ? Failed : 0;
    }

    public int ResumeRecording()
    {
        if (recorded == null)
            return Failed;
        voice ??= new PlayerVoice(hears, static () => Clock.RealTime);
        return 0;
    }

    public int UploadRecordedFile(string filePath)
    {
        Work(() =>
        {
            // An empty id marks a missing file and becomes NoSuchFile in the report.
            string id = File.Exists(filePath) ? Share(filePath) : "";
            return () => OnUploadFileComplete?.Invoke(id == "" ? NoSuchFile : 0, filePath, id);
        }, () => OnUploadFileComplete?.Invoke(Failed, filePath, ""));
        return 0;
    }

    public int DownloadRecordedFile(string fileID, string downloadFilePath)
    {
        Work(() =>
        {
            string? file = FileOf(fileID);
            if (file == null || new FileInfo(file) is not { Exists: true, Length: <= LargestFile })
                return () => OnDownloadFileComplete?.Invoke(NoSuchFile, downloadFilePath, fileID);
            File.Copy(file, downloadFilePath, overwrite: true);
            // The long factor prevents an overflow, which int would reach after 2,147,483 frames.
            // 72,000 frames at a rate of 48,000 give 1500. An unreadable file counts as 0, but the
            // download still succeeds.
            durations[downloadFilePath] = Read(downloadFilePath) is { } clip ? (int)(clip.Frames * 1000L / clip.Rate) : 0;
            return () => OnDownloadFileComplete?.Invoke(0, downloadFilePath, fileID);
        }, () => OnDownloadFileComplete?.Invoke(Failed, downloadFilePath, fileID));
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
                // While the file was read, the player may have stopped it or chosen another. If
                // the same file was requested twice, only the first result starts a sound.
                if (played == filePath && sound == null)
                    Play(clip);
            };
        }, () =>
        {
            if (played == filePath)
                EndPlaying(Failed);
        });
        return 0;
    }

    public int StopPlayFile()
    {
        sound?.Stop(StopMode.AllowFadeout);
        // Also true while the file is still loading, so a stopped message is reported even if it
        // was never heard.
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

    public int GetFileSize(string filePath) => File.Exists(filePath) ? (int)new FileInfo(filePath).Length : 0;

    public int SetMicVolume(int volume)
    {
        microphoneVolume = Math.Max(0, volume);
        return 0;
    }

    public int GetMicVolume() => microphoneVolume;

    public int SetSpeakerVolume(int volume)
    {
        speakerVolume = Math.Max(0, volume);
        sound?.Volume = SpeakerVolume;
        return 0;
    }

    public int GetSpeakerVolume() => speakerVolume;

    public int GetMicLevel() => voice?.Level ?? 0;

    public int GetSpeakerLevel()
    {
        const double seconds = 0.1;
        if (clip == null)
            return 0;
        // Turns seconds into an index of interleaved samples: 0.5 seconds at 48,000 and two
        // channels give 24,000 * 2 = 48,000. Past the end both bounds meet, and the span is empty.
        int PlaceAt(double time) => Math.Min((int)(time * clip.Rate) * clip.Channels, clip.Samples.Length);
        double now = Clock.RealTime - playedSince;
        return PlayerVoice.LevelOf(clip.Samples.AsSpan(PlaceAt(now)..PlaceAt(now + seconds)));
    }

    void Listen()
    {
        if (voice != null)
            spoken.AddRange(voice.Take(microphoneVolume / (float)LocalVoice.Natural));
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
        if (recorded != null || !speaks)
            return Failed;
        (recorded, this.uploads) = (file, uploads);
        // Needs the recorded file to be set already, otherwise it refuses to open the microphone.
        ResumeRecording();
        if (voice is not { IsMute: true })
            return 0;
        // Resets the state so that a later attempt isn't refused as a second recording.
        CancelRecording();
        return NoMicrophone;
    }

    /// <param name="clip">Null if the file can't be read.</param>
    void Play(Clip? clip)
    {
        if (clip == null)
        {
            EndPlaying(Failed);
            return;
        }
        (this.clip, playedSince) = (clip, Clock.RealTime);
        sound = Banks.CreateFrom(clip, "");
        sound.Volume = SpeakerVolume;
        sound.Start();
    }

    void EndPlaying(int result)
    {
        // Callers make sure that a file is set. It is kept for the report because the state is
        // cleared first, which lets the handler start the next message.
        string file = played!;
        (played, clip, sound) = (null, null, null);
        reports.Enqueue(() => OnPlayFileComplete?.Invoke(result, file));
    }

    /// <summary>Works with files in the background.</summary>
    /// <param name="failed">Called instead of the result if there is an exception.</param>
    void Work(Func<Action> work, Action failed) => Task.Run(() =>
    {
        try
        {
            reports.Enqueue(work());
        }
        catch (Exception e)
        {
            Log.Error("A voice message is lost", e);
            reports.Enqueue(failed);
        }
    });

    string Share(string file)
    {
        // 32 hexadecimal digits, the only form that FileOf accepts, so its result isn't null
        // below.
        string id = Guid.NewGuid().ToString("N");
        Directory.CreateDirectory(shared);
        File.Copy(file, FileOf(id)!);
        return id;
    }

    /// <returns>Null if the id is invalid. Other players could send any path.</returns>
    string? FileOf(string id) => Guid.TryParseExact(id, "N", out _) ? Path.Combine(shared, id) : null;
}
