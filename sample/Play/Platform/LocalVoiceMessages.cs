/*
 * Records the player's voice into WAV files, passes them between games through a shared folder,
 * and plays them. A recording collects samples in memory until it is stopped; an upload copies its
 * file into the folder under a random id, and a download copies the file with that id back out.
 * File work runs on background tasks, which touch only their own copies, the durations and the
 * event queue. Their outcomes wait in that queue until Poll raises them, so Poll must be called
 * regularly: it also reads the microphone, ends recordings that reach the maximum length, and
 * notices when a sound has finished. Recording needs a successful ApplyPTTAuthbuffer first.
 */
using System.Collections.Concurrent;
using Engine;
using Engine.Audio;
using Game;

namespace Play;

/// <summary>Voice messages between all games on this machine. They aren't transcribed.</summary>
/// <param name="usesMicrophone">See <see cref="PlayerVoice"/>.</param>
/// <param name="isAllowed">Checks the player's permission.</param>
sealed class LocalVoiceMessages(bool usesMicrophone, Func<byte[], bool> isAllowed) : IXQFPTT
{
    const int Failed = -1;
    const int NoMicrophone = 4102;
    const int TooShort = 4103;
    const int NoSuchFile = 12289;
    const double MinSeconds = 0.8;

    /// <summary>In bytes. Other programs can write into the folder too, and clients download each message automatically.</summary>
    const long MaxFileSize = 16 << 20;

    /// <summary>Receivers may come online only weeks later.</summary>
    static readonly TimeSpan maxAge = TimeSpan.FromDays(30);

    /// <summary>A folder that all games share.</summary>
    readonly string sharedFolder = Path.Combine(
        Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.Create), "tovrin-voices");
    /// <summary>
    /// Background tasks add to this queue, and Poll empties it, so handlers run on the thread that
    /// calls Poll.
    /// </summary>
    readonly ConcurrentQueue<Action> pendingEvents = [];

    /// <summary>The lengths of recorded and downloaded files, in milliseconds.</summary>
    readonly ConcurrentDictionary<string, int> durations = [];

    readonly List<short> recordedSamples = [];
    bool canRecord;
    int microphoneVolume = LocalVoice.DefaultVolume;
    int speakerVolume = LocalVoice.DefaultVolume;
    int maxMilliseconds = 60_000;

    /// <summary>
    /// Set from the start of a recording until it is stopped or cancelled, even during a pause. The
    /// voice is null while paused.
    /// </summary>
    string? recordingFile;
    bool uploads;
    PlayerVoice? voice;

    /// <summary>
    /// Set as soon as playback is requested, while the clip and the sound stay null until the file
    /// has been read.
    /// </summary>
    string? playingFile;
    Clip? clip;
    double playStart;
    SoundInstance? sound;

    public event Action<int, string>? OnRecordFileComplete;
    public event Action<int, string, string>? OnUploadFileComplete;
    public event Action<int, string, string>? OnDownloadFileComplete;
    public event Action<int, string>? OnPlayFileComplete;
    public event Action<int, string, string>? OnSpeechToTextComplete;
    public event Action<int, string, string, string>? OnStreamingSpeechComplete;

    float SpeakerVolume => speakerVolume / (float)LocalVoice.DefaultVolume;

    /// <summary>
    /// Counts samples rather than time, so pauses don't add to the length.
    /// </summary>
    double SecondsRecorded => (double)recordedSamples.Count / Microphone.Rate;

    /// <summary>Called when the player logs out.</summary>
    public void Reset()
    {
        CancelRecording();
        StopPlayFile();
        canRecord = false;
        Task.Run(() => SafeFile.DeleteOld(sharedFolder, maxAge));
    }

    public void Poll()
    {
        ReadMicrophone();
        if (SecondsRecorded * 1000 >= maxMilliseconds)
            StopRecording();
        if (sound?.State == PlaybackState.Stopped)
            EndPlaying(result: 0);
        // Taking the count first limits this to events that are already waiting. Events that a
        // handler queues, for example by stopping playback, wait for the next call instead of
        // prolonging this loop.
        for (int waiting = pendingEvents.Count; waiting > 0 && pendingEvents.TryDequeue(out var raiseEvent); waiting--)
            raiseEvent();
    }

    public int ApplyPTTAuthbuffer(byte[] authBuffer)
    {
        canRecord = isAllowed(authBuffer);
        return canRecord ? 0 : Failed;
    }

    public int SetMaxMessageLength(int milliseconds)
    {
        maxMilliseconds = milliseconds;
        return 0;
    }

    public int StartRecording(string filePath) => Record(filePath, uploads: false);

    public int StartRecordingWithStreamingRecognition(string filePath, string speechLanguage) => Record(filePath, uploads: true);

    public int StopRecording()
    {
        if (recordingFile is not { } file)
            return Failed;
        // Must come before the length is measured, because it fetches the last samples from the
        // microphone.
        PauseRecording();
        recordingFile = null;
        double seconds = SecondsRecorded;
        // The task needs its own copy, because the list is cleared here and a new recording may
        // fill it before the task runs. The same goes for the flag below.
        short[] samples = [.. recordedSamples];
        recordedSamples.Clear();
        bool uploads = this.uploads;
        RunInBackground(() =>
        {
            // A recording of 0.5 seconds ends here with 4103, and no file is written.
            if (seconds < MinSeconds)
                return () => Report(TooShort, "");
            File.WriteAllBytes(file, WavFile.Write(new Clip(samples, channels: 1, Microphone.Rate)));
            durations[file] = (int)(seconds * 1000);
            string id = uploads ? Upload(file) : "";
            return () => Report(0, id);
        }, () => Report(Failed, ""));
        return 0;

        void Report(int result, string id)
        {
            if (uploads)
                OnStreamingSpeechComplete?.Invoke(result, id, file, "");
            else
                OnRecordFileComplete?.Invoke(result, file);
        }
    }

    /// <summary>
    /// Discards the samples without raising an event, and succeeds even if nothing is being
    /// recorded.
    /// </summary>
    public int CancelRecording()
    {
        PauseRecording();
        recordingFile = null;
        recordedSamples.Clear();
        return 0;
    }

    public int PauseRecording()
    {
        // Samples that haven't been taken yet must be read before the voice is disposed.
        ReadMicrophone();
        voice?.Dispose();
        voice = null;
        return recordingFile == null ? Failed : 0;
    }

    public int ResumeRecording()
    {
        if (recordingFile == null)
            return Failed;
        // Resuming twice keeps the voice that is already running.
        voice ??= new PlayerVoice(usesMicrophone, static () => Clock.RealTime);
        return 0;
    }

    public int UploadRecordedFile(string filePath)
    {
        RunInBackground(() =>
        {
            // Upload returns 32 digits, so an empty id can only mean that the file doesn't exist.
            string id = File.Exists(filePath) ? Upload(filePath) : "";
            return () => OnUploadFileComplete?.Invoke(id == "" ? NoSuchFile : 0, filePath, id);
        }, () => OnUploadFileComplete?.Invoke(Failed, filePath, ""));
        return 0;
    }

    public int DownloadRecordedFile(string fileID, string downloadFilePath)
    {
        RunInBackground(() =>
        {
            string? file = PathOf(fileID);
            if (file == null || new FileInfo(file) is not { Exists: true, Length: <= MaxFileSize })
                return () => OnDownloadFileComplete?.Invoke(NoSuchFile, downloadFilePath, fileID);
            File.Copy(file, downloadFilePath, overwrite: true);
            // The long factor keeps the product from overflowing in long clips. For example,
            // 72,000 frames at a rate of 48,000 give 1500 ms. A file that can't be read counts as
            // 0 ms, but the download still succeeds.
            durations[downloadFilePath] = Read(downloadFilePath) is { } clip ? (int)(clip.Frames * 1000L / clip.Rate) : 0;
            return () => OnDownloadFileComplete?.Invoke(0, downloadFilePath, fileID);
        }, () => OnDownloadFileComplete?.Invoke(Failed, downloadFilePath, fileID));
        return 0;
    }

    public int PlayRecordedFile(string filePath)
    {
        StopPlayFile();
        playingFile = filePath;
        RunInBackground(() =>
        {
            var clip = Read(filePath);
            return () =>
            {
                // While the file was being read, playback may have been stopped or another file
                // requested. If the same file was requested twice, the first clip to arrive plays
                // and the second is dropped.
                if (playingFile == filePath && sound == null)
                    Play(clip);
            };
        }, () =>
        {
            if (playingFile == filePath)
                EndPlaying(Failed);
        });
        return 0;
    }

    public int StopPlayFile()
    {
        sound?.Stop(StopMode.AllowFadeout);
        // Also covers a file that is still loading. EndPlaying clears the sound, so Poll doesn't
        // report the same end again.
        if (playingFile != null)
            EndPlaying(result: 0);
        return 0;
    }

    public int SpeechToText(string fileID, string speechLanguage)
    {
        // Reports success with an empty text, through the queue, so the caller gets the return
        // value before the event.
        pendingEvents.Enqueue(() => OnSpeechToTextComplete?.Invoke(0, fileID, ""));
        return 0;
    }

    /// <summary>
    /// Gives 0 for a path that was neither recorded nor downloaded by this object.
    /// </summary>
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
        // Multiplying by the channels after rounding down keeps the index at the start of a frame:
        // 0.5 seconds of stereo at 16,000 Hz give 8000 * 2 = 16,000. Past the end, both indices
        // equal the length, so the span is empty and the level is 0.
        int SampleAt(double time) => Math.Min((int)(time * clip.Rate) * clip.Channels, clip.Samples.Length);
        double now = Clock.RealTime - playStart;
        return PlayerVoice.LevelOf(clip.Samples.AsSpan(SampleAt(now)..SampleAt(now + seconds)));
    }

    void ReadMicrophone()
    {
        // Taking samples also updates the level that GetMicLevel returns.
        if (voice != null)
            recordedSamples.AddRange(voice.Take(microphoneVolume / (float)LocalVoice.DefaultVolume));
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
        // A paused recording also blocks a new one.
        if (recordingFile != null || !canRecord)
            return Failed;
        (recordingFile, this.uploads) = (file, uploads);
        ResumeRecording();
        if (voice is not { HasNoMicrophone: true })
            return 0;
        // Clears the file name that was set above; otherwise, later attempts would count as
        // already recording.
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
        (this.clip, playStart) = (clip, Clock.RealTime);
        sound = Banks.CreateFrom(clip, group: "");
        sound.Volume = SpeakerVolume;
        sound.Start();
    }

    void EndPlaying(int result)
    {
        // Callers make sure that a file is set. Its name is kept for the event, because the fields
        // are cleared before the event is raised.
        string file = playingFile!;
        (playingFile, clip, sound) = (null, null, null);
        pendingEvents.Enqueue(() => OnPlayFileComplete?.Invoke(result, file));
    }

    /// <summary>Runs work with files in the background.</summary>
    /// <param name="work">Returns an action that raises the event. It runs in the next <see cref="Poll"/>.</param>
    /// <param name="failed">Raises the event if the work has thrown an exception.</param>
    void RunInBackground(Func<Action> work, Action failed) => Task.Run(() =>
    {
        try
        {
            // The work runs here, but the action it returns runs in Poll. If the work throws,
            // nothing has been queued yet, so just the failure is reported.
            pendingEvents.Enqueue(work());
        }
        catch (Exception e)
        {
            Log.Error("A voice message is lost", e);
            pendingEvents.Enqueue(failed);
        }
    });

    string Upload(string file)
    {
        // The "N" format is the one that PathOf accepts, so the path below can't be null.
        string id = Guid.NewGuid().ToString("N");
        Directory.CreateDirectory(sharedFolder);
        File.Copy(file, PathOf(id)!);
        return id;
    }

    /// <returns>Null if the id is invalid. Other players could send any path.</returns>
    string? PathOf(string id) => Guid.TryParseExact(id, "N", out _) ? Path.Combine(sharedFolder, id) : null;
}
